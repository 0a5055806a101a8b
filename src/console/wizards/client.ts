// The wizard for data pages.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { FieldEditor } from '../../data/properties/fieldEditors';
import type { Row } from '../../data/records';
import { queryOf } from '../../designer/support/request';
import { ownWords } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import { type Control, getItem, type Part } from '../definition';
import { detailName, fitTemplate, forgetChoices, loadMaster, masterName, offerTemplate, templateScript } from './choices';
import { keepEdits, showColumn } from './columnForm';
import { lacksStored, type PageColumn, pageColumn } from './columns';
import { fillPart } from './dataPage';
import { type WizardKind, wizardKinds, wizardType } from './kinds';
import { begin } from './save';
import { enableDetail, hasDetail } from './steps';

/** Fills one part of a page from its grid of columns. */
export function createClientControl(controls: Control[], part: Part, remoteName: string): void {
  const grid = $(`#grid${part}`);
  keepEdits(grid);
  const columns = call('datagrid', grid, 'getRows') as unknown as PageColumn[];
  fillPart(controls, part, { kind: wizardType(), remoteName, columns });
}

/** The first column of a part with which no page would work is shown to whoever has to mend it. */
function faultIn(part: Part): string | undefined {
  const grid = $(`#grid${part}`);
  keepEdits(grid);
  const columns = call('datagrid', grid, 'getRows') as unknown as PageColumn[];
  const at = columns.findIndex(lacksStored);
  if (at < 0) return undefined;
  call('tabs', $('#tabClient'), 'select', grid.closest('.tab-panel'));
  call('datagrid', grid, 'selectRow', at);
  showColumn(grid, columns[at] as unknown as Row);
  const { title, field } = columns[at];
  return ownWords('Choose the stored column of {0}.').replace('{0}', () => title || field);
}

const dataPages: WizardKind = {
  missing: () => faultIn('Master') ?? (hasDetail() && detailName() ? faultIn('Detail') : undefined),
  row: (record, isMaster) => ({ ...pageColumn(record, isMaster) }),
  fitTemplate,
  create() {
    const controls = JSON.parse(`${$('#contentTemplate').val()}`) as Control[];
    createClientControl(controls, 'Master', masterName());
    if (detailName() && getItem(controls, 'dgDetail')) createClientControl(controls, 'Detail', detailName());
    return controls;
  },
  script: templateScript,
};
for (const kind of ['client', 'bootstrap', 'semantic']) wizardKinds[kind] = dataPages;

/** A column of numbers is edited as one without being told. */
const NAMES: Record<Exclude<FieldEditor, 'numberbox'>, string> = {
  textbox: 'TextBox',
  datebox: 'DateBox',
  checkbox: 'CheckBox',
  combobox: 'ComboBox',
  refval: 'Refval',
  combogrid: 'ComboGrid',
};
const EDITORS = Object.entries(NAMES).map(([value, text]) => ({ text, value }));

/** Begins a wizard for pages of a kind with its templates, and with the command that its user has just made. */
export function beginPages(id: string, remoteName?: string): void {
  begin(id, () => !!masterName());
  forgetChoices();
  // What can't be typed is chosen, wherever in the field the press is.
  $('#tabClient').on('click', '.field-textbox > [readonly]', ({ target }) => $(target).next('button').trigger('click'));
  start('combobox', $('#comboboxTemplate'), {
    url: '../design',
    queryParams: queryOf({ type: 'menu', mode: 'getTemplate', id }),
    formatter: ({ text, desc }: Row) => escapeText(desc ? `${text} (${desc})` : text),
    onLoad: offerTemplate,
  });
  call('combobox', $('#comboboxTemplate'), 'reload');
  if (!remoteName) return;
  call('textbox', $('#inputRemoteName'), 'setValue', remoteName);
  loadMaster(remoteName);
}

export function loadClientWizard(kind: string, remoteName?: string): void {
  enableDetail(false);
  beginPages(kind, remoteName);
  call(
    'combobox',
    $('#tabClient .editor'),
    'loadData',
    EDITORS.filter(({ value }) => kind === 'client' || value !== 'combogrid'),
  );
}
