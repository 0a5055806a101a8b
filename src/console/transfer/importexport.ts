// The dialogs that take pages and tables out into a file, and bring them in from one.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { defineEditor, editor, editorOptions } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { askServer, download, queryOf } from '../../designer/support/request';
import { caption } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import { importFile, type Options } from './importing';
import { mayGoAsSaved } from './overwriting';

/**
 * Builds one dialog for three tasks: taking ticked entries out into a file, bringing a file in,
 * and filling one table from a spreadsheet. The `type` option decides what the dialog holds and is
 * also the name of the operation that its OK button runs, so the operations have to be called like
 * the values of `type`. A list is read from the server only for the export; the imports show a
 * file field instead.
 */
const NAME = 'importexport';

const optionsFor = (set: JQuery): Options => editorOptions<Options>(set, NAME);
const listIn = (set: JQuery): JQuery => set.find('table.datagrid-main');
/**
 * The box stands in the dialog's foot, outside `set`. It exists only for tables; without it the
 * result is false.
 */
const isTicked = (set: JQuery): boolean => call('dialog', set, 'foot').find('#includeData').is(':checked');

/** The folder of the system's tables does not go out. */
const entriesOf = (answer: unknown): Row[] => (answer as Row[]).filter(({ id }) => id !== 'systemTable');

/** Narrows the list to what holds a text. What is ticked stays in sight. */
function narrow(grid: JQuery, all: readonly Row[], typed: string): void {
  const ticked = call('datagrid', grid, 'getChecked');
  // Case and outer spaces don't count: " ord" finds "Orders". An empty text is in every name and
  // brings the whole list back.
  const isMeant = (row: Row): boolean => `${row.text}`.toLowerCase().includes(typed.trim().toLowerCase());
  call(
    'datagrid',
    grid,
    'loadData',
    all.filter((row) => ticked.includes(row) || isMeant(row)),
  );
}

function addList(set: JQuery, menuType: string): void {
  const grid = $('<table class="table-grid"></table>').appendTo(set) as unknown as JQuery;
  const search = $('<input>').attr('aria-label', caption('query'));
  // Both kinds of client pages share one word in the title.
  const title = `${text(['bootstrap', 'semantic'].includes(menuType) ? 'client' : menuType)}${text('name')}`;
  let all: Row[] = [];
  start('datagrid', grid, {
    columns: [
      { field: 'check', checkbox: true },
      { field: 'text', width: 180, title: title.trim() },
    ],
    toolbar: $('<div></div>').append(search),
    fit: true,
    border: false,
    fitColumns: true,
    url: '../design',
    queryParams: queryOf({ type: 'menu', mode: 'get', id: menuType }),
    // The whole list is kept beside the grid, because `narrow` chooses from it and not from the
    // rows in sight.
    loadFilter(answer: unknown) {
      all = entriesOf(answer);
      return all;
    },
    onLoadError: page.showError,
  });
  start('searchbox', search, { searcher: (typed: string) => narrow(grid, all, typed) });
  // Narrows with each change of the text, without waiting for the search to be started. `all` is
  // read at that moment, so an answer that came later is used.
  call('searchbox', search, 'textbox').on('input', ({ target }) => narrow(grid, all, (target as HTMLInputElement).value));
}

function addFile(set: JQuery, { type, id }: Options): void {
  const field = $('<input name="file" class="upload">').attr('aria-label', caption('file'));
  const form = $('<form id="ff" method="post" enctype="multipart/form-data"></form>').append(field).appendTo(set);
  // Names the table that gets the rows, above the field.
  if (id) $('<p></p>').text(id).prependTo(form);
  start('filebox', field, {
    width: 220,
    prompt: caption('select', 'file'),
    accept: type === 'importexcel' ? '.xlsx' : undefined,
  });
}

function createLayout(set: JQuery): void {
  const options = optionsFor(set);
  const { type, menuType } = options;
  const isExport = type === 'export';
  const close = (): void => call('dialog', set, 'close');
  // The dialog starts closed and is opened at the end, when its content is complete.
  start('dialog', set, {
    title: caption(isExport ? 'exports' : 'imports'),
    width: 250,
    height: isExport ? 400 : undefined,
    modal: true,
    closed: true,
    buttons: [
      { text: caption('ok'), iconCls: 'icon-ok', width: 80, main: true, onclick: () => void editor(NAME, set, type) },
      { text: caption('cancel'), iconCls: 'icon-cancel', width: 80, onclick: close },
    ],
    // Closing removes the dialog for good, so its ticks and its file are not kept for the next
    // time.
    onClose: () => call('dialog', set, 'destroy'),
  });
  if (isExport) addList(set, menuType);
  else addFile(set, options);
  if (menuType === 'table') {
    // For a spreadsheet the box can't be changed but stays checked, so `isTicked` still gives
    // true.
    const box = $('<input type="checkbox" id="includeData" checked>').prop('disabled', type === 'importexcel'); // it holds nothing else
    const words = caption('include', 'data');
    call('dialog', set, 'foot').prepend($('<label class="transfer-data"></label>').append(box, document.createTextNode(words)));
  }
  call('dialog', set, 'open');
}

/** Fetches a file with what is ticked. */
async function exportTicked(set: JQuery): Promise<void> {
  const { menuType } = optionsFor(set);
  const values = call('datagrid', listIn(set), 'getChecked').map((row) => row.text);
  // The ids of the menu tree are put together from folder and name: `table` and `Orders` give
  // `table_Orders`. With nothing ticked, or when the user declines, the dialog stays open as it
  // is.
  if (!values.length || !(await mayGoAsSaved(values.map((name) => `${menuType}_${name}`)))) return;
  // Tables go out under a type of their own, with or without rows; for the rest the server is told
  // the folder.
  const kind = menuType === 'table' ? { type: 'table', includeData: isTicked(set) } : { type: 'menu', menuType };
  askServer(
    { mode: 'export', values, ...kind },
    {
      isRead: true,
      progress: 'exporting',
      // The dialog closes only when the file has come, so the ticks outlast a request that fails.
      done(file) {
        call('dialog', set, 'close');
        download(file, menuType);
      },
    },
  );
}

const operations = defineEditor(NAME, {
  initialize: (set) => void editor(NAME, set, 'createLayout'),
  createLayout,
  import: (set) => importFile(set, optionsFor(set), isTicked(set)),
  // Takes the same path as `import`. The request still differs, since its mode comes from the
  // `type` option.
  importexcel: (set) => void editor(NAME, set, 'import'),
  export: (set) => void exportTicked(set),
});

declare module '../../designer/support/control' {
  interface Editors {
    importexport: typeof operations;
  }
}
