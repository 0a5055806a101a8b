// A grid of three products in a page of a browser test, and what a user does with it.
import $ from 'jquery';
import { expect, vi } from 'vitest';
import '../../src/core/model';
import '../../src/core/dialogs';
import '../../src/core/files';
import '../../src/core/formats';
import '../../src/core/rules';
import '../../src/core/form';
import '../../src/core/datagrid';
import '../../src/core/datagrid/clientmove';
import '../../src/core/adapter/handlers';
import '../../src/core/adapter/errors';
import { startControls } from '../../src/core/startup';
import type { Row } from '../../src/data/records';
import { tell } from './tell';

export const COLUMNS = [
  "field:'ProductID'",
  "field:'ProductName',title:'Name',required:true,sortable:true",
  "field:'UnitsInStock',title:'Stock',total:'sum',editor:{type:'numberbox',options:{}}",
  "field:'Unit'",
];

/** The products as they are at the start of each test. */
export const START = '1:p1:10 2:p2:20 3:p3:30';

export async function reset(): Promise<void> {
  $('.modal').modal('hide');
  $('.modal, .modal-backdrop').remove();
  await tell('reset', { user: 'demo' });
  await query('delete from Products where ProductID > 3');
  await query("update Products set ProductName = 'p' || ProductID, UnitsInStock = 10 * ProductID");
}

/** Puts the grid into the page, with `more` after it, and waits for its rows. */
export async function show(options: string, more = '', columns = COLUMNS): Promise<void> {
  const button = (caption: string, action: string): string =>
    `<button class="btn" data-options="onclick:'${action}'"><span class="btn-text">${caption}</span></button>`;
  document.body.innerHTML = `<div class="table-responsive"><div class="datagrid-toolitem">
    ${button('Add', 'insert_row')}${button('Save', 'submit')}${button('Copy', 'copy_row')}${button('Move', 'openMove')}</div>
    <table id="dg" class="bootstrap-datagrid" data-options="remoteName:'sBasic.Products',totalMode:'page',${options}"><thead><tr>
    ${columns.map((column) => `<th data-options="${column}"></th>`).join('')}</tr></thead><tbody></tbody></table></div>
    <div><ul class="pagination"></ul></div>${more}`;
  startControls(['form', 'datagrid', 'clientmove']);
  await idle();
}

export const grid = (): JQuery => $('#dg');
export const until = (check: () => unknown): Promise<void> => vi.waitFor(async () => expect(await check()).toBeTruthy());
export const idle = (): Promise<void> => until(() => !$('.datagrid-mask').length);

// What is there

export const query = (sql: string): Promise<Row[]> => tell('query', { sql });

/** Number, name and stock of every product on the server. */
export const stored = async (): Promise<string> =>
  (await query('select * from Products order by ProductID'))
    .map(({ ProductID, ProductName, UnitsInStock }) => `${ProductID}:${ProductName}:${UnitsInStock ?? ''}`)
    .join(' ');

/** The same of every row on screen, without the columns' titles. */
export const onScreen = (): string =>
  $('#dg > tbody > tr')
    .get()
    .map((row) => [...row.querySelectorAll('[data-field]')].slice(0, 3).map((cell) => $(cell).clone().children('b').remove().end().text()))
    .map((texts) => texts.join(':'))
    .join(' ');

interface Sent {
  fields: [string, string][];
}
export const requests = async (field: string, value?: string): Promise<number> =>
  (await tell<Sent[]>('log')).filter(({ fields }) => fields.some((one) => one[0] === field && (value ?? one[1]) === one[1])).length;
export const saves = (): Promise<number> => requests('mode', 'update');
export const reads = (): Promise<number> => requests('queryWord');

export const alerts = (): string[] =>
  $('.modal.in [id=modal-title]')
    .get()
    .map(({ textContent }) => `${textContent}`);

// What the user does

export const press = (caption: string): void => $(`.btn:contains(${caption})`).get(0)?.click();
export const type = (field: string, value: string | number): void =>
  void $('#dg .in-edit').find(`[data-field=${field}] .form-control`).val(value).trigger('change');

/** Opens a row for editing and types a name. */
export function edit(index: number, name?: string): void {
  grid().datagrid('edit_row', index);
  if (name !== undefined) type('ProductName', name);
}

export function add(name: string): void {
  press('Add');
  type('ProductName', name);
}

export const end = (): boolean => grid().datagrid('endEdit');

async function answer(): Promise<void> {
  for (const button of $('.modal.in .btn-ok').get()) button.click();
  await until(() => !$('.modal.in').length);
}

export async function remove(index: number): Promise<void> {
  grid().datagrid('delete_row', index);
  await until(() => $('.modal.in').length);
  await answer();
}

/** Waits for a message and closes it. */
export async function told(message: string): Promise<void> {
  await until(() => alerts().includes(message));
  await answer();
}

/** What happens to the next save. */
export const next = (order: object): Promise<unknown> => tell('next', { match: 'mode=update', ...order });
