// Lists in which ticks say who or what belongs to a record. A save replaces all links of that record, so it needs the whole list: read for this
// record, and neither in pages nor filtered.
import $ from 'jquery';
import { type DatasetResult, keyFields, keysOf, type Row } from '../../data/records';
import { askServer } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { call } from '../../kit/desktop/control';
import { askBeforeClose } from './asking';
import { loadWith, optionsFor } from './grid';
import { readAnew } from './whole';

/** One use of such a list. */
export interface Membership {
  /** The column that names the record in each link; rows that are not linked have it empty. */
  key: string;
  /** The selected record; without one there is nothing to open. */
  master(): Row | undefined;
  /** By what its user knows it. */
  name(): unknown;
  /** What else each link says. */
  more?(): Row;
  /** Runs after a save. */
  saved?(): void;
}

interface Opened {
  value: unknown;
  /** The rows that were ticked when the list came; until then nobody knows them. */
  linked?: Row[];
  /** Those who went out otherwise than they came, by their keys. They may be stored so, and go out again, also when they were changed back. */
  sent: Set<string>;
}

const opened = new WeakMap<Element, Opened>();

const tickedIn = (list: JQuery): Row[] => call('datagrid', list, 'getChecked');

function isChanged(list: JQuery): boolean {
  const { linked } = opened.get(list[0]) ?? {};
  const ticked = tickedIn(list);
  return !!linked && (linked.length !== ticked.length || linked.some((row) => !ticked.includes(row)));
}

/** Whose links these are stands over them. */
function nameDialog(dialog: JQuery, name: unknown): void {
  const title = dialog.data('title') ?? call('dialog', dialog, 'options').title;
  call('dialog', dialog.data('title', title), 'setTitle', `${title}: ${name}`);
}

const letSave = (list: JQuery, mayGo: boolean): void =>
  call('linkbutton', list.closest('dialog').find('.button-main'), mayGo ? 'enable' : 'disable');

export function openMembers({ key, master, name }: Membership, dialog: JQuery, list: JQuery): void {
  const value = master()?.[key];
  if (value === undefined || !list.length) return;
  opened.delete(list[0]);
  call('datagrid', list, 'loadData', []);
  opened.set(list[0], { value, sent: new Set() });
  optionsFor(list).pagination = false;
  loadWith(list, { whereStr: '', whereItems: JSON.stringify([{ field: key, operator: '=', value }]) });
  nameDialog(dialog, name());
  askBeforeClose(dialog, () => isChanged(list));
  call('dialog', dialog, 'open');
  letSave(list, false);
}

const isLinked = ({ key }: Membership, row: Row): boolean => `${row[key] ?? ''}` !== '';

/** The rows have come: those that are linked are ticked. */
export function showMembers(use: Membership, list: JQuery, { rows, total }: DatasetResult): void {
  const state = opened.get(list[0]);
  call('datagrid', list, 'uncheckAll');
  rows.forEach((row, index) => {
    if (isLinked(use, row)) call('datagrid', list, 'checkRow', index);
  });
  if (!state || total > rows.length) return;
  state.linked = tickedIn(list);
  letSave(list, true);
}

/** All who are linked by now, but for what has been ticked here since the list came: somebody else may have changed them meanwhile. */
function linkedNow(use: Membership, list: JQuery, { linked = [], sent }: Opened, rows: readonly Row[]): Row[] {
  const keys = keyFields(optionsFor(list).keys);
  const nameOf = (row: Row): string => JSON.stringify(keys.length ? keysOf(row, keys.join()) : { ...row, [use.key]: '' });
  const ticked = new Set(tickedIn(list).map(nameOf));
  const former = new Set(linked.map(nameOf));
  for (const name of [...ticked, ...former]) if (ticked.has(name) !== former.has(name)) sent.add(name);
  return rows.filter((row) => (sent.has(nameOf(row)) ? ticked.has(nameOf(row)) : isLinked(use, row)));
}

export function saveMembers(use: Membership, dialog: JQuery, list: JQuery): void {
  const { key, more, saved } = use;
  const state = opened.get(list[0]);
  if (!state?.linked) return;
  // What nobody has said anything about yet, such as who may open an entry, stays unsaid.
  if (!isChanged(list) && !state.sent.size) {
    call('dialog', dialog, 'close');
    return;
  }
  const { value } = state;
  const { queryParams: { command = '', type } = {} } = optionsFor(list);
  const save = (rows: Row[]): void => {
    const inserted = linkedNow(use, list, state, rows).map((row) => ({ ...row, [key]: value, ...more?.() }));
    askServer<unknown>(
      { type, mode: 'save', command, datas: [{ table: command, inserted, updated: [], deleted: [{ [key]: value }] }] },
      {
        json: true,
        progress: 'saving',
        failed: tellUnsaved,
        done() {
          opened.delete(list[0]);
          saved?.();
          call('dialog', dialog, 'close');
        },
      },
    );
  };
  readAnew<DatasetResult>(optionsFor(list), ({ rows }) => save(rows));
}

/** The grid inside a dialog. */
export const listIn = (dialog: JQuery): JQuery => $(dialog).find('table.datagrid-main');
