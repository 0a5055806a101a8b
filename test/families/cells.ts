// The same promises of fields in the cells of a row that is edited in place. Two families have that, the app's and the desktop's.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { phone } from '../../src/platform/phone';
import { enter } from '../support/hand';
import { type } from '../support/keys';
import { tell } from '../support/tell';
import { ALL, AT, HALF, here } from './entries';
import { type Control, type Format, User, until } from './page';

/** By which names cells know what has no control of its own in a form. */
const PLAIN: Record<string, string> = { textarea: 'textarea', 'input type="number" step="any"': 'numberbox' };

/** What the app's cells can be edited with; at a desk any field can stand in one. */
const APP = ['a text', 'a text of several lines', 'a number', 'a switch', 'a date', 'a time', 'a code', 'a list'];
/**
 * The desktop tries each kind for which it has a control. The app tries just those in `APP`: it
 * has a slider for forms, for example, but none for cells.
 */
const kindsIn = (format: Format): ReturnType<typeof here<(typeof ALL)[0]>> =>
  here(format, ALL).filter(({ what }) => format.name === 'desktop' || APP.includes(what));

/** A product whose name and unit are edited in the table. */
class CellUser extends User {
  /**
   * Leaves one product and the regions 901 and 902, shows the product in a list and opens its row
   * for editing. A null unit stands for an empty cell.
   */
  async opens([name, options, tag = '']: Control, unit: string | null, isRequired = false): Promise<void> {
    await this.begins('delete from Products where ProductID > 1', "insert into Region values (901, 'r901'), (902, 'r902')");
    // The unit travels as a parameter, not as part of the statement, so odd spaces, quotes, line
    // breaks and null reach the table unchanged.
    await tell('query', { sql: "update Products set ProductName = 'p', Unit = ?", values: [unit] });
    const required = `required:${isRequired}`;
    // Drops options that are missing or empty, which would otherwise put a stray comma before
    // `required`.
    const own = [options, required].filter(Boolean).join();
    const columns = [
      "field:'ProductID'",
      "field:'ProductName',editor:{type:'textbox',options:{}}",
      `field:'Unit',${this.format.name === 'app' ? `${required},` : ''}editor:{type:'${name || PLAIN[tag] || 'textbox'}',options:{${own}}}`,
    ];
    this.shows(this.format.grid('dg', "remoteName:'sBasic.Products',autoApply:true", columns, []));
    await this.waits();
    $('#dg').datagrid('edit_row', 0);
    // Both the name's input and the marks on both cells must be there, since an editor may take
    // longer than the row to appear.
    await until(() => this.input(1).length && $('#dg .is-edited').length === 2);
  }

  private input(column: number): JQuery {
    // Counted from the end, because a row may begin with cells of its own: 0 is the key, 1 the
    // name, 2 the unit. An editor can keep hidden inputs too, so just the first visible one
    // counts.
    return $('#dg .in-edit > td').slice(-3).eq(column).find('input, textarea').filter(':visible').first();
  }

  async names(name: string): Promise<void> {
    await enter(() => this.input(1).get(0), name, type);
  }

  async types(unit: string): Promise<void> {
    await enter(() => this.input(2).get(0), unit, type);
  }

  /**
   * Returns at once and waits for nothing, which lets a test end the edit while an answer is still
   * on its way.
   */
  ends(): void {
    $('#dg').datagrid('endEdit');
  }

  async stored(): Promise<string> {
    const [{ Unit, ProductName }] = await this.asks('select * from Products');
    return `${Unit} ${ProductName}`;
  }

  /**
   * Zero shows that nothing was even sent, and one that nothing was sent twice; the contents of
   * the table could not tell either.
   */
  get saves(): Promise<number> {
    return this.asked(/^update/);
  }
}

export function runCells(format: Format): void {
  const user = new CellUser(format);

  describe('cells', () => {
    beforeEach(() => {
      // Nobody is there to close a real alert, so this one counts as answered at once.
      vi.spyOn(phone().dialogs, 'alert').mockResolvedValue();
    });
    afterEach(() => {
      vi.restoreAllMocks();
    });

    // Typing the name makes the row worth saving, and the unit goes along untouched. A number
    // stored as "1,250.555" must come back with its comma and all its digits.
    it.each(kindsIn(format))('$what that nobody touches is stored as it was', async ({ control, odd }) => {
      await user.opens(control, odd);
      await user.names('seen');
      user.ends();
      await until(async () => (await user.stored()) === `${odd} seen`);
    });

    // Kinds that show something from the start, such as a switch, are left out: they are never
    // empty in the sense of this rule.
    it.each(kindsIn(format).filter(({ shows }) => !shows))('$what that is required must be entered', async ({ control }) => {
      await user.opens(control, null, true);
      await user.names('seen');
      user.ends();
      await user.waits();
      // One of the three marks is enough, so the same test serves both families, however they
      // point at the cell.
      await until(() => $('#dg .has-error, #dg .is-wrong, #dg .is-unstored').length);
      expect([$('#dg .in-edit').length, await user.saves]).toEqual([1, 0]);
      if (format.name === 'app') await user.answers(); // it would take the keyboard from the next test
    });

    it.each(kindsIn(format).filter(({ typed }) => typed))(
      '$what that is typed straight before the end is stored',
      async ({ control, typed = [] }) => {
        await user.opens(control, 'old');
        await user.types(typed[0] ?? '');
        user.ends();
        // The second part of `typed` is a pattern, not a plain text, and it is tied to both ends;
        // the name must still be "p".
        await until(async () => new RegExp(`^${typed[1]} p$`).test(await user.stored()));
      },
    );

    it.each(here(format, HALF))('$what that is half entered is not stored, nor lost', async ({ control, half, whole, stored }) => {
      await user.opens(control, null);
      await user.types(half);
      user.ends();
      await user.waits();
      // The row stays in editing with nothing sent, so the half entry can still be completed
      // below.
      expect([$('#dg .in-edit').length, await user.saves]).toEqual([1, 0]);
      if (format.name === 'app') await user.answers();
      await user.types(whole);
      user.ends();
      await until(async () => (await user.stored()) === `${stored} p`);
    });

    // Both families have this kind, so there is always one to take.
    const [code] = kindsIn(format).filter(({ what }) => what === 'a code');

    it('what belongs to a typed code is stored, whoever ends the edit before it is there', async () => {
      await user.opens(code.control, 'old');
      // The server holds its answer about 902 until `release`. Both calls to end the edit fall
      // into that time, and still just one save may follow, with the code and the name r902
      // together.
      await tell('next', { match: `${AT.b}`, hold: true });
      await user.types(`${AT.b}`);
      user.ends();
      user.ends();
      await tell('release');
      await until(async () => (await user.stored()) === '902 r902');
      expect(await user.saves).toBe(1);
    });

    it('a typed code whose row cannot be read keeps the edit open, until it can be', async () => {
      await user.opens(code.control, 'old');
      // The row is refused twice, so that one quiet repeat by the page does not hide the failure.
      await tell('next', { match: `${AT.b}`, times: 2, title: 'Busy' });
      await user.types(`${AT.b}`);
      user.ends();
      await until(() => format.answer('ok') || $('#dg .is-unstored, #dg .is-wrong').length);
      expect([$('#dg .in-edit').length, await user.saves]).toEqual([1, 0]);
      // The refusals run out, so a later round succeeds. Messages are closed first each time, as
      // an open one would stand in the way of the next try. A page that had dropped the edit would
      // never leave this loop, and the test would run out of time.
      while ((await user.stored()) !== '902 r902') {
        while (format.answer('ok')) await user.answers();
        user.ends();
        await user.waits();
      }
    });
  });
}
