// What desktop pages may say in their markup.
import type { Options } from '../data/options';
import type { Row } from '../data/records';
import { parseOptions } from '../kit/control/registry';
import { call, controlNamed } from '../kit/desktop/control';
import { MARKER, marked } from '../kit/desktop/names';
import { checkMarkup as check, checkOptions } from './advice/markup';
import { checkRows } from './advice/rows';
import { tell, whatExists } from './advice/tell';
import { allUntold, byId, type Part, untold, type Vocabulary } from './advice/vocabulary';

const CONTENT = 'content href frame onLoad onLoadError';
const BOX = `${CONTENT} title iconCls width height border tools buttons`;
const OPENING = 'closed closable onOpen onBeforeClose onClose';
const PANEL = `${BOX} ${OPENING} fit collapsible collapsed`;

const TEXT = 'value required readonly disabled editable validType missingMessage maxLength prompt multiline icons novalidate onChange';
const LIST = 'valueField textField data url queryParams fresh loadFilter onLoad onLoadError remoteName items';
const COMBO = `${TEXT} ${LIST} multiple separator freeText formatter panelWidth panelHeight onSelect`;
const LOOKED = `${TEXT} remoteName valueField textField whereItems panelTitle panelWidth panelHeight onSelect`;
const DATE = `${TEXT} formatter parser onSelect`;

const GRID = `${PANEL} url queryParams loadFilter data pagination page pageSize pageList sort order columns view toolbar showHeader rownumbers showCheckbox multiple striped wrapped fitColumns rowHeight rowStyler loadingMessage`;
const GRID_EVENTS =
  'onBeforeLoad onLoad onLoadError onBeforeSelect onSelect onClickRow onClickCell onDblClickRow onCheck onUncheck onAfterEdit onCancelEdit onResizeColumn onResize';
const COMMANDS = 'rowToolItems viewCommandVisible editCommandVisible deleteCommandVisible';
const ROWS = `remoteName whereStr whereItems parentObject editForm editOnEnter readonly autoApply recordLock totalMode queryObj queryMode reportName ${COMMANDS}`;
const ROW_EVENTS = 'onInit onInsert onInserted onUpdate onUpdated onDelete onDeleted onApplied';

const FORM = 'remoteName toolbar showApplyButton showFlowItems mode whereStr whereItems validateStyle recordLock duplicateCheck';
const FORM_EVENTS = 'autoPause autoSubmit autoPageClose onApply onApplied onCancel onLoad';

/** The options of each control. */
const OPTIONS: Record<string, string> = {
  linkbutton: 'text iconCls onclick plain main disabled toggle selected width',
  panel: PANEL,
  dialog: `${BOX} ${OPENING} onDismiss modal draggable left top`,
  menu: 'entries onClick',
  layout: 'width height fit',
  tabs: 'fit border position onSelect onContextMenu',
  progressbar: 'value width',
  textbox: `${TEXT} onBlur`,
  numberbox: `${TEXT} min max precision`,
  searchbox: `${TEXT} searcher`,
  datebox: DATE,
  combobox: COMBO,
  combogrid: `${COMBO} idField idTitle textTitle columns cols`,
  filebox: `${TEXT} accept buttonIcon`,
  slider: 'min max step value rule showTip tip readonly disabled onChange',
  refval: `${LOOKED} valueTitle textTitle columns columnMatchs row`,
  selectoptions: `${LOOKED} items multiple separator columnsCount`,
  datepicker: `${DATE} format rocYear`,
  checkbox: 'on off readonly disabled',
  fileupload: `${TEXT} showDialog folder`,
  datagrid: `${GRID} ${GRID_EVENTS} ${ROWS} ${ROW_EVENTS}`,
  form: `${FORM} ${FORM_EVENTS}`,
  pager: 'total page pageSize pageList showRange onSelectPage',
  drilldown: 'page targetRemoteName columns pageTitle mode textField onFormat onClick',
};

/** What the markup within some of them says of its parts. */
const part = (options: string): Part => ({
  find: ':scope > [data-options], :scope > .region > [data-options]',
  called: 'part',
  options: untold(options),
});
const PARTS: Record<string, Part> = {
  layout: part(`${PANEL} region split below`),
  tabs: part(`${CONTENT} title iconCls tip closable disabled selected onBeforeClose onClose`),
  menu: part('name text iconCls disabled onclick'),
  datagrid: {
    find: '.datagrid-main > thead th[data-options]',
    called: 'column',
    options: untold(
      'field title width hidden frozen sortable alignment formatter styler format editor checkbox expander command total defaultValue relation',
    ),
  },
};

/** A grid's columns that show a field as it is, whether the markup or a script has them. One with a formatter of the page's own need not. */
function plainColumns(grid: Element): Options[] {
  const own: unknown[] = Object.values(controlNamed('datagrid')?.methods ?? {});
  return call('datagrid', grid, 'getColumnFields').flatMap((field) => {
    const { formatter, checkbox, expander, command } = call('datagrid', grid, 'getColumnOption', field) ?? {};
    return checkbox || expander || command || (formatter && !own.includes(formatter)) ? [] : [{ field }];
  });
}

function checkColumns(grid: Element, where: string): void {
  const titles = grid.parentElement?.querySelectorAll('thead th[data-options]') ?? [];
  const editors = Object.keys((controlNamed('datagrid')?.defaults.editors as object | undefined) ?? {});
  for (const title of titles) {
    const options = parseOptions(title);
    const column = `${where} column "${options.field}"`;
    if (title.closest('.datagrid-frozen')) checkOptions(words, title, column, PARTS.datagrid.options);
    const { type = options.editor } = (options.editor ?? {}) as { type?: unknown };
    const known = [...editors, ...Object.keys(OPTIONS)];
    if (typeof type === 'string' && !known.includes(type)) tell(column, `there is no editor "${type}"${whatExists(type, known)}`);
  }
}

/** The buttons of work items come with a script of their own. */
function checkFlowItems(_form: Element, where: string, { showFlowItems }: Options): void {
  if (showFlowItems && !('flow' in window))
    tell(where, 'showFlowItems needs a page of the kind "desktop-flow": the tag of its scripts says so');
}

const words: Vocabulary = {
  ...byId,
  marker: MARKER,
  attribute: 'data-options',
  read(element) {
    const options = parseOptions(element);
    return element.matches(marked('datagrid')) ? { ...options, columns: plainColumns(element) } : options;
  },
  controls: allUntold(OPTIONS),
  any: untold('width height left top minWidth maxWidth minHeight maxHeight'),
  parts: PARTS,
  links: { editForm: 'form', queryObj: 'form', parentObject: 'form datagrid' },
  named: ['formatter'],
  fields: /Field$/,
  checks: { datagrid: checkColumns, form: checkFlowItems },
};

export const checkMarkup = (): void => check(words);

/** Whether the rows of a source hold the fields that are asked for. */
export const checkFields = (source: string, rows: readonly Row[]): void => checkRows(words, source, rows);
