// What clicks and keys do in a grid. Everything hangs on the table's parts, so rows that come later need nothing of their own.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { guard, parseOptions } from '../../kit/control/registry';
import { family } from '../family';
import { mayDrop } from '../mayDrop';
import { showOrder } from './columns';
import { walk } from './commands';
import { applies, call, gridsOf, handle, methodsOf } from './grid';
import { commandsFor } from './markup';
import type { Grid } from './model';
import { pageOf } from './pager';
import { focusRow, select } from './selection';
import { holdsUnsaved } from './unsaved';

/** Runs an operation that page markup names, when the table of operations has it. */
function runNamed(grid: Grid, name: string | undefined, ...given: unknown[]): boolean {
  if (!name || typeof methodsOf(grid)[name] !== 'function') return false;
  call(grid, name as 'edit_row', ...(given as [number]));
  return true;
}

/**
 * Before a click reads other rows, the row in edit ends and what waits is saved. Where changes wait for the user's own save, nothing is
 * read and the user is told so.
 */
export function leaveRows(grid: Grid, then: () => void): void {
  grid.added = undefined;
  walk(grid, grid.profile.leave, undefined, () => {
    if (!grid.set.waits) then();
    else if (applies(grid)) call(grid, 'submit', then);
    else $.alert(text('saveData'), 'warning');
  });
}

/** On extra-small screens the commands stand in a menu of their own; they work on the selected row. */
const openCommands = (grid: Grid, opener: HTMLElement, row: Row): void =>
  family().skin.grid.openMenu?.(
    opener,
    commandsFor(grid, row).map(({ command, caption, icon }) => ({ text: caption, icon, run: () => void runNamed(grid, command) })),
  );

function clickRow(grid: Grid, { target, detail }: JQuery.ClickEvent, row: HTMLTableRowElement): void {
  const { options, profile, pressed } = grid;
  // The second half of a double press means the row that the first one was on: another may stand there by now.
  if (Number(detail) > 1 && pressed && !row.contains(pressed)) return;
  grid.pressed = target.closest('td') ?? row;
  const button = target.closest('.datagrid-btn');
  const command = button?.getAttribute('command') ?? '';
  const index = row.sectionRowIndex;
  const data = grid.set.rows[index];
  // A finger need not hit the box itself.
  const box = target.matches('.datagrid-checkbox') ? target.querySelector('input') : null;
  if (box) box.checked = !box.checked;
  if (button && command === 'showCommand') openCommands(grid, button as HTMLElement, data);
  else if (button) runNamed(grid, command, index);
  if (!row.isConnected) return;
  grid.added = undefined;
  select(grid, row);
  handle(grid, profile.events.select, index, data);
  // The press on a command has said what is to happen with the row.
  if (!button && options.editOnEnter && !options.editForm) call(grid, 'edit_row', index);
}

function sort(grid: Grid, button: Element): void {
  const order = button.classList.contains('asc') ? 'desc' : 'asc';
  const { field } = parseOptions(button.closest('th') ?? button) as { field?: string };
  leaveRows(grid, () => {
    showOrder(grid.element, button, order);
    grid.options.sort = field;
    grid.options.order = order;
    call(grid, 'load', { page: grid.options.page });
  });
}

function pressTool(grid: Grid, button: Element, { detail }: JQuery.ClickEvent): void {
  const { onclick, grid: given } = guard('datagrid button', button, () => parseOptions(button), {});
  // A double click means one command: a second row that is added would have the first one checked and saved as it stands.
  if (Number(detail) > 1 && typeof onclick === 'string' && typeof methodsOf(grid)[onclick] === 'function') return;
  const places = {
    operation: () => typeof onclick === 'string' && runNamed(grid, onclick, given),
    page: () => {
      if (typeof onclick === 'function') onclick.call($(grid.element));
      else if (onclick) $.callFunction(`${onclick}`, null, $(grid.element));
      return true;
    },
  };
  grid.profile.onclick.some((place) => places[place]());
}

/** Binds anew what this grid has bound before; what page scripts have bound stays. */
function on(element: JQuery, selector: string, work: (target: HTMLElement, event: JQuery.ClickEvent) => void): void {
  element.off(`click.datagrid`, selector).on(`click.datagrid`, selector, function (this: HTMLElement, event: JQuery.ClickEvent) {
    work(this, event);
  });
}

function bindKeys(grid: Grid): void {
  const body = $(grid.element.tBodies[0] ?? []);
  const steps: Record<string, (index: number, count: number) => number> = {
    ArrowDown: (index) => index + 1,
    ArrowUp: (index) => index - 1,
    Home: () => 0,
    End: (_index, count) => count - 1,
  };
  body.off('keydown.datagrid').on('keydown.datagrid', (event) => {
    const row = event.target as unknown as HTMLTableRowElement;
    if (row.parentElement !== grid.element.tBodies[0]) {
      for (const act of grid.profile.keys) act(grid, event);
      return;
    }
    const { rows } = grid.element.tBodies[0];
    const step = steps[event.key];
    if (step) focusRow(grid, Math.max(0, Math.min(step(row.sectionRowIndex, rows.length), rows.length - 1)));
    else if (event.key === 'Enter' || event.key === ' ') row.click();
    else return;
    event.preventDefault();
  });
}

export function bindEvent(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const { element } = grid;
    const { toolbar, tool, pager, page: entry } = family().skin.grid;
    const body = $(element.tBodies[0] ?? element.createTBody());
    on(body, 'tr', (row, event) => {
      if (row.parentElement === element.tBodies[0]) clickRow(grid, event, row as HTMLTableRowElement);
    });
    const head = $(element.tHead ?? []);
    on(head, '.sort-btn', (button) => sort(grid, button));
    on(head, '.rowcheck input', (box) => call(grid, (box as HTMLInputElement).checked ? 'checkAll' : 'uncheckAll'));
    on(head, '.autoquery-btn', (button) => runNamed(grid, button.getAttribute('command') ?? ''));
    on(toolbar(element), tool, (button, event) => pressTool(grid, button, event));
    on(pager(element), entry, (sign, event) => {
      event.preventDefault();
      const page = pageOf(grid, $(sign));
      if (page === undefined) return;
      const go = (): void => call(grid, 'load', { page });
      // Whoever wants the rows as they are stored may give up what waits.
      if (sign.getAttribute('value') !== 'reload') leaveRows(grid, go);
      else if (holdsUnsaved(grid)) mayDrop('readAnew', go);
      else go();
    });
    bindKeys(grid);
  }
}
