// A row of fields under the titles: what is typed there narrows the rows.
import $ from 'jquery';
import type { Row, WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { call, start } from '../../kit/desktop/control';
import type { GridColumn } from '../../kit/desktop/grid';
import { hasData } from '../../kit/desktop/grid/columns';
import { columnAt } from '../../kit/desktop/grid/grid';
import { page } from '../page';
import { formatDisplay, lookupOf } from './cells';
import { type Grid, gridsOf } from './grid';
import { within } from './opened';

/** What a press on the button before a field leads through, with the keys of their texts. */
const OPERATORS: Record<string, string> = { '%': 'beginWith', '%%': 'contain', '=': 'equal', '>': 'greater', '<': 'less' };

const fieldsIn = ({ box }: Grid): HTMLInputElement[] => $(box).find<HTMLInputElement>('.datagrid-filter input').get();
const buttonOf = (field: HTMLInputElement): JQuery => $(field).prev();

function showOperator(button: JQuery, operator: string): void {
  call('linkbutton', button, 'setText', operator);
  const meaning = text(OPERATORS[operator]).replace('{0}', '…').trim();
  button.attr(
    'title',
    text('pressToChange').replace('{0}', () => meaning),
  );
}

const itemOf = (field: HTMLInputElement): WhereItem | undefined =>
  field.value === '' ? undefined : { title: field.title, field: field.name, operator: buttonOf(field).text(), value: field.value };

/** Where a column shows texts for its values, people look for those. Each condition on the values that are called so, with what was typed. */
const typedFor = new WeakMap<WhereItem, WhereItem>();

/** How fixed choices are compared, as servers do with what they look up. */
const MEETS: Record<string, (text: string, typed: string) => boolean> = {
  '%': (text, typed) => text.startsWith(typed),
  '%%': (text, typed) => text.includes(typed),
  '=': (text, typed) => text === typed,
  '>': (text, typed) => text > typed,
  '<': (text, typed) => text < typed,
};

/** The condition on the rows; nothing is looked up where the column shows its values themselves, or no text is like that. */
function conditionFor(item: WhereItem, column: GridColumn | undefined): WhereItem | Promise<WhereItem> {
  const { remoteName, valueField, idField, textField, items } = (column?.formatter === formatDisplay && lookupOf(column)) || {};
  const among = (values: unknown[]): WhereItem => {
    const condition = { ...item, operator: 'in', value: values.join() };
    typedFor.set(condition, item);
    return values.length ? condition : item;
  };
  if (!remoteName && items) {
    const typed = `${item.value}`.toLowerCase();
    return among(items.filter(({ text }) => MEETS[item.operator](text.toLowerCase(), typed)).map(({ value }) => value));
  }
  const name = valueField ?? idField;
  if (!remoteName || !textField || !name) return item;
  return new Promise((end) => {
    const whereItems = JSON.stringify([{ ...item, field: textField }]);
    page.loadData(
      remoteName,
      { total: false, whereItems },
      (rows: Row[]) => end(among(rows.map((row) => row[name]))),
      () => end(item),
    );
  });
}

const isSame = (one?: WhereItem, other?: WhereItem): boolean =>
  one?.field === other?.field && one?.operator === other?.operator && one?.value === other?.value;

/** Of each field: what it was asked for last, what the rows on screen were read with, and what nobody has touched since. */
interface Said {
  asked?: WhereItem;
  inForce?: WhereItem;
  left?: WhereItem;
}
const said = new WeakMap<HTMLInputElement, Said>();

const isTouched = (field: HTMLInputElement): boolean => !isSame(itemOf(field), said.get(field)?.left);

/** After a refused read, or a search by other means, only what is in force stays to be read; what is being typed stays, too. */
export function showFilter(grid: Grid): void {
  const { whereItems } = grid.options;
  for (const field of fieldsIn(grid)) {
    const { asked, inForce: former } = said.get(field) ?? {};
    const inForce = [asked, former].find((item) => item && whereItems?.some((one) => isSame(typedFor.get(one) ?? one, item)));
    if (!isTouched(field)) {
      field.value = `${inForce?.value ?? ''}`;
      if (inForce) showOperator(buttonOf(field), inForce.operator);
    }
    said.set(field, { asked, inForce, left: inForce });
  }
}

const filtered = new Set<Grid>();
/** What each of them is being asked for, until it is known which values that means. */
const asking = new Map<Grid, readonly unknown[]>();

// Whoever wants other rows while changes wait is told to save first. These rows stay then, with what they were read with.
document.addEventListener('focusin', () => {
  for (const grid of filtered) if (!grid.set.reading && !asking.has(grid)) showFilter(grid);
});

function addField(grid: Grid, cell: HTMLElement, name: string, title: string): void {
  const button = $('<button type="button"></button>');
  const field = $<HTMLInputElement>('<input>').attr({ name, title, 'aria-label': title, autocomplete: 'off' });
  $(cell).addClass('datagrid-filter').append(button, field);
  start('linkbutton', button, { plain: true });
  const operators = Object.keys(OPERATORS);
  const turn = (): void => showOperator(button, operators[(operators.indexOf(button.text()) + 1) % operators.length]);
  turn();
  button.on('click', turn);
  const query = (): void => call('datagrid', grid.element, 'queryFilter');
  field.on('keydown', (event) => {
    if (event.key !== 'Enter' || event.originalEvent?.isComposing) return;
    event.preventDefault();
    query();
  });
  // Who only passes by changes nothing.
  field.add(button).on('blur', () => void (fieldsIn(grid).some(isTouched) && query()));
}

export function enableFilter(set: JQuery, frozen = false): void {
  for (const grid of gridsOf(set)) {
    filtered.add(grid);
    for (const { cell, column } of call('datagrid', grid.element, 'headerRow', 'filter')) {
      const isMeant = hasData(column) && !!column.frozen === frozen && !cell.childElementCount;
      if (isMeant) addField(grid, cell, column.field, (column.title || column.field).trim());
    }
  }
}

export function queryFilter(set: JQuery): void {
  for (const grid of gridsOf(set)) {
    const fields = fieldsIn(grid);
    const asked = fields.map((field) => {
      const item = itemOf(field);
      said.set(field, { ...said.get(field), asked: item, left: item });
      return item;
    });
    const conditions = fields.flatMap((field, i) => (asked[i] && conditionFor(asked[i], columnAt(grid, field))) || []);
    const go = (items: WhereItem[]): void => call('datagrid', grid.element, 'setWhere', within(grid, items));
    asking.delete(grid);
    if (!conditions.some((one) => one instanceof Promise)) {
      go(conditions as WhereItem[]);
      continue;
    }
    asking.set(grid, conditions);
    void Promise.all(conditions).then((items) => void (asking.get(grid) === conditions && asking.delete(grid) && go(items)));
  }
}

/** The fields are as wide as their columns; a page may give them another width. */
export function resizeFilter(set: JQuery, { field, width }: { field?: string; width?: number } = {}): void {
  for (const grid of gridsOf(set)) {
    const fields = fieldsIn(grid).filter(({ name }) => field === undefined || name === field);
    $(fields).css({ width: width ?? '', flex: width === undefined ? '' : 'none' });
  }
}
