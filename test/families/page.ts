// A page with a grid of products and the form that edits them, in whichever family of controls, and what a user does there.
import $ from 'jquery';
import { expect, vi } from 'vitest';
import { startControls } from '../../src/core/startup';
import type { Row } from '../../src/data/records';
import { attempt, enter, press, reach } from '../support/hand';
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

/** Numbers new records by this field, as each family says it. */
export const numberedBy = (field: string): string => `numDig:1,defaultValue:'autoseq[\\'${field}\\',1,1,1]'`;
/** Why some families can't have cases with such numbers. */
export const countsNothing = { alternate: 'it leaves numbers to the server', phone: 'its own tests have them' };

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
    await press(() => (this.format.tool?.(caption) ?? $(`button:contains(${caption})`)).get(0));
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
      await press(() => (this.format.sorter?.() ?? $('#dg .sort-btn')).get(0));
      await this.waits();
    }
  }

  /** Presses a command of a row. */
  async command(index: number, command: Command, grid = 'dg'): Promise<void> {
    const row = (): JQuery => $(`#${grid} > tbody > tr`).eq(index);
    await press(() => (this.format.command?.(row(), command) ?? row().find(`[command=${command}]`)).get(0));
  }

  /** The same, and waits for what comes of it. */
  async row(index: number, command: Command, grid?: string): Promise<void> {
    await this.command(index, command, grid);
    await this.waits();
    if (command !== 'delete_row') await until(() => this.isEditing || this.format.messages().length);
  }

  private sign(sign: string | number): HTMLElement | undefined {
    return (this.format.page?.(sign) ?? $(`[value="${sign}"]`).children('a').addBack('button')).get(0);
  }

  /** Goes to a page by its sign, or by its number, which some families have entered. */
  async page(sign: string | number): Promise<void> {
    if (this.sign(sign)?.matches('input')) await enter(() => this.sign(sign), `${sign}`);
    else await press(() => this.sign(sign));
    await this.waits();
  }

  /** Presses a sign that leads nowhere, when that takes a press at all. */
  tries(sign: string): void {
    attempt(this.sign(sign));
  }

  protected field(form: string, name: string): JQuery {
    return this.format.field?.(form, name) ?? $(`#${form} [name=${name}]`);
  }

  async fills(values: Row, form = 'df'): Promise<void> {
    for (const [name, value] of Object.entries(values)) await enter(() => this.field(form, name).get(0), `${value}`);
  }

  async pressesEnter(name: string, form: string): Promise<void> {
    const key = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
    await reach(
      () => this.field(form, name).get(0),
      (field) => field.dispatchEvent(key),
    );
  }

  private button(name: string, form: string): HTMLElement | undefined {
    return (this.format.button?.(form, name) ?? $(`#${form} .form-${name}`)).get(0);
  }

  async presses(name: 'submit' | 'close' | 'query', form = 'df'): Promise<void> {
    await press(() => this.button(name, form));
    await this.waits();
  }

  async answers(button: 'ok' | 'cancel' = 'ok'): Promise<void> {
    await press(() => this.format.answer(button));
    await until(() => !this.format.answer(button));
    await this.waits();
  }

  /** Presses twice before anything can have come of the first time. */
  async pressesTwice(name: 'submit', form = 'df'): Promise<void> {
    await press(() => this.button(name, form), 2);
  }

  async selects(index: number): Promise<void> {
    await press(() => this.cell(index));
  }

  private cell(index: number): HTMLElement | undefined {
    return $('#dg > tbody > tr').eq(index).find('td').get(-1);
  }

  /** The same by a page script, which reaches the table under a dialog, too. */
  marks(index: number): void {
    this.cell(index)?.click();
  }

  /** What a page script may call. */
  runs(...operations: ('insert_row' | 'edit_row' | 'delete_row')[]): void {
    this.marks(0);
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
    await this.fills(values);
    await this.presses('submit');
  }

  async adds(values: Row): Promise<void> {
    await this.tool('Add');
    await until(() => this.isEditing);
    await this.fills(values);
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
