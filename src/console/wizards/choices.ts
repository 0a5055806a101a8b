// What the page wizard is told on its first page: the template, the command whose rows the page shows, and the one of their details.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { commandIn } from '../../designer/support/commands';
import { ask } from '../../designer/support/request';
import { call } from '../../kit/desktop/control';
import { marked } from '../../kit/desktop/names';
import { type Control, getItem, type PageDefinition } from '../definition';
import { onLookupChosen } from './columnForm';
import { loadGrid } from './columnGrid';
import { wizardKinds, wizardType } from './kinds';
import { captionFor, suggestName } from './names';
import { fillPlace } from './reads';
import { enableDetail } from './steps';

type Box = 'combobox' | 'textbox';

/** The last choice in each box whose reads have come: a later one that fails gives way to it. */
const standing = new Map<string, string>();
export const forgetChoices = (): void => standing.clear();

const entryIn = (id: string, type: Box): string => call(type, $(id), 'getValue');
const keep = (id: string, type: Box): void => void standing.set(id, entryIn(id, type));
const giveBack = (id: string, type: Box): void => call(type, $(id), 'setValue', standing.get(id) ?? '');

export const masterName = (): string => entryIn('#inputRemoteName', 'textbox');
/** A detail's command under its whole name: the one that is chosen, or nothing when there is none. */
export function detailName(detail = entryIn('#comboboxDetail', 'combobox')): string {
  return detail && `${masterName().split('.')[0]}.${detail}`;
}

export function onDetailComboSelect({ value }: Row): void {
  const [id, type] = ['#comboboxDetail', 'combobox'] as const;
  loadGrid(detailName(`${value ?? ''}`), $('#gridDetail'), { filled: () => keep(id, type), undo: () => giveBack(id, type) });
}

/** The columns of the master, and the commands below it. */
export function loadMaster(remoteName: string): void {
  const [id, type] = ['#inputRemoteName', 'textbox'] as const;
  const [module, command] = remoteName.split('.');
  const combo = $('#comboboxDetail');
  call('combobox', combo, 'disable'); // it still lists those of the former master
  loadGrid(remoteName, $('#gridMaster'), {
    others: ask<Row[]>({ type: 'schema', mode: 'getDetailCommand', module, command }),
    filled(details = []) {
      keep(id, type);
      suggestName($('#inputclient'), captionFor(command));
      standing.delete('#comboboxDetail');
      const [first = {}] = details;
      call('combobox', combo, 'enable');
      call('combobox', combo, 'loadData', details);
      call('combobox', combo, 'setValue', first.value);
      onDetailComboSelect(first);
    },
    undo() {
      call('combobox', combo, 'enable');
      giveBack(id, type);
    },
  });
}

/** The text box that asks for a command, from the button in it or by itself. */
export function showRemoteName(this: JQuery | HTMLElement): void {
  const given = $(this as HTMLElement);
  const frame = given.closest('.field');
  $('#dialogRemoteName').data('box', frame.length ? frame.prev() : given);
  call('dialog', $('#dialogRemoteName'), 'open');
}

export function setRemoteName(): void {
  const remoteName = commandIn($('#treeRemoteName'));
  if (!remoteName) return;
  const box = $('#dialogRemoteName').data('box') as JQuery;
  const isOther = call('textbox', box, 'getValue') !== remoteName;
  call('textbox', box, 'setValue', remoteName);
  call('dialog', $('#dialogRemoteName'), 'close');
  if (box.is('#inputRemoteName')) loadMaster(remoteName);
  else if (isOther) onLookupChosen(box.closest(marked('form')), remoteName);
}

const setColumn = (grid: string, field: string, isShown: boolean): void =>
  call('datagrid', $(grid), isShown ? 'showColumn' : 'hideColumn', field);

/** The page has what its template has: a grid, a form, details. */
export function fitTemplate(controls: readonly Control[]): void {
  const has = (id: string): boolean => !!getItem(controls, id);
  enableDetail(has('dgDetail'));
  setColumn('#gridDetail', 'form', has('dfDetail'));
  setColumn('#gridMaster', 'form', has('dfMaster'));
  setColumn('#gridMaster', 'grid', has('dgMaster'));
}

/** The functions that handle the events of its controls, as far as a template has any. */
const scriptOf = (id: unknown): Promise<string | undefined> =>
  ask<PageDefinition>({ type: 'menu', mode: 'load', id, menuType: wizardType(), template: 'true' }).then(
    ({ script }) => script,
    () => undefined,
  );

export const templateScript = (): string | undefined => $('#contentTemplate').data('script') as string | undefined;

function loadTemplate(id: unknown, progress?: string): void {
  // The page may wait meanwhile, but the key that has chosen may still lead to the next field.
  const moved = new Promise((done) => setTimeout(done));
  const read = moved.then(() => Promise.all([ask<Control[]>({ type: 'menu', mode: 'loadTemplate', id }, progress), scriptOf(id)]));
  fillPlace('template', read, {
    fill([controls, script]) {
      wizardKinds[wizardType()]?.fitTemplate?.(controls);
      $('#contentTemplate').val(JSON.stringify(controls)).data({ script });
      keep('#comboboxTemplate', 'combobox');
    },
    undo: () => giveBack('#comboboxTemplate', 'combobox'),
  });
}

export const onTemplateComboSelect = ({ id }: Row): void => loadTemplate(id, 'loading');

/** A wizard begins with the first template. */
export function offerTemplate(this: JQuery, [first]: Row[]): void {
  if (!first || call('combobox', this, 'getValue') || call('combobox', this, 'options').disabled) return;
  call('combobox', this, 'setValue', first.id);
  loadTemplate(first.id);
}
