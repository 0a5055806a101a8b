// The running page of a definition, written in the format of the app's own pages, whatever its kind: one walk over the controls.
import type { DataType } from '../../src/data/records.ts';
import type { ColumnType } from '../database.ts';
import { commandOf } from '../dataset.ts';
import { caption, markup } from '../documents/table.ts';
import { split } from '../handlers/queries.ts';
import { sourceOf, storedName } from '../stored.ts';
import type { World } from '../world.ts';
import { columnsOf, holdsDigitDates, notesIn } from './columns.ts';
import { type Options, optionText } from './optionText.ts';
import {
  button,
  type Column,
  type Control,
  chosenEditor,
  dialog,
  editorOf,
  fieldRow,
  input,
  isLookup,
  type Source,
  shownValue,
  valueEditorOf,
} from './parts.ts';
import { COLUMN_WIDTH } from './propertyEditors.ts';

/**
 * Turns a list of controls into the HTML text of one page. A Writer drops what is still blank in
 * the controls and gathers the rules of those that bind to another control; both must happen
 * before any writing, because the fields look these rules up. The walk then starts at the top
 * controls, writes grids, forms and panels, and goes down into what forms and panels contain. For
 * the control at hand it asks the command and its table which fields are required, fixed or
 * numbered, and this decides editors and options. Finally the page is put around the body, with
 * scripts that depend on what the body holds.
 */
const icons: Record<string, string> = {
  insert_row: 'plus',
  copy_row: 'duplicate',
  delete_row: 'trash',
  submit: 'floppy-disk',
  openQuery: 'search',
  export: 'export',
};
/** How a query says what its values are compared as. */
const COMPARED: Record<ColumnType, DataType> = { text: 'string', integer: 'number', number: 'number', datetime: 'datetime' };
/** So many characters stand in one line above a column; a longer caption would take the place of other columns. */
const LONG_CAPTION = 30;
/**
 * With other operators the row gets no end, since the lookup gives undefined.
 */
const between: Record<string, string | undefined> = { '>=': 'from', '<=': 'to' };

/**
 * Depth first, a control before those inside it. Searches that must also find nested controls go
 * through this, as the list itself holds only the top ones.
 */
const withInner = (controls: readonly Control[]): Control[] =>
  controls.flatMap((control) => [control, ...withInner(control.childrens ?? [])]);

/** An emptied title is none: the name of the field stands in its place. */
const named = (columns?: Column[]): Column[] | undefined =>
  columns?.filter(({ field }) => field).map(({ title, ...column }) => ({ ...column, ...(title && { title }) }));

/** What an author has added and not yet said anything about can't be shown. */
const sayingSomething = ({ id = '', columns, queryColumns, toolItems, childrens, ...control }: Control): Control => ({
  ...control,
  id,
  columns: named(columns),
  queryColumns: named(queryColumns),
  toolItems: toolItems?.filter(({ onclick }) => onclick).map(({ text, onclick }) => ({ text: text || onclick, onclick })),
  childrens: childrens?.map(sayingSomething),
});

/** What an author has emptied is left to the control. */
const filled = (options: object): Options => Object.fromEntries(Object.entries(options).filter(([, value]) => value !== ''));

/**
 * For fields that nobody can enter here: a required mark or a default would have no editor to act
 * on.
 */
const withoutRules = ({ required: _required, validType: _validType, defaultValue: _default, ...more }: Record<string, unknown>) => more;

/** A script can't end the element that it stands in. */
const scriptText = (script: string): string => script.replace(/<(?=\/script|!--)/gi, '\\x3c');

/**
 * Holds the state of one page: its controls and the rules bound to them. Nothing changes after the
 * constructor, so the order in which parts are written matters only for the text.
 */
class Writer {
  /**
   * First by the id of the control that the rules are bound to, then by field.
   */
  private rules = new Map<string, Map<string, Options>>();

  /**
   * The tidied controls. Later searches and the walk read these, so they meet no column without a
   * field and no tool without an action.
   */
  private controls: Control[];

  constructor(
    private world: World,
    private title: string,
    controls: Control[],
    private startsFlow: boolean,
  ) {
    this.controls = controls.map(sayingSomething);
    for (const { type, bindingObject, columns = [] } of withInner(this.controls)) {
      if (type !== 'default' && type !== 'validate') continue;
      const fields = this.rules.get(`${bindingObject}`) ?? new Map<string, Options>();
      // Several controls may speak of the same field, and their options add up. A default with
      // defaultValue 5 and a validate with required true give both; where two name the same
      // option, the later control wins.
      for (const { field, ...rule } of columns) fields.set(field, { ...fields.get(field), ...(rule as Options) });
      this.rules.set(`${bindingObject}`, fields);
    }
  }

  /** A detail's grid, or what its rows open in. */
  private isDetail = ({ type, remoteName, parentObject }: Control): boolean =>
    type === 'datagrid' ? !!parentObject : withInner(this.controls).some((one) => one.parentObject && one.remoteName === remoteName);

  /**
   * The grid only has to name some editForm. The form itself is found by having the same
   * remoteName and showing the field, at whatever depth it stands.
   */
  private opensInForm = ({ editForm, remoteName }: Control, field: string): boolean =>
    !!editForm &&
    withInner(this.controls).some(
      (one) => /^(form|panel)$/.test(one.type) && one.remoteName === remoteName && one.columns?.some((column) => column.field === field),
    );

  /**
   * Collects what is known of the fields behind a control. Names in the result are those of the
   * command's columns, which can differ from the names in the table, so declarations are compared
   * through the stored name.
   */
  private source(control: Control): Source {
    const { id, remoteName } = control;
    const rules = this.rules.get(id) ?? new Map();
    // Without a command nothing is known of the fields, but the rules bound to the control still
    // count.
    if (!remoteName) return { types: new Map(), required: [], fixed: [], notes: [], rules, isInDigits: () => false };
    const command = commandOf(...split(remoteName));
    const { keys, numbered, readOnly, parent } = command;
    const types = this.world.dataset.columns(command);
    // A read-only command takes no entries, so the table's wishes don't matter to it.
    const declared = readOnly ? [] : columnsOf(this.world.data, command.table).filter(({ required }) => required);
    const noted = readOnly ? [] : notesIn(this.world.data, command.table);
    const stored = new Map([...types.keys()].map((name) => [name, storedName(command, name)]));
    // The columns that tie a detail to its master; each pair in the link has the master's column
    // first and the detail's own second.
    const linked = this.isDetail(control) ? (parent?.on ?? []).map(([, own]) => own) : [];
    // Fixed are columns that no column of the table stores, and those that link a detail to its
    // master. They are shown, not entered.
    const fixed = [...stored.keys()].filter((name) => !stored.get(name) || linked.includes(name));
    const isWanted = (name: string): boolean => keys.includes(name) || declared.some((one) => one.name === stored.get(name));
    // Keys and columns that the table requires, less the fixed ones. If a detail has the keys
    // ORDER_ID and LINE and is linked by ORDER_ID, then ORDER_ID is fixed and LINE remains
    // required.
    const required = [...stored.keys()].filter((name) => isWanted(name) && !fixed.includes(name));
    const notes = [...stored.keys()].filter((name) => noted.includes(stored.get(name) ?? ''));
    const isInDigits = (name: string): boolean => holdsDigitDates(this.world.data, sourceOf(command), name);
    // Where the server gives numbers, it is the last of the keys that gets them.
    return { types, required, fixed, notes, isInDigits, numbered: numbered ? keys.at(-1) : undefined, readOnly, rules };
  }

  /** What the table wants is wanted on its pages, whatever else these say; but nobody has to enter the number that the server gives. */
  private requirement(field: string, isGiven: boolean, { required }: Source): Options {
    // Spread last by the callers, this undefined replaces a required that a rule or the column
    // itself has set.
    if (isGiven) return { required: undefined };
    // The empty answer leaves a required of the page's own in force; nothing is ever turned to
    // false here.
    return required.includes(field) ? { required: true } : {};
  }

  private fields(control: Control): string {
    const source = this.source(control);
    const rows = (control.columns ?? []).map((column) => {
      const { field, title = field, editor: _editor, relation: _relation, ...more } = column;
      // A fixed field gets a place that shows its value in place of an input, and it carries no
      // rules.
      if (source.fixed.includes(field))
        return fieldRow(title, { field, ...filled(withoutRules(more)) }, shownValue(field), { size: 'col-sm-6' });
      const editor = valueEditorOf(column, source);
      const isGiven = field === source.numbered && editor.type === 'numberbox';
      // Later parts win: first the bound rules, then what the column says and has not left empty,
      // and last the demand of the table.
      const options = { field, ...source.rules.get(field), ...filled(more), ...this.requirement(field, isGiven, source) };
      return fieldRow(title, options, input(field, editor, isGiven ? 'Given when saved' : ''), { size: 'col-sm-6' });
    });
    return `<div class="form-horizontal"><div class="row">${rows.join('\n')}</div></div>`;
  }

  /**
   * Writes the head cell of a column, whose options tell the grid how to show and edit the cells
   * below it. The defaults follow from type and editor; what the author has filled in is laid over
   * them.
   */
  private column(column: Column, grid: Control, source: Source): string {
    const { field, title = field, width, sortable, editor: _editor, relation: _relation, ...others } = column;
    const isFixed = source.fixed.includes(field);
    const more = isFixed ? withoutRules(others) : others;
    const type = source.types.get(field);
    const editor = valueEditorOf(column, source);
    // As text, true and 'true' count alike. If nothing is chosen, columns can be sorted except in
    // a detail's grid: '' gives true without a parentObject and false with one, while 'false'
    // gives false in both.
    const chosen = `${sortable ?? ''}`;
    const options: Options = { field, title, sortable: chosen ? chosen === 'true' : !grid.parentObject };
    if (!isFixed) Object.assign(options, source.rules.get(field));
    if (/^(integer|number)$/.test(type ?? '')) options.alignment = 'right';
    // A lookup shows the text that belongs to a value, so the alignment to the right that a
    // numeric value has just been given is taken back.
    if (isLookup(chosenEditor(column))) {
      const { remoteName, valueField, textField } = editor.options;
      Object.assign(options, { alignment: '', relation: { options: { remoteName, valueField, textField } } });
      options.formatter = '$.fn.datagrid.methods.formatDisplay';
    } else if (editor.type === 'datebox') {
      options.format = 'yyyy-MM-dd';
    } else if (editor.type === 'switch') Object.assign(options, { alignment: 'center', format: `checkbox:${editor.options.onValue}` });
    else if (editor.type === 'textarea' && this.opensInForm(grid, field)) options.formatter = 'startOfNote';
    // The assignment keeps a formatter that was set above, so a lookup or a shortened note is not
    // replaced by plain formatting.
    if (options.format || more.format) options.formatter ??= '$.fn.datagrid.methods.formatValue';
    const isGiven = field === source.numbered && editor.type === 'numberbox';
    // Without a form for editing, rows are edited in the grid itself. Numbers that the server
    // gives and fixed columns stay without an editor there.
    if (!grid.editForm) options.editor = isGiven || isFixed ? { type: 'none' } : editor;
    // The demand of the table is added only where the grid edits its own rows; otherwise it is up
    // to the form.
    const all = { ...options, ...filled(more), ...(!grid.editForm && this.requirement(field, isGiven, source)) };
    // A title of 30 characters is still an ordinary one, one of 31 gets the class.
    const look = title.length > LONG_CAPTION ? 'class="long-caption" ' : '';
    // An empty, zero or unreadable width falls back to the usual one.
    return `<th ${look}width="${Number(width) || COLUMN_WIDTH}" ${optionText(all)}>${markup(title)}</th>`;
  }

  private query(id: string, columns: Column[], source: Source): string {
    const rows = columns.map((column, i) => {
      const { field, operator = '=', title = field } = column;
      // A field whose type is unknown is compared as a number.
      const dataType = COMPARED[source.types.get(field) ?? 'number'];
      // The position keeps names apart when a field is asked for twice: DAY with >= and DAY with
      // <= become DAY_0 and DAY_1.
      const name = `${field}_${i}`;
      return fieldRow(title, { field, title, queryName: name, operator, dataType }, input(name, editorOf(column, source)), {
        end: between[operator],
      });
    });
    const buttons = button('default form-clear', 'Clear') + button('primary form-query', 'Query');
    return dialog(id, 'Query', {}, `<div class="form-horizontal">${rows.join('\n')}</div>`, buttons);
  }

  /**
   * Writes heading, tools, table and pages of a grid, and after them the dialog for its query if
   * it has query columns.
   */
  private datagrid(grid: Control): string {
    const source = this.source(grid);
    // Taking type, childrens and title out here also keeps them from being written among the
    // table's options.
    const { id, type, columns = [], queryColumns = [], childrens, toolItems = [], title, ...options } = grid;
    // Tools that change rows or save them go when the command is read-only, and openQuery goes
    // when there is nothing to ask for. Others, such as export, stay.
    const tools = toolItems.filter(({ onclick }) =>
      /^(\w+_row|submit)$/.test(onclick) ? !source.readOnly : onclick !== 'openQuery' || queryColumns.length,
    );
    // The same id names the dialog and stands in the table's options, which is how the grid finds
    // its query.
    const queryObj = queryColumns.length ? `${id}queryObj` : undefined;
    const totalMode = columns.some(({ total }) => total) ? 'page' : undefined;
    // Spread after the author's options, so a read-only command can't be made editable by the
    // page. The page size of 10 stands before them and gives way.
    const fixed = source.readOnly ? { editCommandVisible: false, deleteCommandVisible: false, editOnEnter: false } : {};
    // A detail's grid without a title is headed by the name of its command; another grid without
    // one has no heading.
    const heading = title || (grid.parentObject ? caption(split(`${grid.remoteName}`)[1]) : '');
    return `${heading && `<h5 class="form-section">${markup(`${heading}`)}</h5>`}<div class="table-responsive"><div class="datagrid-toolitem">
      ${tools.map(({ text, onclick }, i) => button(i ? 'default' : 'primary', text, optionText({ onclick: `${onclick}` }), icons[onclick])).join('\n')}</div>
      <table id="${markup(id)}" class="bootstrap-datagrid table table-bordered table-hover table-striped table-condensed table-xsblock"
        ${optionText({ autoApply: true, queryMode: 'dialog', totalMode, ...(options.pagination ? { pageSize: 10 } : {}), ...filled(options), ...fixed, queryObj })}>
        <thead><tr>${columns.map((column) => this.column(column, grid, source)).join('\n')}</tr></thead><tbody></tbody></table></div>
      <div class="text-right"><ul class="pagination"></ul></div>${queryObj ? this.query(queryObj, queryColumns, source) : ''}`;
  }

  private form(form: Control): string {
    const { id, type, columns, childrens = [], title, ...more } = form;
    // Only records of the master start a flow, so forms of details don't get the icon.
    const options = { ...more, ...(this.startsFlow && !this.isDetail(form) && { isShowFlowIcon: true }) } as Options;
    const buttons = button('default form-close', 'Cancel') + button('primary form-submit', 'OK');
    // Controls inside the form, such as detail grids, are written into the same dialog below its
    // fields.
    return dialog(id, `${title || this.title}`, options, this.fields(form) + this.all(childrens), buttons, 'modal-lg');
  }

  /**
   * Calls itself for what forms and panels contain. Kinds without a writer leave an empty line:
   * default and validate have already done their part in the constructor.
   */
  all(controls = this.controls): string {
    const writers: Record<string, (control: Control) => string> = {
      // one that shows the rows of nothing yet would only look broken
      datagrid: (control) => (control.remoteName ? this.datagrid(control) : ''),
      form: (control) => this.form(control),
      panel: (control) => this.fields(control) + this.all(control.childrens ?? []),
    };
    return controls.map((control) => writers[control.type]?.(control) ?? '').join('\n');
  }
}

/** A list shows how a note begins, so that its other rows stay in sight; the form in which the row opens has all of it. */
const startOfNote = `<script>
    function startOfNote(value) {
      return $('<div class="note-start"></div>').text(value).prop('outerHTML');
    }
  </script>`;

/** The parameters in the address become the page's own, unless the menu has handed them over already. */
const takeParameters = `<script>
    if (!/[?&]p=/.test(location.search)) {
      const { solution, ...given } = Object.fromEntries(new URLSearchParams(location.search));
      sessionStorage.setItem(given.XomlName, JSON.stringify(given));
      history.replaceState(null, '', location.search + '&p=' + encodeURIComponent(given.XomlName));
    }
  </script>`;

/** `startsFlow`: its menu entry names a flow, which begins with each new record. */
export const runningPage = (
  world: World,
  title: string,
  { controls, script = '' }: { controls: Control[]; script?: string },
  startsFlow: boolean,
): string => {
  // The body comes first because the page below looks into it: the script for shortened notes is
  // added only if some column uses its formatter.
  const body = new Writer(world, title, controls, startsFlow).all();
  // The order of the scripts counts. The parameters are put into the session and the address
  // before page.js runs, and the author's script comes after it.
  return `<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover">
  <title>${markup(title)}</title>
  <link rel="stylesheet" href="../styles/app.css?v=0">
</head>
<body class="data-page">
  <div class="container-fluid">${body}</div>
  ${body.includes('formatter:startOfNote') ? startOfNote : ''}
  ${startsFlow ? takeParameters : ''}
  <script src="../captions.js?v=0"></script>
  <script src="../scripts/page.js"></script>
  ${script && `<script>\n${scriptText(script)}\n</script>`}
  <script>setLocale(localStorage.langCode)</script>
</body>
</html>
`;
};
