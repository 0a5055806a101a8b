// Reads a page's markup as its author would on a second look, and tells the console what cannot be meant: a misspelt option, a function,
// a rule or an element that the page lacks. It changes nothing and comes after the page has started.
import $ from 'jquery';
import { meant } from '../data/meant';
import type { Options } from '../data/options';
import type { Row } from '../data/records';

/**
 * Names are parted by exactly one space, because `checkNames` splits there; a second space would
 * put an empty name among the known ones.
 */
const LIST = 'remoteName valueField textField whereStr whereItems items fromSysParameters';
const READ = 'remoteName whereStr whereItems onBeforeLoad onLoad';
const COMMANDS = 'viewCommandVisible editCommandVisible deleteCommandVisible editForm onSelect onInsert onUpdate onDelete';

/** The options of each control type, of a grid's column and of a form's field. */
const OPTIONS: Record<string, string> = {
  form: 'remoteName mode duplicateCheck isShowFlowIcon isAutoPageClose autoSubmit validateStyle recordLock whereStr whereItems onLoad onApply onApplied onFlowApplied onCancel',
  field: 'field title required validType defaultValue queryName queryTable operator dataType isNvarChar',
  datagrid: `${READ} ${COMMANDS} sort order parentObject parentTable parentRow relationKeys keys pagination pageSize totalMode totalColumns rownumbers showCheckbox showColumnTitle rowStyler editOnEnter readonly autoApply recordLock queryObj queryMode queryTitle autoQueryColumn title tableName reportFileName reportName sortName sortOrder onShowEditor onQuery bordered hover striped condensed xsblock`,
  column:
    'field title hidden nowrap showxs showsm sortable alignment formatter format relation total editor required validType defaultValue',
  datalist: `${READ} ${COMMANDS} pageSize pagination columns listCls`,
  carousels: 'remoteName pageSize imageField imageFolder captionField interval onClick',
  fieldonblur: 'bindingObject columns',
  reportviewer: 'remoteName reportName sortName sortOrder parameters datasources queryObj visible preload fit',
  clientmove: 'remoteName title columns targetDataGrid whereItems keyFields alwaysInsert columnMatchs',
  tree: `${READ} idField parentField textField levels nodeIcon borderColor backColor color selectedBackColor selectedColor showBorder onNodeSelected`,
  schedule: `${READ} titleField textField dateField dateToField timeFromField timeToField dateFormat timeFormat defaultItemClass onRenderItem views defaultView timeSplit startHour endHour editable`,
  combobox: `${LIST} onBeforeLoad onSelect`,
  refval: `${LIST} columns valueTitle textTitle panelTitle pageSize queryMode columnMatchs columnMatches valueCls textCls onSelect`,
  selectoptions: `${LIST} mode orientation multiple separator showTextbox`,
  datebox: 'format startView minView pickerPosition container selectOnly dataType onSelect',
  timebox: 'minuteStep',
  dateselect: 'format year month day yearRangeFrom yearRangeTo',
  fileupload: 'folder fileSizeLimited isAutoNum filter onBeforeUpLoad onSuccess',
  switch: 'onText offText onValue offValue onSelect',
  slider: 'min max step',
  multiinput: 'separator items count',
  signature: 'background color format isGrid',
  geomap: 'level valueType',
  place: 'valueType',
  scan: 'onScan autoOpen',
  capture: 'uploadFolder fileSizeLimited quality',
};
/** What any of them may carry. */
const ANY = 'width height left top minWidth maxWidth minHeight maxHeight readonly required validType title onclick';
/** Options that name another element of the page. */
const LINKS = ['editForm', 'queryObj', 'parentObject', 'bindingObject', 'targetDataGrid'];
/**
 * Options that should hold a function. `onText` and `onValue` are kept out because they hold plain
 * values, and `onclick` doesn't match because of its small letter: buttons may name their
 * operation as text.
 */
const HANDLER = /^on(?!Text|Value)[A-Z]|^formatter$|^rowStyler$/;

/**
 * Lasts as long as the page, so a check that runs again, say after another read of the same
 * source, doesn't repeat its lines.
 */
const told = new Set<string>();
function tell(where: string, message: string): void {
  const line = `${where}: ${message}`;
  if (!told.has(line)) console.warn(line);
  told.add(line);
}

/**
 * The element's own id or that of the nearest element around it; `#?` when there is none.
 */
const idOf = (element: Element): string => `#${element.closest('[id]')?.id ?? '?'}`;

/** What the markup says; an unreadable text was reported when the control started. */
function written(element: Element): Options {
  // An empty answer lets the checks go on with the other elements.
  try {
    return $.parseOptions(element);
  } catch {
    return {};
  }
}

/**
 * Finds what is a property of the window: functions declared at the top of a classic script are,
 * those held by a top-level `const` or `let` are not.
 */
const pageHas = (name: unknown): boolean => typeof (window as unknown as Record<string, unknown>)[`${name}`] === 'function';

function checkRule(where: string, option: string, text: unknown, type: 'defaultValue' | 'validatebox'): void {
  // The first run of letters and underscores is the rule: `maxlength[3]` gives `maxlength`. A
  // missing or empty option gives no name, and nothing is checked.
  const [name] = /[A-Za-z_]+/.exec(`${text ?? ''}`) ?? [];
  if (!name) return;
  const rules = Object.keys($.fn[type].defaults.rules);
  // The rules are read from the plugin at the time of the check, so those that a page has added by
  // then count as known.
  const near = meant(name, rules);
  if (!rules.includes(name))
    tell(where, `${option} names the rule "${name}", which this page lacks${near ? `; did you mean "${near}"?` : ''}`);
  // Only the rule `function` carries a name to call: from `function['nextName']` this takes
  // `nextName`, with either kind of quote.
  const called = name === 'function' && /\[\s*['"]([^'"]*)/.exec(`${text}`)?.[1];
  if (called && !pageHas(called)) tell(where, `${option} calls "${called}", which is no global function of this page`);
}

/**
 * Tells only of a type that resembles a known editor; one that resembles none is passed over.
 */
function checkEditor(where: string, editor?: { type?: string; options?: Options }): void {
  const near = meant(editor?.type ?? '', Object.keys($.fn.datagrid.defaults.editors ?? {}));
  if (near) tell(where, `there is no editor "${editor?.type}"; did you mean "${near}"?`);
  // An editor's options are those of the control of the same type, so the table above serves both.
  // `checkNames` returns at once for a type without an entry there.
  if (editor?.options && editor.type) checkNames(`${where} editor`, editor.type, editor.options);
}

function checkNames(where: string, type: string, options: Options): void {
  if (!OPTIONS[type]) return;
  const known = `${OPTIONS[type]} ${ANY}`.split(' ');
  for (const [name, value] of Object.entries(options)) {
    // A name that resembles nothing known is left alone: pages may carry settings of their own,
    // and a warning about each would bury the real slips.
    const near = meant(name, known);
    if (near) tell(where, `the option "${name}" is read by nothing; did you mean "${near}"?`);
    if (HANDLER.test(name) && value === undefined) tell(where, `${name} names something that does not exist`);
    if (HANDLER.test(name) && value && typeof value === 'string')
      tell(where, `${name} is the text "${value}"; a function's name stands without quotes`);
    // An empty text means that no element is linked, so only a filled one has to be found.
    if (LINKS.includes(name) && value && !document.getElementById(`${value}`))
      tell(where, `${name} is "${value}", and this page has no element with that id`);
  }
  checkRule(where, 'defaultValue', options.defaultValue, 'defaultValue');
  checkRule(where, 'validType', options.validType, 'validatebox');
}

function checkButtons(type: 'datagrid' | 'form', where: string, toolbar: JQuery): void {
  for (const button of toolbar.find('.btn').get()) {
    const { onclick } = written(button);
    // A function written without quotes is no text and needs no check. As text it may name an
    // operation of the control or a global function; either is enough.
    if (typeof onclick !== 'string' || !onclick || onclick in $.fn[type].methods || pageHas(onclick)) continue;
    // Suggestions come from the operations alone: `insertrow` leads to `insert_row`, while a
    // misspelt function of the page is reported without one.
    const near = meant(onclick, Object.keys($.fn[type].methods));
    tell(
      where,
      `the button "${$(button).text().trim()}" runs "${onclick}", which is neither an operation of ${type} nor a global function of this page${near ? `; did you mean "${near}"?` : ''}`,
    );
  }
}

/**
 * Header cells without options have nothing to check and are left out.
 */
const columnsOf = (grid: Element): Element[] => [...grid.querySelectorAll('thead th[data-options]')];
/**
 * What is checked inside a control beyond its own options. Types without an entry have no such
 * parts, hence the optional call in `checkPage`.
 */
const partsOf: Record<string, (element: Element, where: string) => void> = {
  datagrid(grid, where) {
    for (const cell of columnsOf(grid)) {
      const options = written(cell);
      const column = `${where} column "${options.field}"`;
      checkNames(column, 'column', options);
      checkEditor(column, options.editor as object | undefined);
    }
    const { pagination, pageSize } = written(grid);
    // A `pageSize` of 0 counts as missing, too.
    if (pagination && !pageSize) tell(where, 'pagination needs a pageSize; without one all rows are read');
    // `prev` looks at the one sibling directly before the grid. If that is no toolbar, the set is
    // empty and no button is checked.
    checkButtons('datagrid', where, $(grid).prev('.datagrid-toolitem'));
  },
  form(form, where) {
    for (const label of form.querySelectorAll('label.form-field')) {
      const options = written(label);
      checkNames(`${where} field "${options.field}"`, 'field', options);
    }
    // Unlike a grid's, the toolbar of a form stands inside it.
    checkButtons('form', where, $(form).find('.dataform-toolitem'));
  },
};

/** Work lists have operations of their own. */
export function checkPage(): void {
  // The keys of the table are also the ends of the class names: `datagrid` finds
  // `.bootstrap-datagrid`. A new entry is therefore searched for without further code.
  for (const type of Object.keys(OPTIONS)) {
    for (const element of document.querySelectorAll(`.bootstrap-${type}:not(.flowgrid)`)) {
      const where = `${type} ${idOf(element)}`;
      checkNames(where, type, written(element));
      partsOf[type]?.(element, where);
    }
  }
}

/** Whether the rows of a source hold what the controls that read it ask for. */
export function checkFields(source: string, row: Row): void {
  // One row stands for all of the source, so a field that this row lacks can't be suggested.
  const fields = Object.keys(row);
  const ask = (where: string, option: string, field: unknown): void => {
    // Reports only a near miss, such as `PRODUCTNAME` where the row has `ProductName`. A field
    // that resembles none in the row stays unmentioned.
    const near = typeof field === 'string' && meant(field, fields);
    if (near) tell(where, `${option} is "${field}", but the rows of ${source} hold "${near}"`);
  };
  for (const type of Object.keys(OPTIONS)) {
    // Work lists are included here, unlike in `checkPage`: their operations differ, but their
    // fields are compared like those of other grids.
    for (const element of document.querySelectorAll(`.bootstrap-${type}`)) {
      const options = written(element);
      // The row says nothing about controls that read another source.
      if (options.remoteName !== source) continue;
      const where = `${type} ${idOf(element)}`;
      // Goes by the ending, so `valueField` and `dateToField` are compared without a list of such
      // options. The plain `field` of columns and labels doesn't end so, and is asked for below.
      for (const [name, value] of Object.entries(options)) if (name.endsWith('Field')) ask(where, name, value);
      if (type === 'datagrid') for (const cell of columnsOf(element)) ask(where, "a column's field", written(cell).field);
      if (type === 'form')
        for (const label of element.querySelectorAll('label.form-field')) ask(where, "a label's field", written(label).field);
    }
  }
}
