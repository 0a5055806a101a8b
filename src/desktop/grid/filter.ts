// A row of fields under the titles: what is typed there narrows the rows.
import $ from 'jquery';
import type { WhereItem } from '../../data/records';
import { call, start } from '../../kit/desktop/control';
import { hasData } from '../../kit/desktop/grid/columns';
import { type Grid, gridsOf } from './grid';

/** What a press on the button before a field leads through. */
const OPERATORS = ['%', '%%', '=', '>', '<'];

const fieldsIn = ({ box }: Grid): JQuery<HTMLInputElement> => $(box).find<HTMLInputElement>('.datagrid-filter input');

const itemsOf = (grid: Grid): WhereItem[] =>
  fieldsIn(grid)
    .get()
    .filter(({ value }) => value !== '')
    .map(({ name: field, title, value, previousElementSibling }) => ({
      title,
      field,
      operator: previousElementSibling?.textContent ?? '',
      value,
    }));

/** The conditions that each grid was last asked for. */
const asked = new WeakMap<Grid, string>();

function addField(grid: Grid, cell: HTMLElement, field: string, title: string): void {
  const button = $('<button type="button"></button>');
  const input = $('<input>').attr({ name: field, title, 'aria-label': title, autocomplete: 'off' });
  $(cell).addClass('datagrid-filter').append(button, input);
  start('linkbutton', button, { text: OPERATORS[0], plain: true });
  button.on('click', () => {
    const next = OPERATORS[(OPERATORS.indexOf(button.text()) + 1) % OPERATORS.length];
    call('linkbutton', button, 'setText', next);
  });
  const query = (): void => call('datagrid', grid.element, 'queryFilter');
  input.on('keydown', (event) => {
    if (event.key !== 'Enter' || event.originalEvent?.isComposing) return;
    event.preventDefault();
    query();
  });
  // Who only passes by changes nothing.
  input.add(button).on('blur', () => void (JSON.stringify(itemsOf(grid)) !== (asked.get(grid) ?? '[]') && query()));
}

export function enableFilter(set: JQuery, frozen = false): void {
  for (const grid of gridsOf(set)) {
    for (const { cell, column } of call('datagrid', grid.element, 'headerRow', 'filter')) {
      const isMeant = hasData(column) && !!column.frozen === frozen && !cell.childElementCount;
      if (isMeant) addField(grid, cell, column.field, (column.title || column.field).trim());
    }
  }
}

export function queryFilter(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const items = itemsOf(grid);
    asked.set(grid, JSON.stringify(items));
    call('datagrid', grid.element, 'setWhere', items);
  }
}

/** The fields are as wide as their columns; a page may give them another width. */
export function resizeFilter(set: JQuery, { field, width }: { field?: string; width?: number } = {}): void {
  for (const grid of gridsOf(set)) {
    const fields = fieldsIn(grid).filter((_, { name }) => field === undefined || name === field);
    fields.css({ width: width ?? '', flex: width === undefined ? '' : 'none' });
  }
}
