// Desktop pages in browser tests, and what a user does on them.
import $ from 'jquery';
import { expect, vi } from 'vitest';
import '../../src/bundles/desktopkit';
import '../../src/bundles/desktop';
import '../../app/styles/desktop.css';
import type { Row } from '../../src/data/records';
import { startPage } from '../../src/desktop/startup';
import { call } from '../../src/kit/desktop/control';
import { parse } from '../../src/kit/desktop/parser';
import { storePageParameters } from '../../src/platform/address';
import { tell } from './tell';

export const until = (check: () => unknown): Promise<void> => vi.waitFor(async () => expect(await check()).toBeTruthy());
export const isBusy = (): boolean => !!$('.datagrid-mask, dialog.progress, .datagrid[aria-busy], .is-closing').length;
export const idle = (): Promise<void> => until(() => !isBusy());

// Markup

const toolbar = (id: string, actions: readonly string[]): string =>
  `<div id="${id}Tools">${actions.map((action) => `<button class="desktop-linkbutton" data-options="onclick:'${action}'">${action}</button>`).join('')}</div>`;

const ACTIONS = ['insert_row', 'edit_row', 'delete_row', 'submit', 'close', 'apply'];

export const gridMarkup = (id: string, options: string, columns: readonly string[]): string =>
  `${toolbar(id, ACTIONS.slice(0, 4))}<table id="${id}" class="desktop-datagrid" data-options="toolbar:'#${id}Tools',${options}"><thead><tr>${columns
    .map((column) => `<th data-options="field:${column}"></th>`)
    .join('')}</tr></thead></table>`;

/** Each field as its name, its control and the control's options. `kind` is "dialog" or "panel". */
export const formMarkup = (
  id: string,
  kind: string,
  options: string,
  fields: readonly (readonly [name: string, control?: string, options?: string, label?: string])[],
  more = '',
): string =>
  `${toolbar(id, ACTIONS)}<div id="${id}" class="desktop-form desktop-${kind}" data-options="toolbar:'#${id}Tools',${kind === 'dialog' ? `buttons:'#${id}Buttons',` : ''}${options}"><table>${fields
    .map(
      ([name, control = 'textbox', own = '', label = '']) =>
        `<tr><td><span class="form-field" data-options="field:'${name}',title:'${name}',operator:'='${label && `,${label}`}">${name}</span></td>
        <td><input class="desktop-${control}" name="${name}" data-options="${own}"></td></tr>`,
    )
    .join('')}</table>${more}<div class="form-buttons" id="${id}Buttons">${['submit', 'close', 'query', 'clear']
    .map((name) => `<button type="button" class="form-${name}"></button>`)
    .join('')}</div></div>`;

/** Starts a page with fresh data, opened with these parameters. */
export async function show(markup: string, parameters?: Row): Promise<void> {
  $('dialog').remove();
  history.replaceState(null, '', parameters ? `?p=${storePageParameters(parameters)}` : location.pathname);
  document.body.innerHTML = markup;
  parse();
  startPage();
  await idle();
}

export const reset = (): Promise<unknown> => tell('reset', { user: 'demo' });

// What is there

export const query = (sql: string): Promise<Row[]> => tell('query', { sql });

export const cells = (id: string): string =>
  $(`#${id} > tbody > tr`)
    .get()
    .map((row) => [...row.querySelectorAll('td')].map((cell) => cell.textContent).join(':'))
    .join(' ');

export const textOf = (form: string, name: string): string => `${$(`#${form} [textboxname=${name}]`).next().find('.field-text').val()}`;

export const messages = (): string[] =>
  $('dialog[open] .message-text')
    .get()
    .map((message) => `${message.textContent}`);

interface Sent {
  fields: [string, string][];
}
/** The requests of a kind, each as the record of its fields. */
export const sent = async (mode: string): Promise<Record<string, string>[]> =>
  (await tell<Sent[]>('log')).map(({ fields }) => Object.fromEntries(fields)).filter((fields) => fields.mode === mode);
export const saves = async (): Promise<number> => (await sent('updateDataset')).length;

// What the user does

export const status = (form: string): unknown => call('form', $(`#${form}`), 'status');

/** Types into a field, and stays there. */
export function type(form: string, name: string, value: string | number): void {
  const [field] = $(`#${form} [textboxname=${name}]`).next().find<HTMLInputElement>('.field-text');
  field.focus();
  field.value = `${value}`;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

export function choose(grid: string, index: number): void {
  $(`#${grid} > tbody > tr`).get(index)?.querySelector('td')?.click();
}

/** Presses a button of a bar. */
export const press = (bar: string, action: string): void => $(`#${bar}Tools [data-options*="'${action}'"]`).get(0)?.click();

/** Puts a page with unsaved work into the frame: what the server has at its address is no page in every engine. */
export async function holdUnsaved(frame: HTMLIFrameElement): Promise<void> {
  frame.srcdoc = '<script>hasUnsaved = () => true</script>';
  await until(() => (frame.contentWindow as Partial<Window & { hasUnsaved(): boolean }>).hasUnsaved?.());
}

/** Waits for a message and closes it: a question by its first answer, which agrees, or by its last one. */
export async function told(message: string, answer: 'first' | 'last' = 'first'): Promise<void> {
  await until(() => messages().some((shown) => shown.includes(message)));
  $('dialog[open][role=alertdialog] .panel-buttons button')[answer]().trigger('click');
  await until(() => !messages().length);
}

/** What happens to the next save. */
export const next = (order: object): Promise<unknown> => tell('next', { match: 'mode=update', ...order });
