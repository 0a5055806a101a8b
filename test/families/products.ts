// What grids and their forms do for users, the same in every family of controls. Where a family differs, the case names it and its result.
import { strFromU8, unzipSync } from 'fflate';
import $ from 'jquery';
import { expect, it, vi } from 'vitest';
import type { LoadParams, Row } from '../../src/data/records';
import { setViewer } from '../../src/platform/fileWindow';
import { enter, press } from '../support/hand';
import { type } from '../support/keys';
import { release } from '../support/tell';
import { type CaseOf, casesOf, countsNothing, type Format, numberedBy, savesAtOnce, User, until } from './page';

/**
 * Only the name can be sorted, so that is the column whose sign User.sorts finds first.
 */
const COLUMNS = ["field:'ProductID',title:'No.'", "field:'ProductName',title:'Name',sortable:true", "field:'UnitsInStock',title:'Stock'"];
/**
 * A new row that says nothing of its stock gets 5, which is why so many results below end in
 * "new:5".
 */
const FIELDS = [
  ['ProductID', ''],
  ['ProductName', 'required:true'],
  ['UnitsInStock', "validType:'greater[1]',defaultValue:'constant[\\'5\\']'"],
] as const;
const TOOLS = [
  ['Add', 'insert_row'],
  ['Copy', 'copy_row'],
  ['Save', 'submit'],
  ['Query', 'openQuery'],
  ['Second', 'showSecond'],
] as const;
/**
 * The options of a case are appended to these after a comma, so this text must not end in one.
 */
const OPTIONS =
  "remoteName:'sBasic.Products',editForm:'df',viewCommandVisible:true,editCommandVisible:true,deleteCommandVisible:true,queryObj:'dq',queryMode:'dialog'";

/** Whose page it is. */
let asked: ProductUser | undefined;

/** What a page's script has found in the form when its record was stored. */
const stored: unknown[] = [];

/** What the page's own script has. */
Object.assign(window, {
  // The grids know this function and the next by name, as formatters: for p2 they give p and 2, so
  // that a test can tell apart two columns of the same field.
  initial: (name: unknown) => `${name}`[0],
  number: (name: unknown) => `${name}`.slice(1),
  // Serves as the answer of several events, onApply, onBeforeLoad and onInsert, each of which a
  // case expects either to obey it or to pass it over.
  refuse: () => false,
  /** Phone pages have no parameters of a read, but a condition among the options. */
  letIn(this: HTMLElement, params?: LoadParams): void {
    // The same condition either way. It leaves products 1 and 2, whatever a search adds to it.
    if (params) params.whereStr = 'ProductID < 3';
    else Object.assign($(this).datagrid('options'), { whereString: 'ProductID < 3' });
  },
  // Takes the record from its argument where the family hands one over, and otherwise reads it
  // from the form.
  nameWithStock(row?: Row): boolean {
    const { ProductName, UnitsInStock } = row ?? $('#df').form('getRow') ?? {};
    const made = { ProductName: `${ProductName} of ${UnitsInStock}` };
    // Without a record to change, the new name has to be entered in the form, which only the user
    // of the current page can do; opens() keeps that user in asked.
    if (row) Object.assign(row, made);
    else asked?.fills(made);
    // Lets the save go on, as the false of refuse stops it.
    return true;
  },
  // Takes the number from the form at the moment of the event, so a case sees whether the form
  // already holds the one under which its record was stored.
  noteNumber: () => void stored.push($('#df').form('getRow').ProductID),
  // Here the grid comes as a jQuery object, while letIn gets the element and has to wrap it.
  showSecond(this: JQuery): void {
    this.datagrid('setWhere', 'ProductID=2');
  },
});

/** Three products with the form that edits them and the one that looks for them. */
class ProductUser extends User {
  /**
   * Brings the data to a known state, then builds the page from a grid, the form df that edits and
   * the form dq that searches. Changes come last among the statements, so that they win over the
   * usual values.
   */
  async opens(grid = '', form = '', fields: Record<string, string> = {}, ...changes: string[]): Promise<void> {
    asked = this;
    // Yields the rows of START: product 2, for example, becomes p2 with a stock of 20 and the unit
    // "box 2". The unit has neither column nor field, so cases can check that a save leaves it
    // alone.
    await this.begins(
      'delete from Products where ProductID > 3',
      "update Products set ProductName = 'p' || ProductID, UnitsInStock = 10 * ProductID, Unit = 'box ' || ProductID",
      ...changes,
    );
    const { format } = this;
    this.shows(
      format.grid('dg', `${OPTIONS}${grid && `,${grid}`}`, COLUMNS, TOOLS) +
        format.form(
          'df',
          `remoteName:'sBasic.Products'${form && `,${form}`}`,
          FIELDS.map(([name, options]) => [name, fields[name] ?? options]),
        ) +
        format.form('dq', '', [['ProductName', "operator:'%',title:'Name'"]]),
    );
    // The rows have to be there before a case acts on them by their index.
    await this.waits();
  }

  get number(): unknown {
    return this.field('df', 'ProductID').val();
  }

  /** Presses the sign in the head of the form. */
  async dismisses(): Promise<void> {
    // Families draw this sign differently and put it outside the form element, so the search goes
    // up to the dialog first and then down to the sign.
    await press(() => $('#df').closest('dialog, .modal').find('.close, .icon-close').get(0));
  }

  /** The names in the file that the server makes of the grid. */
  async exports(): Promise<string[]> {
    const opened: string[] = [];
    // Takes the place of the viewer that would open the file, and notes the address instead.
    setViewer({ file: (address) => opened.push(address), page: () => undefined });
    $('#dg').datagrid('export');
    await until(() => opened.length);
    // The viewer is shared by the whole module, so it must not stay behind for later tests.
    setViewer(undefined);
    // The file is a zip archive of parts, and the rows stand in the part of its first sheet.
    const parts = unzipSync(new Uint8Array(await (await fetch(opened[0])).arrayBuffer()));
    const texts = Object.entries(parts).map(([name, part]) => (/sheet1\.xml$/.test(name) ? strFromU8(part) : ''));
    // Finds each p with one digit that stands as a word. A name such as "p2 too" counts as p2 as
    // well, so a row too many shows as a second p2 in the list.
    return texts.join('').match(/\bp\d\b/g) ?? [];
  }

  /** Number, name and stock of every product on the server, as the table shows them. */
  async stored(): Promise<string> {
    // The order is fixed here, since the results are compared as one text.
    const rows = await this.asks('select * from Products order by ProductID');
    // An empty stock leaves its place empty, as in "1:p1:", and not the word null.
    return rows.map(({ ProductID, ProductName, UnitsInStock }) => `${ProductID}:${ProductName}:${UnitsInStock ?? ''}`).join(' ');
  }
}

/**
 * What a case leaves out is filled in by runProducts: stored is START, shown is the same as
 * stored, no messages, and a closed form. Saves, tools and unlocks are not checked at all unless
 * they are given.
 */
interface Result {
  /** What stands in the table; what is stored when that is not said. */
  shown?: string;
  /**
   * All products on the server in the order of their numbers, whatever page or search the table
   * shows.
   */
  stored?: string;
  /**
   * Counts requests whose mode begins with update, refused ones included. One request may carry
   * several changed rows.
   */
  saves?: number;
  /** A part of each message that the user is left with. */
  told?: string[];
  /** Whether the form is still open. */
  editing?: boolean;
  /** The tool buttons that can be pressed. */
  tools?: string;
  /** How often a lock was given back. */
  unlocks?: number;
}

/**
 * A result under except takes the place of the whole usual result and is not merged with it. An
 * exception therefore has to repeat what still holds, and an empty one stands for the defaults
 * alone.
 */
interface Case extends CaseOf<Result> {
  /**
   * Completes the title "shows or stores ...", so it is worded as the object of that sentence.
   */
  what: string;
  /**
   * Appended to OPTIONS after a comma, so it must not begin with one itself.
   */
  grid?: string;
  form?: string;
  /** Options of fields in the place of the usual ones. */
  fields?: Record<string, string>;
  /** What is stored otherwise than usual. */
  changes?: string[];
  /**
   * May return a promise, which is awaited before anything is checked.
   */
  does(user: ProductUser): unknown;
}

/** Why families can't have a case. */
const locksNothing = { phone: 'it locks nothing, and saves what was changed into the record as it is by then' };
/**
 * Spread into except, where the text leaves out the case for phones.
 */
const lacks = (what: string): Record<string, string> => ({ phone: `it has no ${what}` });
const NO_SIGN = 'its tables have no sign for that';
const withoutSign = { edition: NO_SIGN, alternate: NO_SIGN };

/** The result in both families of the pages that the application server delivers. */
const delivered = (result: Result): Record<string, Result> => ({ edition: result, alternate: result });

/** The result where a fault stands beside its field, and does not name it again. */
const marked = (result: Result): Record<string, Result> => ({ alternate: result, desktop: result });

/**
 * The rows as opens() leaves them, and what is expected wherever a case names no other result.
 */
const START = '1:p1:10 2:p2:20 3:p3:30';
/**
 * Each OK in the form and each confirmed deletion is sent by itself.
 */
const AT_ONCE = 'autoApply:true';
/**
 * Changes gather in the grid until the Save tool sends them together.
 */
const LATER = 'autoApply:false';

/**
 * The number is worked out on the page, from the rows of its list, before the server is asked to
 * store anything.
 */
const NUMBERED = { ProductID: numberedBy('ProductID') };
/**
 * Takes number 4, the next one after START, behind the back of a page that has read its rows
 * already.
 */
const THEIRS = "insert into Products (ProductID, ProductName, UnitsInStock) values (4, 'theirs', 1)";

/**
 * Each case starts from fresh data and can be run alone. Indexes of rows count from 0 in the table
 * as it stands at that moment, so an earlier deletion in the same case shifts them.
 */
const cases: Case[] = [
  { what: 'all rows without pages', does: () => undefined },
  {
    what: 'the rows at the second try, when they could not be read at first',
    // misses() empties the table and has the next read refused, so what the sign brings back must
    // come from a new read.
    async does(user) {
      await user.misses();
      expect(user.shown()).toBe('');
      await user.tool('Try again');
    },
  },
  {
    what: 'the next page',
    grid: 'pagination:true,pageSize:2',
    // With three products and two on a page, the second page holds only product 3.
    does: (user) => user.page('next'),
    shown: '3:p3:30',
  },
  {
    what: 'a page by its number, and nothing for a sign that leads nowhere',
    grid: 'pagination:true,pageSize:2',
    // Page 2 is the last one, so its sign for the next page must do nothing; going to page 1
    // afterwards would show a wrong step.
    does: async (user) => {
      await user.page(2);
      user.tries('next');
      await user.page(1);
    },
    shown: '1:p1:10 2:p2:20',
    except: lacks('numbers of pages'),
  },
  {
    what: 'the page before when the last one has lost its only row',
    grid: `${AT_ONCE},pagination:true,pageSize:2`,
    // The second page holds product 3 alone. Once that is gone the page no longer exists, and the
    // grid has to go back to the first with products 1 and 2.
    does: async (user) => {
      await user.page('next');
      await user.removes(0);
    },
    stored: '1:p1:10 2:p2:20',
    saves: 1,
  },
  {
    what: 'the rows of the next page when those of the first one have gone',
    grid: `${AT_ONCE},pagination:true,pageSize:1`,
    // With one row on a page, the first page is empty after the deletion, yet there are rows
    // behind it: product 2 moves up.
    does: (user) => user.removes(0),
    shown: '2:p2:20',
    stored: '2:p2:20 3:p3:30',
  },
  {
    what: 'these also where the deletion waits to be saved, and until then no word of missing rows',
    grid: `${LATER},pagination:true,pageSize:1`,
    does: async (user) => {
      await user.removes(0);
      // The server still has product 1, so the grid can't read the next page yet. The table is
      // empty for now, but to say that there are no rows would be wrong.
      expect([user.shown(), $('.no-rows, .datagrid-notice').length]).toEqual(['', 0]);
      await user.tool('Save');
    },
    shown: '2:p2:20',
    stored: '2:p2:20 3:p3:30',
    except: savesAtOnce,
  },
  {
    what: 'the page before when others have deleted all on the last one',
    grid: 'pagination:true,pageSize:2',
    // The page still counts three products when it asks for the second page, and learns only from
    // the empty answer that it has to go back.
    does: async (user) => {
      await user.asks('delete from Products where ProductID = 3');
      await user.page('next');
    },
    stored: '1:p1:10 2:p2:20',
  },
  {
    what: 'a row to look at; OK only closes it',
    grid: AT_ONCE,
    // The form closes at OK without a change to the data.
    does: async (user) => {
      await user.row(1, 'viewRow');
      await user.presses('submit');
    },
  },
  {
    what: 'a changed row, with all that its form has no field for',
    grid: AT_ONCE,
    // The apostrophe would break a statement and the tag would vanish from a cell if either were
    // put in as it is. Unit must survive though the form never shows it.
    does: async (user) => {
      await user.changes(1, { ProductName: "it's <b>" });
      const [{ Unit }] = await user.asks('select Unit from Products where ProductID = 2');
      expect(Unit).toBe('box 2');
    },
    stored: "1:p1:10 2:it's <b>:20 3:p3:30",
    saves: 1,
  },
  {
    what: 'a changed row in the place where it was opened, wherever the selection is by then',
    grid: AT_ONCE,
    // The form has to remember its own row: if it went by the selection at OK, the name a would
    // land in product 3.
    does: async (user) => {
      await user.row(0, 'edit_row');
      await user.fills({ ProductName: 'a' });
      user.marks(2);
      if (user.format.name === 'desktop') await user.answers(); // to the warning that the record is still open
      await user.presses('submit');
    },
    stored: '1:a:10 2:p2:20 3:p3:30',
    saves: 1,
  },
  {
    what: 'a new row once, with its default value, however often OK is pressed',
    grid: AT_ONCE,
    does: async (user) => {
      await user.tool('Add');
      await user.fills({ ProductName: 'new' });
      // This press does not wait for the server, so the wait has to follow by itself.
      await user.pressesTwice('submit');
      await user.waits();
    },
    stored: `${START} 4:new:5`,
    saves: 1,
  },
  {
    what: 'a new row, under the number that the page then finds in its form',
    grid: AT_ONCE,
    form: 'onApplied:noteNumber',
    does: async (user) => {
      // The list is shared by all tests of the module, so what earlier forms have noted is cleared
      // first.
      stored.length = 0;
      await user.adds({ ProductName: 'new' });
      // The event comes after the answer to the save, which may be later than the end of adds().
      await until(() => stored.length);
      // Some forms may hold the number as text, so it is compared as a number. The list must have
      // one entry: the event comes once for one save.
      expect(stored.map(Number)).toEqual([4]);
    },
    stored: `${START} 4:new:5`,
    except: { phone: 'its pages hear of a save without the record' },
  },
  {
    what: 'nothing while a required field is empty',
    grid: AT_ONCE,
    // Neither a save nor a closed form may follow; the user is left with a message and the form as
    // it was.
    does: (user) => user.changes(0, { ProductName: '' }),
    saves: 0,
    told: ['ProductName'],
    editing: true,
    except: marked({ saves: 0, told: ['This field is required.'], editing: true }),
  },
  {
    what: 'nothing that the page forbids',
    grid: AT_ONCE,
    form: 'onApply:refuse',
    // The form stays open without a message, since the page's own refusal gives none.
    does: (user) => user.changes(0, { ProductName: 'a' }),
    saves: 0,
    editing: true,
    except: { alternate: 'its pages have no say in a save' },
  },
  {
    what: 'nothing when the form is given up',
    grid: AT_ONCE,
    // The form's own button for closing asks nothing, unlike the sign in its head, which a later
    // case presses.
    does: async (user) => {
      await user.row(0, 'edit_row');
      await user.fills({ ProductName: 'a' });
      await user.presses('close');
    },
    saves: 0,
  },
  ...[1, 0].map(
    (next): Case => ({
      what: `what was changed in a record, when a page script opens ${next ? 'the next one' : 'it anew'} while it is still being saved, and what is changed there`,
      grid: AT_ONCE,
      // The answer to the first save arrives when the form already shows another record, or the
      // same one anew. It has to update the table without closing the form or overwriting what is
      // entered there.
      async does(user) {
        await user.row(0, 'edit_row');
        await user.fills({ ProductName: 'a' });
        await user.next({ hold: true });
        // presses() would wait for the end of a save that is being held, and never get there; this
        // one returns at once.
        await user.pressesTwice('submit');
        await until(() => user.asked(/^update/));
        // Index 1 is the next product, 0 the one being saved.
        const row = $('#dg').datagrid('getRows')[next];
        $('#df').form('open', { row, status: 'updated', keys: 'ProductID' });
        await user.fills({ UnitsInStock: 7 });
        await release();
        // The new name in the table is the sign that the first answer has been dealt with; before
        // that, an open form would prove nothing.
        await until(() => user.shown().includes('a'));
        expect(user.isEditing).toBe(true);
        // The second save carries the stock. For the same record both changes must be stored,
        // giving 1:a:7; otherwise each goes to its own product.
        await user.presses('submit');
      },
      stored: next ? '1:a:10 2:p2:7 3:p3:30' : '1:a:7 2:p2:20 3:p3:30',
      saves: 2,
      except: { phone: 'its page scripts open a form in another way, which the tests of that form have' },
    }),
  ),
  {
    what: 'what a page script has changed in a copy of a row, when it opens the form with that',
    grid: AT_ONCE,
    async does(user) {
      // Only the copy has the new name, while the grid's row still says p1. The user touches
      // nothing but the stock, so the form has to find the changed name by itself.
      const row = { ...$('#dg').datagrid('getRows')[0], ProductName: 'a' };
      $('#df').form('open', { row, status: 'updated', keys: 'ProductID' });
      await user.fills({ UnitsInStock: 7 });
      await user.presses('submit');
    },
    stored: '1:a:7 2:p2:20 3:p3:30',
    except: { phone: 'its page scripts open a form in another way' },
  },
  {
    what: 'what a page script has written into a row itself, before its user opens the form',
    grid: AT_ONCE,
    async does(user) {
      // No copy here: the script changes the very object the grid holds, and a later save of
      // another field must take that name along.
      $('#dg').datagrid('getRows')[0].ProductName = 'a';
      await user.changes(0, { UnitsInStock: 7 });
    },
    stored: '1:a:7 2:p2:20 3:p3:30',
    except: { phone: 'its pages are told otherwise' },
  },
  {
    what: 'what was entered, when its user presses the sign that closes the form and thinks better of it, and nothing when he agrees',
    grid: AT_ONCE,
    // Goes through three closings: one called off, so that a is stored by OK; one without a
    // change, which needs no question; and one confirmed, which drops b.
    does: async (user) => {
      await user.row(0, 'edit_row');
      await user.fills({ ProductName: 'a' });
      await user.dismisses();
      await user.hears('without your changes');
      await until(() => user.format.answer('cancel') === document.activeElement); // Enter loses nothing
      await user.answers('cancel');
      await user.presses('submit');
      await until(() => !user.isEditing);
      await user.row(1, 'edit_row');
      await user.dismisses(); // nothing would be lost
      await until(() => !user.isEditing);
      await user.row(1, 'edit_row');
      await user.fills({ ProductName: 'b' });
      await user.dismisses();
      await user.answers();
    },
    stored: '1:a:10 2:p2:20 3:p3:30',
    except: lacks('such sign: the back key asks as everywhere'),
  },
  {
    what: 'what was refused, at the second try',
    grid: AT_ONCE,
    // The refused save leaves the form open with its entries, so the second OK can send them
    // again. Both requests count, which makes two saves.
    does: async (user) => {
      await user.next({ title: 'Stock is being counted' });
      await user.changes(0, { ProductName: 'a' });
      await user.hears('Stock is being counted');
      await user.answers();
      expect(user.isEditing).toBe(true);
      await user.presses('submit');
    },
    stored: '1:a:10 2:p2:20 3:p3:30',
    saves: 2,
  },
  {
    what: 'a new row once when the answer to its save got lost',
    grid: AT_ONCE,
    // The row was stored although the page never heard of it. Pressing OK again must neither add a
    // fifth product nor send a second update.
    does: async (user) => {
      await user.next({ lose: true });
      await user.adds({ ProductName: 'new' });
      await user.answers();
      await user.presses('submit');
    },
    stored: `${START} 4:new:5`,
    saves: 1,
  },
  {
    what: 'a new row that has never arrived, though an older one reads alike',
    grid: AT_ONCE,
    // The contrast to the case before: here nothing was stored. Product 2 has the same name and
    // stock, so a page that looked only for equal values would take it for the new row and lose
    // the entry.
    async does(user) {
      await user.next({ status: 504, text: '' }); // a gateway has given up
      await user.adds({ ProductName: 'p2', UnitsInStock: 20 });
      await user.answers();
      await user.presses('submit');
    },
    stored: `${START} 4:p2:20`,
  },
  {
    what: 'no row that is there already',
    grid: AT_ONCE,
    form: 'duplicateCheck:true',
    // The message comes from a check by key, and the table stays without the new row.
    does: (user) => user.adds({ ProductID: 2, ProductName: 'new' }),
    shown: START,
    told: ['exists in database'],
    editing: true,
    except: { phone: { told: ['already exist in database'], editing: true } },
  },
  {
    what: 'a changed row, and gives its lock back',
    grid: `${AT_ONCE},recordLock:true`,
    does: (user) => user.changes(0, { ProductName: 'a' }),
    stored: '1:a:10 2:p2:20 3:p3:30',
    unlocks: 0, // the server's save has freed it
    except: {
      ...locksNothing,
      ...delivered({ stored: '1:a:10 2:p2:20 3:p3:30', unlocks: 1 }),
      desktop: { stored: '1:a:10 2:p2:20 3:p3:30', unlocks: 1 },
    },
  },
  {
    what: 'what was changed in a record that another tab has freed, at the second OK, and nothing over what others have changed since',
    grid: `${AT_ONCE},recordLock:true`,
    // Others change both name and stock after the lock is gone. The first OK only warns; the
    // second stores the user's name, but leaves the stock at 77, which he never touched.
    async does(user) {
      await user.row(1, 'edit_row');
      // The lock has to be asked for before it can be given back by the other tab.
      await user.locks();
      await user.fills({ ProductName: 'mine' });
      await user.asks("update Products set ProductName = 'theirs', UnitsInStock = 77 where ProductID = 2");
      await user.frees('2');
      await user.presses('submit');
      await user.hears('changed since you opened it');
      await user.answers();
      await user.presses('submit');
    },
    stored: '1:p1:10 2:mine:77 3:p3:30',
  },
  {
    what: 'what was changed in a record, beside what others have changed in it since it was opened',
    grid: AT_ONCE,
    // Only the name may be written: sending the whole record as it was opened would set the stock
    // back to 20.
    async does(user) {
      await user.row(1, 'edit_row');
      await user.fills({ ProductName: 'mine' });
      await user.asks('update Products set UnitsInStock = 77 where ProductID = 2');
      await user.presses('submit');
    },
    stored: '1:p1:10 2:mine:77 3:p3:30',
  },
  {
    what: 'the same of a record that waited in its list',
    grid: LATER,
    // The change now waits in the grid, and the stock changes on the server between OK and Save.
    // The row in the list still says 20, which must not be stored.
    async does(user) {
      await user.changes(1, { ProductName: 'mine' });
      await user.asks('update Products set UnitsInStock = 77 where ProductID = 2');
      await user.tool('Save');
    },
    stored: '1:p1:10 2:mine:77 3:p3:30',
    except: savesAtOnce,
  },
  {
    what: 'the same of one that another tab has freed, once its user has read that, and how he saves it',
    grid: `${LATER},recordLock:true`,
    // The first Save brings the row up to date and keeps the user's name, so the table reads
    // 2:mine:77 before anything is stored. Only the second Save writes it.
    async does(user) {
      await user.changes(1, { ProductName: 'mine' });
      await user.asks('update Products set UnitsInStock = 77 where ProductID = 2');
      await user.frees('2');
      await user.tool('Save');
      await user.hears('Save again to store them.');
      await user.answers();
      expect(user.shown()).toContain('2:mine:77');
      await user.tool('Save');
    },
    stored: '1:p1:10 2:mine:77 3:p3:30',
    except: savesAtOnce,
  },
  {
    what: 'what the page makes of a record, with what others have changed since it was opened',
    grid: AT_ONCE,
    form: 'onApply:nameWithStock',
    // The page's function builds a name from the stock. It must see 77, the value by now, and not
    // the 20 that the form was opened with; otherwise the stored name would be "mine of 20".
    async does(user) {
      await user.row(1, 'edit_row');
      await user.fills({ ProductName: 'mine' });
      await user.asks('update Products set UnitsInStock = 77 where ProductID = 2');
      await user.presses('submit');
    },
    stored: '1:p1:10 2:mine of 77:77 3:p3:30',
    except: { alternate: 'its pages have no say in a save' },
  },
  {
    what: 'later what was changed in a locked record, and nothing over what others had changed in a column without a field',
    grid: `${LATER},recordLock:true`,
    async does(user) {
      // The list was read before this, so its row still has "box 2". Saving the name later must
      // not bring that old unit back.
      await user.asks("update Products set Unit = 'crate' where ProductID = 2");
      await user.changes(1, { ProductName: 'mine' });
      await user.tool('Save');
      expect(await user.asks('select Unit from Products where ProductID = 2')).toEqual([{ Unit: 'crate' }]);
    },
    stored: '1:p1:10 2:mine:20 3:p3:30',
    except: savesAtOnce,
  },
  {
    what: 'nothing of a row that was only opened, and gives its lock back',
    grid: `${AT_ONCE},recordLock:true`,
    // Closing without a change must send no save, but the lock taken at opening still has to go
    // back, once.
    does: async (user) => {
      await user.row(0, 'edit_row');
      await user.presses('close');
    },
    unlocks: 1,
    except: locksNothing,
  },
  {
    what: 'a new row that was begun while another one waited for its lock',
    grid: `${AT_ONCE},recordLock:true`,
    does: async (user) => {
      // Holds the answer to the lock, so that the row stays on its way to the form while something
      // else is opened.
      await user.next({ match: 'lockType', hold: true });
      // row() would wait for a form that can't open yet, so the command is only pressed.
      await user.command(0, 'edit_row');
      await until(() => user.asked(/lock$/i));
      user.runs('insert_row');
      await until(() => user.isEditing);
      await user.fills({ ProductName: 'new' });
      // The late answer must not put product 1 into the form in place of the new row. The lock it
      // grants is of no use any more and has to be given back.
      await release();
      await until(() => user.asked(/^remove\w*lock$/i));
      await user.presses('submit');
    },
    stored: `${START} 4:new:5`,
    saves: 1,
    unlocks: 1,
    except: locksNothing,
  },
  {
    what: 'a row less, after the question',
    grid: AT_ONCE,
    // Calling off the question must leave all three rows; only the second try deletes.
    does: async (user) => {
      await user.row(0, 'delete_row');
      await user.answers('cancel');
      expect(user.shown()).toBe(START);
      await user.removes(0);
    },
    stored: '2:p2:20 3:p3:30',
    saves: 1,
  },
  {
    what: 'a row less when the answer to its deletion got lost, and asks for no other save',
    grid: AT_ONCE,
    // The product is gone on the server, so the message must not tell the user to try again.
    does: async (user) => {
      await user.next({ lose: true });
      await user.removes(0);
      await until(() => user.format.messages().length);
      expect(user.format.messages().join()).not.toContain('again');
      await user.answers();
    },
    stored: '2:p2:20 3:p3:30',
    saves: 1,
  },
  {
    what: 'the neighbours of a row whose deletion was refused, when it is deleted once more',
    grid: AT_ONCE,
    // The refused row returns to its old place, index 1. The second deletion must hit product 2
    // once more and leave products 1 and 3 alone.
    does: async (user) => {
      await user.next({ title: 'Stock is being counted' });
      await user.removes(1);
      await user.hears('Stock is being counted');
      await user.answers();
      expect(user.shown()).toBe(START);
      await user.removes(1);
    },
    stored: '1:p1:10 3:p3:30',
    saves: 2,
  },
  {
    what: 'the row below one whose deletion was refused, when the selected one is to be deleted once more',
    grid: AT_ONCE,
    // Here the row is found by the selection instead of its index. If the selection moved on after
    // the refusal, the second deletion would take product 3.
    async does(user) {
      await user.selects(1);
      await user.next({ title: 'Stock is being counted' });
      await user.removesSelected();
      await user.hears('Stock is being counted');
      await user.answers();
      await user.removesSelected();
    },
    stored: '1:p1:10 3:p3:30',
    saves: 2,
    except: lacks('selected row: each has commands of its own'),
  },
  {
    what: 'nothing before it is told to',
    grid: LATER,
    // The new row has no number yet, hence the empty place before ":new:5", while the server still
    // holds START.
    does: async (user) => {
      await user.changes(0, { ProductName: 'a' });
      await user.adds({ ProductName: 'new' });
      await user.removes(1);
    },
    shown: '1:a:10 3:p3:30 :new:5',
    stored: START,
    saves: 0,
    except: savesAtOnce,
  },
  {
    what: 'all that waits, once',
    grid: LATER,
    // Both changes of product 1 go out as one, along with the new row and the deletion. The second
    // Save finds nothing that waits, so a single request is counted.
    does: async (user) => {
      await user.changes(0, { ProductName: 'a' });
      await user.changes(0, { UnitsInStock: 7 });
      await user.adds({ ProductName: 'new' });
      await user.removes(1);
      await user.tool('Save');
      await user.tool('Save');
    },
    stored: '1:a:7 3:p3:30 4:new:5',
    saves: 1,
    except: savesAtOnce,
  },
  {
    what: 'a changed row less, and no new one that went again',
    grid: LATER,
    // After the first deletion products 2 and 3 have the indexes 0 and 1, so index 2 is the new
    // row. The server has never known it, and is only told to delete product 1.
    does: async (user) => {
      await user.changes(0, { ProductName: 'a' });
      await user.removes(0);
      await user.adds({ ProductName: 'new' });
      await user.removes(2);
      await user.tool('Save');
    },
    stored: '2:p2:20 3:p3:30',
    saves: 1,
    except: savesAtOnce,
  },
  {
    what: 'under another key a new row that the server has refused for its own',
    grid: LATER,
    // The refused row stays in the grid and still counts as new. Under key 9 it has to be
    // inserted, not sent as a change of product 2.
    does: async (user) => {
      await user.adds({ ProductID: 2, ProductName: 'new' });
      // Ordered after adds(), which sends nothing yet in this grid, and so meant for the Save that
      // follows.
      await user.next({ title: 'There is a product 2' });
      await user.tool('Save');
      await user.hears('There is a product 2');
      await user.answers();
      await user.row(3, 'edit_row');
      await user.fills({ ProductID: 9 });
      await user.presses('submit');
      await user.tool('Save');
    },
    stored: `${START} 9:new:5`,
    except: savesAtOnce,
  },
  {
    what: 'what waits beside a deletion that the server has refused, and that row again',
    grid: LATER,
    // One refusal stops the whole request. The deletion is then dropped and its row shown again,
    // while the changed name keeps waiting and is stored by the second Save.
    does: async (user) => {
      await user.changes(0, { ProductName: 'a' });
      await user.removes(1);
      await user.next({ title: 'Stock is being counted' });
      await user.tool('Save');
      await user.hears('What you have deleted is back in the list.');
      await user.answers();
      expect(user.shown()).toBe('1:a:10 2:p2:20 3:p3:30');
      await user.tool('Save');
    },
    stored: '1:a:10 2:p2:20 3:p3:30',
    saves: 2,
    except: savesAtOnce,
  },
  {
    what: 'a new row that waits, and has no lock to give back when it was opened again',
    grid: `${LATER},recordLock:true`,
    // The server does not know the row yet, so opening it again takes no lock, and closing must
    // not send a request to free one.
    does: async (user) => {
      await user.adds({ ProductName: 'new' });
      await user.row(3, 'edit_row');
      await user.presses('close');
    },
    shown: `${START} :new:5`,
    stored: START,
    unlocks: 0,
    except: savesAtOnce,
  },
  {
    what: 'the rows that a query asks for',
    // A search limits what the table shows and changes nothing on the server.
    does: async (user) => {
      await user.tool('Query');
      await user.fills({ ProductName: 'p2' }, 'dq');
      await user.presses('query', 'dq');
    },
    shown: '2:p2:20',
    stored: START,
  },
  {
    what: 'no more than the page lets in, after a search, too, and in files',
    grid: 'onBeforeLoad:letIn',
    // After the renaming, the search for p2 fits products 2 and 3. The page's own condition,
    // ProductID < 3, has to be joined to it in the table and in the file, which leaves product 2
    // alone.
    does: async (user) => {
      await user.asks("update Products set ProductName = 'p2 too' where ProductID = 3");
      await user.tool('Query');
      await user.fills({ ProductName: 'p2' }, 'dq');
      await user.presses('query', 'dq');
      expect(await user.exports()).toEqual(['p2']);
    },
    shown: '2:p2:20',
    stored: '1:p1:10 2:p2:20 3:p2 too:30',
    except: { alternate: 'its pages have no say in a read' },
  },
  {
    what: 'the rows that somebody looks for by the Enter key',
    does: async (user) => {
      await user.tool('Query');
      await user.fills({ ProductName: 'p2' }, 'dq');
      await user.pressesEnter('ProductName', 'dq');
      // pressesEnter() waits for nothing, so the closing of the search form shows that the key was
      // taken.
      await until(() => !user.isOpen('dq'));
    },
    shown: '2:p2:20',
    stored: START,
  },
  {
    what: 'in words that a query found nothing, until there is a row',
    grid: LATER,
    // The words stand while the table is empty and have to go with the first row, even one that is
    // not saved yet.
    does: async (user) => {
      await user.tool('Query');
      await user.fills({ ProductName: 'zzz' }, 'dq');
      await user.presses('query', 'dq');
      await until(() => user.notice() === 'There are no rows.');
      await user.adds({ ProductName: 'new' });
      await until(() => !user.notice());
    },
    shown: ':new:5',
    stored: START,
    except: { phone: { shown: '4:new:5', stored: `${START} 4:new:5` } }, // which has saved it
  },
  {
    what: 'nothing in a grid that is only for reading',
    grid: `${AT_ONCE},readonly:true`,
    // The operations are called by a script, past the buttons, and must do nothing there either.
    // Add is missing among the tools, since it is the one that would change data by itself.
    does: (user) => user.runs('insert_row', 'edit_row', 'delete_row'),
    saves: 0,
    tools: 'Copy Save Query Second',
    except: { ...lacks('such option: each of its buttons has one'), ...delivered({ saves: 0, tools: '' }), desktop: { saves: 0 } },
  },
  {
    what: "what a function of the page's own does with the grid",
    // The button names a function on the page instead of an operation of the grid, and that
    // function narrows the rows to product 2.
    does: (user) => user.tool('Second'),
    shown: '2:p2:20',
    stored: START,
    except: { ...lacks("buttons of the page's own in a grid"), alternate: {} }, // whose buttons name operations alone
  },
  {
    what: 'no rows when a page script turns the read down',
    grid: 'onBeforeLoad:refuse',
    // The read already fails at the start, so there is nothing to do. The families listed below
    // read their rows regardless.
    does: () => undefined,
    shown: '',
    stored: START,
    except: { ...delivered({}), phone: {} },
  },
  {
    what: 'the rows in the order of a column',
    // The second press asks for falling names, which puts p3 first.
    does: (user) => user.sorts(),
    shown: '3:p3:30 2:p2:20 1:p1:10',
    stored: START,
    except: { ...withoutSign, ...lacks('order that its users choose') },
  },
  {
    what: 'by the refresh sign what others have changed meanwhile, on the same page',
    grid: 'pagination:true,pageSize:2',
    // The refresh must read page 2 again and stay there: going back to the first page would show
    // products 1 and 2.
    does: async (user) => {
      await user.page('next');
      await user.asks("update Products set ProductName = 'other' where ProductID = 3");
      await user.page('reload');
    },
    shown: '3:other:30',
    stored: '1:p1:10 2:p2:20 3:other:30',
    except: withoutSign,
  },
  {
    what: 'a copy without asking the page',
    grid: `${AT_ONCE},onInsert:refuse`,
    // The refusal concerns inserting; a copy has to open the form all the same. Where the result
    // is empty, no form is open at the end.
    does: async (user) => {
      await user.selects(0);
      await user.tool('Copy');
    },
    editing: true,
    except: { ...delivered({}), ...lacks('copies'), desktop: {} },
  },
  {
    what: 'no value that a rule refuses',
    grid: AT_ONCE,
    // A stock of 0 breaks the rule greater[1], so neither a save nor a closed form may follow.
    does: (user) => user.changes(0, { UnitsInStock: 0 }),
    saves: 0,
    told: ['UnitsInStock'],
    editing: true,
    except: {
      ...delivered({ stored: '1:p1:0 2:p2:20 3:p3:30', saves: 1 }), // only what is required is checked
      desktop: { saves: 0, told: ['greater than 1'], editing: true },
    },
  },
  {
    what: 'a row that lacks something; OK only closes it',
    grid: AT_ONCE,
    changes: ["update Products set ProductName = '' where ProductID = 1"],
    // The stored name is empty, though the field is required. In a form that is only for looking,
    // OK should not check it, but two families do and stay open.
    does: async (user) => {
      await user.row(0, 'viewRow');
      await user.presses('submit');
    },
    stored: '1::10 2:p2:20 3:p3:30',
    saves: 0,
    except: {
      edition: { stored: '1::10 2:p2:20 3:p3:30', saves: 0, told: ['ProductName'], editing: true },
      alternate: { stored: '1::10 2:p2:20 3:p3:30', saves: 0, told: ['required'], editing: true },
    },
  },
  {
    what: 'a new row under the number that the server gives',
    grid: AT_ONCE,
    fields: { ProductID: 'numDig:5,startValue:100,step:10' },
    // The options ask for numbers from 100 in steps of 10. One family follows them; elsewhere the
    // row gets 4, the next after those stored.
    does: (user) => user.adds({ ProductName: 'new' }),
    stored: `${START} 4:new:5`,
    except: { edition: { stored: `${START} 100:new:5` }, ...lacks('numbers but those that its grid counts') },
  },
  {
    what: 'a new row, begun with the next number when somebody else has used the one behind those in its list',
    grid: AT_ONCE,
    fields: NUMBERED,
    async does(user) {
      // Comes after the list was read, so the page still takes 4 for free and has to ask before it
      // shows 5.
      await user.asks(THEIRS);
      await user.tool('Add');
      expect(Number(user.number)).toBe(5);
      await user.fills({ ProductName: 'new' });
      await user.presses('submit');
    },
    shown: `${START} 5:new:5`,
    stored: `${START} 4:theirs:1 5:new:5`,
    saves: 1,
    except: countsNothing,
  },
  {
    what: 'a new row under the next number, when somebody else uses its own before OK is pressed',
    grid: AT_ONCE,
    fields: NUMBERED,
    // The form opens with 4, which is taken before OK. The save then moves on to 5 without a word
    // to the user, in a single update request.
    async does(user) {
      await user.tool('Add');
      await user.fills({ ProductName: 'new' });
      await user.asks(THEIRS);
      await user.presses('submit');
    },
    shown: `${START} 5:new:5`,
    stored: `${START} 4:theirs:1 5:new:5`,
    saves: 1,
    except: countsNothing,
  },
  {
    what: 'the same of rows that wait in their grid, each with a number of its own',
    grid: LATER,
    fields: NUMBERED,
    // The rows wait as 4 and 5. When 4 is taken, the first can't move to 5, which the second
    // already has, so it gets 6 and the second keeps its number.
    async does(user) {
      for (const ProductName of ['one', 'two']) await user.adds({ ProductName });
      await user.asks(THEIRS);
      await user.tool('Save');
    },
    shown: `${START} 6:one:5 5:two:5`,
    stored: `${START} 4:theirs:1 5:two:5 6:one:5`,
    except: countsNothing,
  },
  {
    what: 'a copy, and a number of its own in it that is no key, which somebody else has used meanwhile, too',
    grid: AT_ONCE,
    fields: { UnitsInStock: numberedBy('UnitsInStock') },
    // The highest stock is 30, so the copy begins with 31. When product 2 takes that, the copy
    // moves on to 32. The table still says 20 for product 2, because its rows are not read again.
    async does(user) {
      await user.selects(0);
      await user.tool('Copy');
      await until(() => user.isEditing);
      await user.asks('update Products set UnitsInStock = 31 where ProductID = 2');
      await user.presses('submit');
    },
    shown: '1:p1:10 2:p2:20 3:p3:30 4:p1:32',
    stored: '1:p1:10 2:p2:31 3:p3:30 4:p1:32',
    except: { ...countsNothing, ...lacks('copies'), desktop: 'it has no copies' },
  },
  {
    what: 'no new row under a number that its user has entered himself, when somebody else has it',
    grid: AT_ONCE,
    fields: NUMBERED,
    // Only numbers that the page has counted may be replaced. One that was entered goes out as it
    // is, is refused, and leaves the form open for the user to decide.
    does: (user) => user.adds({ ProductID: 2, ProductName: 'new' }),
    saves: 1,
    told: ['exists already'],
    editing: true,
    except: countsNothing,
  },
  {
    what: 'a new row once, under the number with which it went out without an answer',
    grid: AT_ONCE,
    fields: NUMBERED,
    // The row was stored as 4 although no answer came. The page must not take its own row for
    // somebody else's and go on to 5, which would store it twice.
    async does(user) {
      await user.next({ lose: true });
      await user.adds({ ProductName: 'new' });
      await user.hears('No answer came');
      await user.answers();
      await user.presses('submit');
    },
    stored: `${START} 4:new:5`,
    except: countsNothing,
  },
  {
    what: 'a new row also where nobody can say whether its number is free',
    grid: AT_ONCE,
    fields: NUMBERED,
    async does(user) {
      await user.tool('Add');
      await user.fills({ ProductName: 'new' });
      // Matches the question about the number, which comes before the save; the save itself is not
      // refused and goes out with 4.
      await user.next({ match: 'Products', title: 'Busy' });
      await user.presses('submit');
      expect(await user.asked(/^update/)).toBe(1); // what was refused is the question
    },
    stored: `${START} 4:new:5`,
    except: countsNothing,
  },
];

/** Runs the table over pages of one family. */
/** One field in several columns, of which the first is hidden. */
const TWINS = [
  "field:'ProductName',hidden:true",
  "field:'ProductName',formatter:initial",
  "field:'UnitsInStock',total:'sum'",
  "field:'UnitsInStock'",
  "field:'ProductName',formatter:number",
];

/**
 * Registers a test for each case the family can have, then one for columns that share a field. All
 * the cases use one user, whose opens() resets the data every time.
 */
export function runProducts(format: Format): void {
  const user = new ProductUser(format);
  it.each(casesOf<Result, Case>(format, cases))('shows or stores $what', async ({ grid, form, fields, changes = [], does, result }) => {
    // The order matters: shown falls back to stored, which must have its own default by then.
    const { stored = START, shown = stored, saves, told = [], editing = false, tools, unlocks } = result;
    await user.opens(grid, form, fields, ...changes);
    await does(user);
    // This waits until table, form and messages have settled. The checks after it mostly read the
    // server once, and would come too early without it.
    await user.sees(shown, editing, ...told);
    expect(await user.stored()).toBe(stored);
    if (saves !== undefined) expect(await user.asked(/^update/)).toBe(saves);
    // A lock can be given back after the page has come to rest, so the count is asked for
    // repeatedly.
    if (unlocks !== undefined) await expect.poll(() => user.asked(/^remove\w*lock$/i)).toBe(unlocks);
    if (tools !== undefined) expect(user.tools()).toBe(tools);
  });

  it('shows each column of one field in its own way, and a total only where it was asked for', async () => {
    const user = new ProductUser(format);
    // Used for its fresh data alone; the page it builds is replaced by the next line.
    await user.opens();
    user.shows(format.grid('dg', "remoteName:'sBasic.Products',totalMode:'page'", TWINS, []));
    await user.waits();
    // Counts cells from the end, so that any cells before the columns drop out, and then leaves
    // out the hidden ones. Column titles inside a cell are removed before its text is read.
    const texts = (row: string): string[] =>
      $(row)
        .find('td')
        .slice(-TWINS.length)
        .not('.hidden, [hidden]')
        .get()
        .map((cell) => $(cell).children('b').remove().end().text());
    const isPhone = format.name === 'phone'; // whose columns all show
    // The second row is p2 with a stock of 20: its initial, the stock twice, then its number.
    expect(texts('#dg > tbody > tr:nth-child(2)')).toEqual([...(isPhone ? ['p2'] : []), 'p', '20', '20', '2']);
    // The sum of 10, 20 and 30 belongs under the first stock column only; the second shows the
    // same field but did not ask for a total.
    if (['app', 'desktop'].includes(format.name)) expect(texts('#dg > tfoot > tr')).toEqual(['', '60', '', '']);
  });
}

/** Number fields of the browser's own: for what they can't read they answer the empty text. */
export function runAmounts(format: Format): void {
  const user = new ProductUser(format);
  it.each<[typed: string, leave: string, stored: string, told: string[]]>([
    ['1,250.50', '#df [name=ProductName]', '1:p1:1250.5 2:p2:20 3:p3:30', []],
    ['+1,250', '#df .form-submit', '1:p1:1250 2:p2:20 3:p3:30', []],
    ['5-', '#df [name=ProductName]', START, ['This cannot be entered here: 5-']],
    ['-', '', START, ['This cannot be entered here: -']],
    ['', '', '1:p1: 2:p2:20 3:p3:30', []],
  ])('reads an amount as it is typed, or refuses it: "%s", then to "%s"', async (typed, leave, stored, told) => {
    // The options given here replace the usual ones of the field, so its rule greater[1] and its
    // default of 5 play no part.
    await user.opens(AT_ONCE, '', { UnitsInStock: '' });
    // Changed once the form stands but before a row is opened. The same element is kept for all
    // later entries.
    const field = $('#df [name=UnitsInStock]').attr({ type: 'number', step: 'any' });
    await user.row(0, 'edit_row');
    await enter(() => field[0], typed, type);
    // Leaving the field can itself set off the reading of the amount, so the cases differ in where
    // the focus goes before OK is pressed.
    $(leave).trigger('focus');
    await user.presses('submit');
    // A refused amount must leave the form open and the old stock of 10 in place.
    await user.sees(stored, told.length > 0, ...told);
    expect(await user.stored()).toBe(stored);
    if (!told.length) return;
    // After a refusal the field has to accept a proper amount, and the message must be gone with
    // it.
    await enter(() => field[0], '7', type);
    await user.presses('submit');
    await user.sees('1:p1:7 2:p2:20 3:p3:30', false);
  });

  it('searches by an amount as it is typed, or says that it is none', async () => {
    await user.opens();
    // The search field is made a number field only for this test, though it looks for names.
    const field = $('#dq [name=ProductName]').attr('type', 'number');
    await user.tool('Query');
    await enter(() => field[0], '5-', type);
    await user.presses('query', 'dq');
    await user.hears('This cannot be entered here: 5-');
    await enter(() => field[0], '+1', type);
    await user.presses('query', 'dq');
    // No name fits the amount, so an empty table without a message shows that the search was sent
    // this time.
    await user.sees('', false);
  });
}

/**
 * One spy stands for both choosing and clicking a row, as neither may be reported for a row that
 * the page marks by itself.
 */
const chosen = vi.fn();
Object.assign(window, { chosen, readAnew: () => void $('#dg').datagrid('load') });

/** On pages that phones show, too, the table may be much longer than the screen. */
export function runLongList(format: Format): void {
  it.each([
    ['after the others', '', 3],
    ['in its place when the page reads its rows anew', 'onApplied:readAnew', format.name === 'alternate' ? 3 : 0], // which knows no order
  ])('what a dialog has added is marked and in view, and nobody has chosen it: %s', async (_where, form, place) => {
    const user = new ProductUser(format);
    // The list falls by number, so it starts as 3, 2, 1. A new row 4 is first appended at index 3
    // and belongs at index 0 once the rows are read again.
    await user.opens(`${AT_ONCE},sort:'ProductID',order:'desc',onSelect:chosen,onClickRow:chosen`, form);
    // Four rows of 60 percent of the screen's height can't all be in view, while one still fits
    // whole, so the new row is seen only if the page scrolls to it.
    const style = $('<style>#dg > tbody > tr > td:last-child { height: 60vh }</style>').appendTo(document.body);
    await user.adds({ ProductName: 'new' });
    const rows = (): HTMLElement[] => $('#dg > tbody > tr').get();
    // Marking, reading anew and scrolling follow the save one after another, so all of it is
    // checked again until it holds together.
    await vi.waitFor(() => {
      const at = rows().findIndex((row) => row.getAttribute('aria-current') === 'true');
      expect([user.isEditing, at, rows()[at]?.textContent]).toEqual([false, place, expect.stringContaining('new')]);
      const { top, bottom } = rows()[at].getBoundingClientRect();
      expect([Math.round(top) >= 0, Math.round(bottom) <= window.innerHeight]).toEqual([true, true]);
    });
    // Checked last, when the row has been marked and any event from that would have come.
    expect(chosen).not.toHaveBeenCalled();
    style.remove();
  });
}
