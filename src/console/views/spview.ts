// Edits the texts of views, or of stored procedures. What a view's text asks for is shown below it, also before it is saved.
import { text as words } from '../../data/texts';
import { defineEditor, type EditorOptions, editor, editorOptions, tellConsole } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { type DesignFields, type DesignSteps, design, queryOf } from '../../designer/support/request';
import { mayLose } from '../../designer/support/unsaved';
import { fitWidths } from '../../designer/support/widths';
import { call, start } from '../../kit/desktop/control';
import { confirm } from '../../kit/desktop/messages';
import { progress } from '../../kit/desktop/progress';
import type { TreeNode } from '../../kit/desktop/tree';
import { askForObject } from './adding';
import { buildLayout, NAME, type Places } from './layout';
import { readText } from './text';

interface Options extends EditorOptions, Places {
  type: 'view' | 'sp';
  /** The object to select when the list has been read. */
  curent?: string;
  /** The object whose text is shown, with what stands before its body. */
  shown?: string;
  param: string;
  /** What waits for the text that is being read. */
  waiting?: (() => void)[];
  isUnsaved?: boolean;
  isSaving?: boolean;
}

const optionsFor = (set: JQuery): Options => editorOptions<Options>(set, NAME);
const selected = (set: JQuery): TreeNode | undefined => call('tree', optionsFor(set).list, 'getSelected');

function mark(set: JQuery, isUnsaved: boolean): void {
  const options = optionsFor(set);
  if (options.isUnsaved !== isUnsaved) tellConsole(set, NAME, isUnsaved ? 'onChange' : 'onSaveSuccess');
  options.isUnsaved = isUnsaved;
}

function showText(set: JQuery, sql: string, param = ''): void {
  const options = optionsFor(set);
  options.textarea.val(sql);
  options.param = param;
  mark(set, false);
}

/** Only the text of the object selected last enters the page. */
function loadSQL(set: JQuery, name: string): void {
  const options = optionsFor(set);
  const { textarea } = options;
  const waiting: (() => void)[] = [];
  Object.assign(options, { shown: name, waiting });
  showText(set, '');
  textarea.prop('readOnly', true);
  const ifNewest =
    <Given>(step: (given: Given) => void) =>
    (given: Given): void => {
      if (options.waiting === waiting) step(given);
    };
  design(
    { mode: 'getView', name, type: 'database' },
    {
      done: ifNewest((definition: string) => {
        const found = readText(definition, name);
        if (!found && definition) page.showError({ responseText: definition });
        showText(set, found?.sql ?? '', found?.param);
        if (found) editor(NAME, set, 'loadGrid', found.sql);
      }),
      failed: ifNewest(page.showError),
      ended: () =>
        ifNewest(() => {
          textarea.prop('readOnly', false);
          options.waiting = undefined;
          for (const then of waiting) then();
        })(undefined),
    },
  );
}

/** Shows what a query gives, page by page. */
function loadGrid(set: JQuery, commandText: string): void {
  const { grid } = optionsFor(set);
  if (!grid.length) return;
  const show = (found: { value: string }[]): void =>
    start('datagrid', grid, {
      columns: found.map(({ value }) => ({ field: value, title: value, width: 100 })),
      fit: true,
      border: false,
      rownumbers: true,
      striped: true,
      pagination: true,
      page: 1,
      pageSize: 50,
      pageList: [20, 50, 100, 500],
      url: '../design',
      queryParams: queryOf({ type: 'schema', mode: 'viewData', commandText }),
      onLoad: () => fitWidths(grid),
      onLoadError: page.showError,
    });
  design({ mode: 'getColumn', type: 'schema', commandText }, { json: true, done: show });
}

function loadTree(set: JQuery): void {
  const options = optionsFor(set);
  const { list, type } = options;
  start('tree', list, {
    url: '../design',
    queryParams: queryOf({ type: 'database', mode: type }),
    onBeforeSelect(node: TreeNode) {
      if (!options.isUnsaved) return true;
      mayLose(true, () => {
        mark(set, false);
        call('tree', list, 'select', node);
      });
      return false;
    },
    onSelect: ({ text = '' }: TreeNode) => void editor(NAME, set, 'loadSQL', text),
    onLoad() {
      const node = options.curent === undefined ? undefined : call('tree', list, 'find', `node_view_${options.curent}`);
      options.curent = undefined;
      if (node) call('tree', list, 'select', node);
    },
    onLoadError: page.showError,
  });
}

/** One change at a time reaches the database. */
function change(set: JQuery, fields: DesignFields, steps: DesignSteps<string>): void {
  const options = optionsFor(set);
  if (options.isSaving) return;
  options.isSaving = true;
  design(fields, {
    ...steps,
    ended() {
      options.isSaving = false;
      steps.ended?.();
    },
  });
}

function add(set: JQuery): void {
  const options = optionsFor(set);
  const { type, list } = options;
  const create = ({ name, param, sql }: Record<'name' | 'param' | 'sql', string>, close: () => void): void =>
    change(
      set,
      { mode: 'createViewSP', name, ctype: type, sql, type: 'database', param },
      {
        progress: 'adding',
        done() {
          close();
          options.curent = name;
          call('tree', list, 'reload');
        },
      },
    );
  // the new one is shown in place of the text that is there
  mayLose(!!options.isUnsaved, () => askForObject(type === 'view', create));
}

async function remove(set: JQuery): Promise<void> {
  const { type, list, grid } = optionsFor(set);
  const node = selected(set);
  if (!node || !(await confirm(`Are you sure you want to delete the selected ${type}?`, { title: 'Confirm' }))) return;
  const box = progress('delete data ...');
  change(
    set,
    { mode: 'deleteViewSP', type: 'database', name: node.text, ctype: type },
    {
      done() {
        call('tree', list, 'remove', node);
        showText(set, '');
        if (grid.hasClass('datagrid-main')) call('datagrid', grid, 'loadData', { rows: [], total: 0 });
      },
      ended: box.close,
    },
  );
}

/** An empty text would take the place of the object's own. */
function save(set: JQuery): void {
  const { textarea, type, waiting, param } = optionsFor(set);
  const node = selected(set);
  if (!node) return;
  if (waiting) {
    waiting.push(() => save(set));
    return;
  }
  const sql = `${textarea.val()}`;
  textarea[0].setCustomValidity(sql.trim() ? '' : words('validateNull'));
  if (!textarea[0].reportValidity()) return;
  change(
    set,
    { mode: 'saveViewSP', type: 'database', sql, name: node.text, ctype: type, param },
    {
      progress: 'saving',
      done() {
        mark(set, false);
        editor(NAME, set, 'loadGrid', sql);
      },
    },
  );
}

defineEditor<Options>(NAME, {
  initialize(set) {
    editor(NAME, set, 'createLayout');
    editor(NAME, set, 'loadTree');
  },
  createLayout(set) {
    const options = optionsFor(set);
    Object.assign(options, { param: '', isUnsaved: false }, buildLayout(set, options.type === 'view'));
    options.textarea.on('input', () => {
      options.textarea[0].setCustomValidity('');
      mark(set, true);
    });
  },
  loadTree,
  /** The list and the text of the selected object, read again. */
  load(set) {
    optionsFor(set).curent = selected(set)?.text;
    editor(NAME, set, 'loadTree');
  },
  loadSQL,
  loadGrid,
  add,
  delete: (set) => void remove(set),
  save,
  change: (set) => tellConsole(set, NAME, 'onChange'),
});
