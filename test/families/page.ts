// A page with a grid of products and the form that edits them, in whichever family of controls, and what a user does there.
import $ from 'jquery';
import { expect, vi } from 'vitest';
import { startControls } from '../../src/core/startup';
import type { Row } from '../../src/data/records';
import { tell } from '../support/tell';

/** A control by its name in the family, its own options, the element that carries it where that is no text input, and what stands in that. */
export type Control = readonly [type: string, options?: string, tag?: string, inside?: string];
export type FormField = readonly [name: string, options: string, control?: Control];

type Tools = readonly (readonly [caption: string, action: string])[];

/** What the page of a family looks like, and by which signs its user finds the way. */
export interface Format {
  name: string;
  /** A grid with its tool buttons before and its list of pages behind it. */
  grid(id: string, options: string, columns: readonly string[], tools: Tools): string;
  /** A dialog with fields, in which a detail may stand. A field is a text unless it says which control it has. */
  form(id: string, options: string, fields: readonly FormField[], detail?: string): string;
  /** A form that no list opens, with buttons of its own. */
  alone?(id: string, options: string, fields: readonly FormField[], tools: Tools): string;
  /** The messages on screen: those in dialogs of their own, then those in the form. */
  messages(): string[];
  /** A button of the message or question on top. */
  answer(button: 'ok' | 'cancel'): HTMLElement | undefined;
  isOpen(form: HTMLElement): boolean;
  /** Whether a part of the page waits for the server. */
  isCovered(): boolean;
  /** Takes away what a former test has left open. */
  tidy(): void;
  /** What differs on pages of another kit than those that the responsive markup is written for. */
  starts?(controls: string[]): void;
  field?(form: string, name: string): JQuery;
  button?(form: string, name: string): JQuery;
  tool?(caption: string): JQuery;
  command?(row: JQuery, name: string): JQuery;
  page?(sign: string | number): JQuery;
  sorter?(): JQuery;
  notice?(): string;
}

export const until = (check: () => unknown): Promise<void> => vi.waitFor(async () => expect(await check()).toBeTruthy());

/** Why phone pages can't have a case. */
export const savesAtOnce = { phone: 'each change is saved by itself: none waits for another' };

interface Exceptional<Result> {
  /** Results of the families that differ; a text says why a family can't have the case. */
  except?: Record<string, Result | string>;
}
export type CaseOf<Result> = Result & Exceptional<Result>;

/** The cases that a family can have, with their results there. */
export const casesOf = <Result, Case extends CaseOf<Result>>(
  { name }: Format,
  cases: (Case & CaseOf<Result>)[],
): (Case & { result: Result })[] =>
  cases.flatMap((one) => {
    const result = one.except?.[name] ?? one;
    return typeof result === 'string' ? [] : [{ ...one, result }];
  });

type Command = 'viewRow' | 'edit_row' | 'delete_row';

interface Sent {
  fields: [string, string][];
}

/** What a user sees and does on the page. Whatever has to come is waited for. */
export class User {
  constructor(readonly format: Format) {}

  /** Fresh data, changed by these statements. */
  async begins(...statements: string[]): Promise<void> {
    this.format.tidy();
    await tell('reset', { user: 'demo' });
    for (const statement of statements) await this.asks(statement);
  }

  shows(markup: string, ...fields: string[]): void {
    document.body.innerHTML = markup;
    this.starts('form', 'datagrid', ...fields);
  }

  private starts(...controls: string[]): void {
    if (this.format.starts) this.format.starts(controls);
    else startControls(controls);
  }

  /** A request covers its part of the page from the press to its end. */
  async waits(): Promise<void> {
    await until(() => !this.format.isCovered());
  }

  async asks(sql: string): Promise<Row[]> {
    return tell('query', { sql });
  }

  /** How many requests of a kind have come, by their mode. */
  async asked(mode: RegExp): Promise<number> {
    const log = await tell<Sent[]>('log');
    return log.filter(({ fields }) => fields.some(([name, value]) => name === 'mode' && mode.test(value))).length;
  }

  /** The last cells of each row in the table, without the columns' titles. */
  shown(): string {
    const texts = (row: HTMLElement): string[] =>
      [...row.querySelectorAll('td')].slice(-3).map((cell) => $(cell).clone().children('b').remove().end().text());
    return $('#dg > tbody > tr')
      .get()
      .map((row) => texts(row).join(':'))
      .join(' ');
  }

  isOpen(form: string): boolean {
    return this.format.isOpen($(`#${form}`).get(0) as HTMLElement);
  }

  get isEditing(): boolean {
    return this.isOpen('df');
  }

  async tool(caption: string): Promise<void> {
    (this.format.tool?.(caption) ?? $(`button:contains(${caption})`)).first().trigger('click');
    await this.waits();
  }

  /** What stands in the place of rows. */
  notice(): string {
    return this.format.notice?.() ?? $('#dg').next('[role=status]').text();
  }

  /** The captions of the tool buttons that are on screen. */
  tools(): string {
    return $('#dg')
      .parent()
      .find('[data-options*=onclick]:visible')
      .get()
      .map(({ textContent }) => textContent)
      .join(' ');
  }

  /** Asks for the rising order of the first column that can be sorted, then for the falling one. */
  async sorts(): Promise<void> {
    for (let times = 0; times < 2; times++) {
      (this.format.sorter?.() ?? $('#dg .sort-btn')).first().trigger('click');
      await this.waits();
    }
  }

  /** Presses a command of a row. */
  command(index: number, command: Command, grid = 'dg'): void {
    const row = $(`#${grid} > tbody > tr`).eq(index);
    (this.format.command?.(row, command) ?? row.find(`[command=${command}]`)).first().trigger('click');
  }

  /** The same, and waits for what comes of it. */
  async row(index: number, command: Command, grid?: string): Promise<void> {
    this.command(index, command, grid);
    await this.waits();
    if (command !== 'delete_row') await until(() => this.isEditing || this.format.messages().length);
  }

  async page(sign: string | number): Promise<void> {
    (this.format.page?.(sign) ?? $(`[value="${sign}"]`).children('a').addBack('button')).first().trigger('click');
    await this.waits();
  }

  protected field(form: string, name: string): JQuery {
    return this.format.field?.(form, name) ?? $(`#${form} [name=${name}]`);
  }

  fills(values: Row, form = 'df'): void {
    for (const [name, value] of Object.entries(values)) {
      const field = this.field(form, name).val(`${value}`);
      for (const type of ['input', 'change']) field[0].dispatchEvent(new Event(type, { bubbles: true }));
    }
  }

  pressesEnter(name: string, form: string): void {
    const init = { key: 'Enter', bubbles: true, cancelable: true };
    this.field(form, name)[0].dispatchEvent(new KeyboardEvent('keydown', init));
  }

  private button(name: string, form: string): HTMLElement | undefined {
    return (this.format.button?.(form, name) ?? $(`#${form} .form-${name}`)).get(0);
  }

  async presses(name: 'submit' | 'close' | 'query', form = 'df'): Promise<void> {
    this.button(name, form)?.click();
    await this.waits();
  }

  async answers(button: 'ok' | 'cancel' = 'ok'): Promise<void> {
    await until(() => this.format.answer(button));
    this.format.answer(button)?.click();
    await until(() => !this.format.answer(button));
    await this.waits();
  }

  /** Presses twice before anything can have come of the first time. */
  pressesTwice(name: 'submit', form = 'df'): void {
    for (let i = 0; i < 2; i++) this.button(name, form)?.click();
  }

  selects(index: number): void {
    $('#dg > tbody > tr').eq(index).find('td').last().trigger('click');
  }

  /** What a page script may call. */
  runs(...operations: ('insert_row' | 'edit_row' | 'delete_row')[]): void {
    this.selects(0);
    for (const operation of operations) $('#dg').datagrid(operation);
  }

  /** Waits for messages with these parts, and no others. */
  async hears(...parts: string[]): Promise<void> {
    await vi.waitFor(() => expect(this.format.messages()).toEqual(parts.map((part) => expect.stringContaining(part))));
  }

  /** Waits for what the case leads to. */
  async sees(shown: string, editing: boolean, ...told: string[]): Promise<void> {
    await vi.waitFor(() => expect([this.shown(), this.isEditing]).toEqual([shown, editing]));
    await this.hears(...told);
    await this.waits();
  }

  /** Opens a row, changes it and confirms. */
  async changes(index: number, values: Row): Promise<void> {
    await this.row(index, 'edit_row');
    this.fills(values);
    await this.presses('submit');
  }

  async adds(values: Row): Promise<void> {
    await this.tool('Add');
    await until(() => this.isEditing);
    this.fills(values);
    await this.presses('submit');
  }

  async removes(index: number): Promise<void> {
    await this.row(index, 'delete_row');
    await this.answers();
  }

  /** Deletes the row that is selected by now. */
  async removesSelected(): Promise<void> {
    $('#dg').datagrid('delete_row');
    await this.answers();
  }

  /** Opens the grid anew, whose rows can't be read this time. */
  async misses(): Promise<void> {
    $('#dg > tbody').empty();
    await this.next({ match: 'Products', title: 'Busy' });
    this.starts('datagrid');
    await this.hears('Busy');
    await this.answers();
  }

  /** Has the open record locked, which the desk asks for beside its form. Phone pages lock nothing. */
  async locks(): Promise<void> {
    if (this.format.name !== 'phone') await until(() => this.asked(/lock$/i));
  }

  /** The same user leaves a record in another tab, which gives its lock back. */
  async frees(...keys: string[]): Promise<void> {
    const tab = new BroadcastChannel('freed');
    const told = new Promise((done) => new BroadcastChannel('freed').addEventListener('message', done, { once: true }));
    tab.postMessage([JSON.stringify(keys)]);
    await told;
  }

  /** What happens to the next save. */
  async next(order: object): Promise<void> {
    await tell('next', { match: 'mode=update', ...order });
  }
}
