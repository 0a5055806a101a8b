// What the editors of tables share: a grid whose rows are changed one at a time, and its tools.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { editorOptions, tellConsole } from '../../designer/support/control';
import { addRow as addTo, editRows, removeRow as removeFrom, watchTyping } from '../../designer/support/editing';
import { page } from '../../designer/support/page';
import { caption } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import type { GridOptions } from '../../kit/desktop/grid';
import { changesOf, gridOf, noteRead, waits } from './saving';

/** The plug-ins that edit rows so. */
export type Name = 'table' | 'schema';

export interface Tool {
  iconCls: string;
  /** The key of its text. */
  text: string;
  /** It does something with the row that is edited, or selected. */
  ofRow?: boolean;
  run(set: JQuery): void;
}

/** The buttons of such tools can only be pressed while there is a row. */
const ofRow = new WeakMap<Element, JQuery>();

function showOffers(set: JQuery): void {
  const grid = gridOf(set);
  const hasRow = isShown(set) && (call('datagrid', grid, 'options').editIndex ?? call('datagrid', grid, 'getSelectedIndex')) >= 0;
  call('linkbutton', ofRow.get(set[0]) ?? $(), hasRow ? 'enable' : 'disable');
}

export const isShown = (set: JQuery): boolean => !!set.find('.datagrid').length;

/** Appends the grid's element, which becomes a grid when there is something to show. */
export function appendGrid(set: JQuery, tools: readonly Tool[]): void {
  const buttons = tools.map(({ iconCls, text: key, run }) => {
    const button = $('<button type="button"></button>');
    start('linkbutton', button, { iconCls, text: caption(key), plain: true, onclick: () => run(set) });
    return button as unknown as JQuery;
  });
  const bar = $('<div class="datagrid-toolbar" role="toolbar"></div>').append(buttons);
  set.append(bar, '<table class="table-grid"></table>');
  ofRow.set(set[0], $(buttons.filter((_, i) => tools[i].ofRow).map(([button]) => button)));
  showOffers(set);
  set[0].addEventListener('click', () => showOffers(set), true); // a press counts by what is there when it comes
  set.on('click keyup', () => void setTimeout(showOffers, 0, set));
}

/** The tab shows that there is something to save until nothing waits any more. */
const unsaved = new WeakSet<Element>();

export function noteChange(set: JQuery, name: Name): void {
  unsaved.add(set[0]);
  tellConsole(set, name, 'onChange');
}

export function noteSaved(set: JQuery, name: Name): void {
  unsaved.delete(set[0]);
  tellConsole(set, name, 'onSaveSuccess');
}

/** Whether rows of a table wait in a tab of theirs. They name its columns as these were: once one has gone, nobody could save them. */
export const rowsWait = (table: string): boolean =>
  $('.tarn-table')
    .get()
    .some((element) => {
      const { id, type } = editorOptions(element, 'table');
      return id === table && type === 'table' && unsaved.has(element);
    });

/** Changes have been dropped or taken back. A new table has no name yet by which its tab could go on. */
function noteDropped(set: JQuery, name: Name): void {
  if (unsaved.has(set[0]) && editorOptions(set, name).id && !waits(changesOf(set))) noteSaved(set, name);
}

/** Shows rows in place of those that are there; changes that nobody has saved go with them. */
export function showRows(set: JQuery, name: Name, options: Partial<GridOptions>, shown?: (grid: JQuery) => void): void {
  const grid = gridOf(set);
  const isNew = !isShown(set);
  const changed = (): void => noteChange(set, name);
  const edited = editRows(changed);
  start('datagrid', grid, {
    fit: true,
    border: false,
    rownumbers: true,
    striped: true,
    toolbar: set.find('[role="toolbar"]'),
    ...edited,
    onAfterEdit(...edit) {
      edited.onAfterEdit?.apply(this, edit);
      noteDropped(set, name); // what was typed may be what stood there
    },
    onCancelEdit: () => noteDropped(set, name),
    onLoad() {
      noteRead(set);
      shown?.(grid);
      showOffers(set);
      noteDropped(set, name);
    },
    onLoadError: page.showError,
    ...options,
  } satisfies GridOptions);
  if (isNew) watchTyping(grid, changed);
}

// Tools

export const addRow =
  (name: Name, newRow: (set: JQuery) => Row) =>
  (set: JQuery): void => {
    if (isShown(set))
      addTo(
        gridOf(set),
        () => newRow(set),
        () => noteChange(set, name),
      );
  };

export const removeRow =
  (name: Name) =>
  (set: JQuery): void => {
    if (!removeFrom(gridOf(set))) return;
    noteChange(set, name);
    noteDropped(set, name);
  };

export const readAgain = (set: JQuery): void => call('datagrid', gridOf(set), 'reload');
