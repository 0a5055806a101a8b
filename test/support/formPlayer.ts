// A user of the app's own pages who works at random: on records in forms, on their lines, and on lists that are edited in place.
import type { Locator, Page } from 'playwright';
import type { chance } from '../../server/chance.ts';
import { type Line, startHand, until } from './player.ts';

interface Rows {
  id: string;
  /** What he enters into each field, with what the page fills besides. */
  fields: Record<string, (draw: ReturnType<typeof chance>, line: Line) => Line>;
  /** What a new row begins with, and the fields that it can't do without. */
  fresh: Line;
  needed: string[];
}

/** Rows that are edited in place: the lines of a record, or a list of their own, where rows can be copied. */
export interface Table extends Rows {
  lines: Line[];
  isList?: boolean;
  /** The line that he is in, and what Escape makes of it: a new one goes. */
  edit?: { line: Line; before?: Line };
  /** Stored lines that he has deleted, and where they stood: they come back when the server refuses the save. */
  deleted?: { line: Line; at: number }[];
}

/** Records that are edited in a form, by the key that the server gives them. */
export interface Records extends Rows {
  form: string;
  key: string;
  records: { values: Line; lines: Line[] }[];
  details?: Rows;
}

/** `texts`: what stands for codes in the dialogs of lookups. */
export function startFormPlayer(page: Page, seed: number, texts: Record<string, string> = {}) {
  const hand = startHand(page, seed);
  const { draw, story, lost, note, rest } = hand;
  /** A save that got no answer may have been done: then he knows his record again. */
  const message = page.locator('#alertModal.in .btn-ok, #sameRecord.in .btn-primary').last();
  const question = page.locator('#alertModal.in:has([data-dismiss]) .btn-ok');
  const rowsOf = ({ id }: Rows): Locator => page.locator(`#${id} > tbody > tr, #${id} > .list-item`);
  const press = (button: Locator): Promise<void> => (draw(3) ? button.click() : button.dblclick());

  /** Nobody works on what is covered, nor without rows that could not be read: there he presses the button that reads them again. */
  const free = (): Promise<boolean> =>
    until(async () => {
      if (await page.locator('.datagrid-mask:visible').count()) return false;
      const again = page.getByRole('button', { name: 'Try again' });
      if (!(await again.count())) return true;
      await hear();
      note('Try again');
      await again.click({ timeout: 2000 }).catch(() => undefined); // its message may only come now
      return false;
    });

  /** What he is working in. */
  let current: Table | undefined;
  const added = new Set<Line>();

  /** He leaves them there. */
  function takeBack({ lines, deleted = [] }: Table): void {
    for (const { line, at } of deleted.splice(0).reverse()) lines.splice(at, 0, line);
  }

  async function hear(): Promise<boolean> {
    if (!(await message.isVisible())) return false;
    const words = await page.locator('#alertModal.in h4, #sameRecord.in p').last().innerText();
    note(`reads: ${words}`);
    if (current && words.includes('is back in the list')) takeBack(current);
    await message.click();
    await page.locator('#alertModal, #sameRecord').first().waitFor({ state: 'detached' });
    return true;
  }

  /** A message may come in the middle of what he does; he reads it, and sees whether there is still something to do. */
  function insist(what: string, act: () => Promise<unknown>, isDone: () => Promise<boolean>, table?: Table): Promise<void> {
    let hasTried = false;
    const tryIt = async (): Promise<void> => {
      await hear();
      if (hasTried && (await isDone())) return;
      hasTried = true;
      note(what);
      await act().catch((error) => note(`${error}`.split('\n')[0]));
    };
    const answer = async (): Promise<boolean> => {
      const isTold = await hear();
      if (table) await mend(table);
      return isTold;
    };
    return hand.insist(what, tryIt, isDone, { areRaised: () => message.isVisible(), answer }, 8000);
  }

  /** A row's command; on a phone it stands in the row's menu. */
  async function command(row: Locator, name: 'edit' | 'delete'): Promise<void> {
    await row.waitFor();
    const button = row.locator(`[command=${name}_row]`);
    if (await button.isVisible()) return button.click();
    await row.locator('[command=showCommand]').click();
    await page.locator('.command-menu').getByText(name).click();
  }

  async function lookUp(control: Locator, text: string): Promise<void> {
    const list = page.locator('.lookup-dialog');
    const isGone = async (): Promise<boolean> => !(await list.count());
    const choose = async (): Promise<void> => {
      if (await isGone()) await control.locator('xpath=..').getByRole('button').click();
      await list.getByRole('searchbox').fill(text);
      await list.getByRole('searchbox').press('Enter');
      const found = list.getByRole('cell', { name: text, exact: true });
      await until(async () => (await found.isVisible()) || (await message.isVisible()));
      await found.click({ timeout: 4000 });
    };
    await insist(`looks up ${text}`, choose, isGone);
  }

  /** Gives what the row then holds. */
  async function enter(control: Locator, name: string, { fields }: Rows, line: Line): Promise<void> {
    const given = fields[name](draw, line);
    const value = `${given[name]}`;
    await rest();
    note(`${name} ${value}`);
    const kind = await control.evaluate((one) => ['select', '.bootstrap-selectoptions', '.refval input'].find((type) => one.matches(type)));
    if (kind === 'select') {
      await control.focus();
      await control.selectOption(value);
    } else if (kind === '.bootstrap-selectoptions')
      await control.locator('xpath=ancestor::*[contains(@class, "form-editor")]').getByText(value).click();
    else if (kind && !draw(4)) await lookUp(control, texts[value]);
    else {
      const type = async (): Promise<void> => {
        await control.click({ clickCount: 1 + draw(2), timeout: 4000 });
        await page.keyboard.press('Control+a');
        await page.keyboard.type(value, { delay: draw(60) });
      };
      // A message that comes while he types takes the keyboard: he reads it and types again.
      await insist(`types ${value}`, type, async () => !(await message.isVisible()) && (await control.inputValue()) === value);
      if (!draw(3)) await page.keyboard.press('Tab');
    }
    Object.assign(line, given);
  }

  const isOpen = (row: Locator): Promise<boolean> => row.evaluate((one) => one.matches('.in-edit'));

  async function fillLine(table: Table, index: number, names: string[]): Promise<void> {
    const line = table.lines[index];
    const row = rowsOf(table).nth(index);
    await free();
    if (!(await isOpen(row))) {
      table.edit = { line, before: { ...line } };
      const open = (): Promise<void> =>
        table.isList || !draw(3) ? command(row, 'edit') : row.locator('td[data-field]').nth(draw(3)).click();
      await insist(`opens line ${index + 1}`, open, () => isOpen(row), table);
    }
    for (const name of names) await enter(row.locator(`[data-field=${name}] .form-control`).first(), name, table, line);
  }

  /** What is wrong with the line in edit he puts right by entering all of it anew. */
  async function mend(table: Table): Promise<void> {
    const index = await rowsOf(table).evaluateAll((all) => all.findIndex((one) => one.matches('.in-edit')));
    if (index >= 0) await fillLine(table, index, Object.keys(table.fields));
  }

  async function addLine(table: Table, source: number): Promise<number> {
    const { id, lines, fresh, isList } = table;
    const copied = isList && draw(2) ? lines[source] : undefined;
    const tool = page.locator(`div.datagrid-toolitem:has(+ #${id})`).getByRole('button', { name: copied ? 'Copy' : 'Add' });
    const add = async (): Promise<void> => {
      if (copied) await rowsOf(table).nth(source).locator('td[data-field]').nth(2).click();
      await press(tool);
    };
    await insist(copied ? `copies line ${source + 1}` : 'adds a line', add, hasCount(table, lines.length + 1), table);
    // Where a new row begins with something, a copy does, too.
    const own = Object.entries(fresh).filter(([, value]) => value !== null);
    const line: Line = { ...fresh, ...copied, ...Object.fromEntries(own) };
    table.edit = { line };
    added.add(line);
    return lines.push(line) - 1;
  }

  /** A row whose deletion is refused comes back. */
  const hasCount = (table: Table, count: number) => async (): Promise<boolean> => (await free()) && (await rowsOf(table).count()) === count;

  async function removeLine(table: Table, index: number): Promise<void> {
    const before = (await isOpen(rowsOf(table).nth(index))) && table.edit?.before;
    const remove = async (): Promise<void> => {
      await command(rowsOf(table).nth(index), 'delete');
      await message.waitFor();
      // The line in edit is saved before, and that may have failed.
      if (await question.isVisible()) await question.click();
    };
    await insist(`deletes line ${index + 1}`, remove, hasCount(table, table.lines.length - 1), table);
    const [line] = table.lines.splice(index, 1);
    if (before) Object.assign(line, before); // what stood in its fields doesn't come back with it
    table.deleted ??= [];
    if (!added.has(line)) table.deleted.push({ line, at: index });
  }

  const chosen = ({ fields, needed }: Rows, isNew: boolean): string[] => {
    const names = Object.keys(fields).filter((name) => !draw(2) || (isNew && needed.includes(name)));
    return draw(3) ? names : names.reverse();
  };

  /** A line is corrected, added, copied or deleted; now and then he gives that up. */
  async function changeLine(table: Table): Promise<void> {
    const { lines } = table;
    current = table;
    await free();
    let index = draw(lines.length || 1);
    if (lines.length > 2 && !draw(6)) return removeLine(table, index);
    const isNew = !lines.length || (lines.length < 9 && !draw(3));
    if (isNew) index = await addLine(table, index);
    await fillLine(table, index, chosen(table, isNew));
    const key = ['Escape', 'Enter', 'Enter'][draw(8)];
    // On the button of a lookup the keys mean something else, and outside the line nothing.
    if (!key || !table.edit || !(await page.locator('.in-edit input:focus').count())) return;
    note(key);
    await page.keyboard.press(key);
    if (key === 'Enter') return;
    const { line, before } = table.edit;
    if (before) Object.assign(line, before);
    else lines.splice(lines.indexOf(line), 1);
  }

  async function find(list: Records, at: number): Promise<Locator> {
    const { key, records } = list;
    let place = -1;
    await until(async () => {
      await free();
      place = (await keysOf(list)).indexOf(records[at].values[key]);
      return place >= 0;
    });
    return rowsOf(list).nth(place);
  }

  async function removeRecord(list: Records, at: number): Promise<void> {
    const { key, records } = list;
    const remove = async (): Promise<void> => {
      await command(await find(list, at), 'delete');
      await question.click();
    };
    const isGone = async (): Promise<boolean> => (await free()) && !(await keysOf(list)).includes(records[at].values[key]);
    await insist(`deletes record ${at + 1}`, remove, isGone);
    records.splice(at, 1);
  }

  const keysOf = ({ id, key }: Records): Promise<unknown[]> =>
    page.evaluate(`(($list) => $list[$list.is('table') ? 'datagrid' : 'datalist']('getRows').map((row) => row.${key}))($('#${id}'))`);

  return {
    story,
    lost,
    changeLine,
    /** A record is opened or added, changed with its lines, and stored or given up. */
    async changeRecord(list: Records): Promise<void> {
      const { key, records, fresh, details } = list;
      if (records.length > 3 && !draw(6)) return removeRecord(list, draw(records.length));
      const form = page.locator(`#${list.form}`);
      const isShown = (): Promise<boolean> => form.isVisible();
      const isHidden = async (): Promise<boolean> => !(await isShown());
      const at = records.length < 8 && !draw(4) ? records.length : draw(records.length);
      const isNew = at === records.length;
      const { values, lines } = structuredClone(records[at] ?? { values: fresh, lines: [] });
      if (isNew) await insist('a new record', () => press(page.getByRole('button', { name: 'Add' }).first()), isShown);
      else await insist(`opens record ${at + 1}`, async () => command(await find(list, at), 'edit'), isShown);
      const table = details && { ...details, lines };
      current = table;
      for (const name of chosen(list, isNew)) {
        await enter(form.locator(`[name=${name}]`), name, list, values);
        if (table && !draw(3)) await changeLine(table);
      }
      if (table) for (let more = draw(4); more > 0; more -= 1) await changeLine(table);
      if (!draw(4)) return insist('Cancel', () => press(form.locator(draw(2) ? '.form-close' : '.modal-header .close')), isHidden);
      await insist('OK', () => press(form.locator('.form-submit')), isHidden, table);
      const known = records.map((record) => record.values[key]);
      const isAdded = async (): Promise<boolean> => {
        await free(); // the list may not have been read
        values[key] = (await keysOf(list)).find((one) => !known.includes(one as string)) as string;
        return !!values[key];
      };
      if (isNew && !(await until(isAdded))) lost.push('the new record is not in its list');
      records[at] = { values, lines };
    },
    async save(table: Table): Promise<void> {
      const isSaved = (): Promise<boolean> =>
        page.evaluate(`!$('#${table.id}').datagrid('getChangedDatas').length && !$('.in-edit, .datagrid-mask').length`);
      await insist('Save', () => press(page.getByRole('button', { name: 'Save' })), isSaved, table);
    },
  };
}
