// What grids do for users who edit rows in the table itself. Two families have that, the app's and the desktop's: in the others a row is
// edited in a form.
import $ from 'jquery';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { Row } from '../../src/data/records';
import { hasUnsaved } from '../../src/data/unsaved';
import { withKeys } from '../support/keys';
import { answered, arrived, hold, release, settled } from '../support/tell';
import { type Format, numberedBy, User, until } from './page';

/**
 * With autoApply a row is written once Enter ends its editing, so cases whose typing ends in
 * {Enter} expect it in the table without a press on Save.
 */
const OPTIONS = "remoteName:'sBasic.Products',editOnEnter:true,autoApply:true";
/**
 * TableUser.enters counts cells back from the end of a row by the length of this list, so a set of
 * columns passed in its place needs three entries too. ProductID has no editor, which makes column
 * 0 the cell that cannot be changed.
 */
const COLUMNS = [
  "field:'ProductID'",
  "field:'ProductName',editor:{type:'textbox',options:{}}",
  "field:'UnitsInStock',editor:{type:'textbox',options:{}}",
];
const TOOLS = [
  ['Add', 'insert_row'],
  ['Delete', 'delete_row'],
  ['Save', 'submit'],
] as const;

class TableUser extends User {
  /**
   * Leaves the rows 1:p1:10 2:p2:20 3:p3:30, from which the expected strings below are derived.
   * The extra changes run after that, before the page reads anything. What is passed as `more` is
   * joined straight to OPTIONS, so it has to begin with a comma.
   */
  async opens(columns = COLUMNS, more = '', ...changes: string[]): Promise<void> {
    await this.begins(
      'delete from Products where ProductID > 3',
      "update Products set ProductName = 'p' || ProductID, UnitsInStock = 10 * ProductID",
      ...changes,
    );
    this.shows(this.format.grid('dg', OPTIONS + more, columns, TOOLS));
    await this.waits();
  }

  /** Presses a cell, and types there. */
  async enters(row: number, column: number, keys: string): Promise<void> {
    // Counting from the end keeps the column numbers right even if a row has other cells before
    // its columns.
    await userEvent.click($('#dg > tbody > tr').eq(row).find('td').slice(-COLUMNS.length).get(column) as HTMLElement);
    // The keys go to whatever has the focus, so typing has to wait until an editor stands in the
    // grid.
    await until(() => $('#dg .in-edit').length);
    await userEvent.keyboard(keys);
  }

  /** Presses Delete, and answers the question. */
  async deletes(answer: 'ok' | 'cancel'): Promise<void> {
    await this.tool('Delete');
    await this.answers(answer);
  }

  /**
   * Has the form of what shown() answers, so that one string can be compared with both the table
   * and the page. A missing stock becomes nothing after the colon: a new row with just a name
   * reads "4:new:".
   */
  async stored(): Promise<string> {
    const rows = await this.asks('select * from Products order by ProductID');
    return rows.map(({ ProductID, ProductName, UnitsInStock }) => `${ProductID}:${ProductName}:${UnitsInStock ?? ''}`).join(' ');
  }
}

interface Case {
  what: string;
  does(user: TableUser): unknown;
  /**
   * Expected twice: in the database, and then in the grid itself.
   */
  stored: string;
}

const cases: Case[] = [
  {
    what: 'what is typed after a press, in the place of what stood in that cell',
    does: (user) => user.enters(0, 2, '12{Enter}'),
    stored: '1:p1:12 2:p2:20 3:p3:30',
  },
  {
    what: 'what is typed after a press on a cell that cannot be changed, in the first one that can',
    // Column 0 has no editor, so the "a" has to land in ProductName, the first column that has
    // one.
    does: (user) => user.enters(1, 0, 'a{Enter}'),
    stored: '1:p1:10 2:a:20 3:p3:30',
  },
  {
    what: 'what others have changed in a row beside the cell that its user has changed, and shows it then',
    async does(user) {
      // Comes after the grid has read its rows, so the page still holds "p2". Writing the whole
      // row back would undo "theirs"; the expected result needs the stock alone to be sent.
      await user.asks("update Products set ProductName = 'theirs' where ProductID = 2");
      await user.enters(1, 2, '7{Enter}');
    },
    stored: '1:p1:10 2:theirs:7 3:p3:30',
  },
  {
    what: 'what was typed in a row that its user did not want to delete in the end',
    async does(user) {
      // No {Enter} here: the cell is still being edited when Delete is pressed, and cancelling
      // must not lose the "a". The same is then tried with a new row, which stands at index 3
      // below the three stored ones.
      await user.enters(0, 1, 'a');
      await user.deletes('cancel');
      await user.tool('Save');
      await user.waits();
      await user.tool('Add');
      await user.enters(3, 1, 'new');
      await user.deletes('cancel');
      await user.tool('Save');
    },
    stored: '1:a:10 2:p2:20 3:p3:30 4:new:',
  },
  {
    what: 'a row that was begun by keyboard while others were being read',
    async does(user) {
      // The order matters: the answer is held first, setWhere then asks for the rows, and
      // arrived() makes sure that the request is under way before Add is pressed. After the
      // release the new row must still be there, at index 3, below the three that were read.
      await hold('Products');
      $('#dg').datagrid('setWhere', 'ProductID > 0');
      await arrived();
      $('button:contains(Add)').trigger('focus');
      await userEvent.keyboard('{Enter}');
      await release();
      await user.waits();
      await user.enters(3, 1, 'new{Enter}');
    },
    stored: '1:p1:10 2:p2:20 3:p3:30 4:new:',
  },
];

const ORDER = 90000;
/**
 * The form asks this through its onApply, and false keeps it open. A missing quantity counts as 0
 * and passes, as does a list without lines; text that is no number becomes NaN, which is not below
 * 100, and is refused.
 */
const isAllowed = (): boolean =>
  $('#lines')
    .datagrid('getRows')
    .every(({ QUANTITY }) => Number(QUANTITY) < 100);
/** At a desk a script of the page writes what follows from a line; the app's pages have formulas for that. */
function withAmount(this: JQuery, row: Row): void {
  // With a quantity of 7 and a price of 3 this gives 21. indexOf compares by identity, so the row
  // has to be the very object that the grid holds, not a copy of it.
  const AMOUNT = Number(row.QUANTITY) * Number(row.PRICE);
  this.datagrid('updateRow', { index: this.datagrid('getRows').indexOf(row), row: { AMOUNT } });
}
// The options in the markup are text and can merely name a function, so these have to be found on
// the window.
Object.assign(window, { isAllowed, withAmount });
const FORMULA = "bindingObject:'lines',columns:[{targetField:'AMOUNT',expression:'QUANTITY*PRICE'}]";

/**
 * The line starts out consistent, 5 * 2 = 10, so an amount that doesn't fit later can only come
 * from what a test does.
 */
const ORDERED = [
  `insert into ORDERS (ORDER_NO, REMARK) values (${ORDER}, 'old')`,
  `insert into ORDER_LINES (ORDER_NO, LINE_NO, QUANTITY, PRICE, AMOUNT) values (${ORDER}, 1, 5, 2, 10)`,
];

/** An order whose page allows no line of 100 or more. */
class OrderUser extends TableUser {
  /** Its lines in a list of their own, which nobody locks. */
  async lists(): Promise<void> {
    await this.begins(...ORDERED);
    // Without a parentObject nothing ties these lines to a form, so the condition has to pick
    // those of the order.
    this.showsLines(`editOnEnter:true,autoApply:true,whereStr:'ORDER_NO=${ORDER}'`);
    await this.waits();
  }

  /** In a form that no list opens. */
  async opensAlone(): Promise<void> {
    await this.begins(...ORDERED);
    const order = `remoteName:'sOrders.ORDERS',recordLock:true,whereStr:'ORDER_NO=${ORDER}'`;
    const tools = [
      ['Edit', 'edit_row'],
      ['Save', 'submit'],
    ] as const;
    this.showsLines("parentObject:'df',editOnEnter:true", (lines) => this.format.alone?.('df', order, [['REMARK', '']], tools) + lines);
    await until(() => $('#lines > tbody > tr').length);
    await this.waits();
  }

  /** Has that locked, and changes it. */
  async correctsAlone(quantity: string): Promise<void> {
    await this.tool('Edit');
    // The lines were read when the page opened, and Edit has them read again. What was typed
    // before that second answer would go into a row that is about to be replaced.
    await answered('ORDER_LINES', 2);
    await this.types(quantity);
    await this.tool('Save');
  }

  /**
   * `around` gets the finished grid of lines and returns the markup in which it stands, such as a
   * form with its list; by default the grid stands alone.
   */
  private showsLines(options: string, around = (grid: string): string => grid): void {
    const { grid, name } = this.format;
    const editor = "editor:{type:'textbox',options:{}}";
    // QUANTITY has to stay the last column, because types() presses the last cell that it finds.
    const columns = ["field:'LINE_NO'", ...['PRICE', 'AMOUNT', 'QUANTITY'].map((field) => `field:'${field}',${editor}`)];
    const lines = grid(
      'lines',
      `remoteName:'sOrders.ORDER_LINES',${options}${name === 'desktop' ? ',onUpdated:withAmount' : ''}`,
      columns,
      [],
    );
    // Just one of the two ways to get an amount is in place for a family: this formula for the
    // app, or onUpdated above for the desktop. With both, a test couldn't tell which of them had
    // worked.
    const formulas = name === 'app' ? `<div class="bootstrap-fieldonblur" data-options="${FORMULA}"></div>` : '';
    this.shows(around(lines) + formulas, 'fieldonblur');
  }

  /**
   * Opens the order from its list, with its lines inside the form. Without autoApply, OK closes
   * the form and leaves the order waiting in the list until Save is pressed there.
   */
  async edits(isLocking = true, autoApply = true): Promise<void> {
    await this.begins(...ORDERED);
    const { grid, form } = this.format;
    const orders = `remoteName:'sOrders.ORDERS',editForm:'df',editCommandVisible:true,autoApply:${autoApply},recordLock:${isLocking},whereStr:'ORDER_NO=${ORDER}'`;
    this.showsLines(
      "parentObject:'df',editOnEnter:true",
      (lines) =>
        grid('dg', orders, ["field:'ORDER_NO'"], [['Save', 'submit']]) +
        form('df', "remoteName:'sOrders.ORDERS',onApply:isAllowed", [['REMARK', '']], lines),
    );
    await this.waits();
    await this.row(0, 'edit_row');
    await until(() => $('#lines > tbody > tr').length);
    await answered('ORDER_LINES', isLocking && this.format.name === 'desktop' ? 2 : 1); // whose lock comes after the form, and then its lines anew
  }

  /** Types a quantity, and presses OK from there. */
  async confirms(quantity: string): Promise<void> {
    await this.types(quantity);
    await this.presses('submit');
  }

  /** In a list that is saved by hand. */
  async waitsWith(quantity: string): Promise<void> {
    await this.edits(false, false);
    await this.confirms(quantity);
    await until(() => !this.isEditing);
  }

  /**
   * Types nothing: opening the order again and pressing OK must be enough to bring the amount in
   * line with what others have stored. The Save at the end is what writes it, as this list is
   * saved by hand.
   */
  async confirmsAnew(): Promise<void> {
    await this.row(0, 'edit_row');
    await until(() => $('#lines > tbody > tr').length);
    await this.presses('submit');
    await until(() => !this.isEditing);
    await this.tool('Save');
  }

  async types(quantity: string): Promise<void> {
    // The last cell of the last row, which is the quantity of the one line that the order has.
    await userEvent.click($('#lines > tbody > tr > td').last()[0]);
    await until(() => $('#lines .in-edit').length);
    await userEvent.keyboard(quantity);
  }

  /**
   * Takes the first row that comes back, so the order must have a line. With 50 pieces at a price
   * of 2 the answer is "50 at 2: 100".
   */
  async stored(): Promise<string> {
    const [{ QUANTITY, PRICE, AMOUNT }] = await this.asks(`select * from ORDER_LINES where ORDER_NO = ${ORDER}`);
    return `${QUANTITY} at ${PRICE}: ${AMOUNT}`;
  }
}

/** The remark of an order is its customer's number and that of the pieces: by a formula, at a desk by a script of the page. */
const counted = "bindingObject:'df',columns:[{targetField:'REMARK',expression:'CUSTOMER_ID+lines.Total.QUANTITY'}]";
// Number() is needed on both sides, because + joins texts: '100' and 11 would become "10011"
// instead of 111.
Object.assign(window, {
  countPieces(): void {
    const { CUSTOMER_ID } = $('#df').form('getRow');
    $('#df').form('load' as 'loadRow', { REMARK: Number(CUSTOMER_ID) + Number($('#lines').datagrid('getTotal').QUANTITY) });
  },
});

class CountingUser extends TableUser {
  /**
   * The remark fits from the start: customer 100 and 5 + 6 pieces make 111.
   */
  async opensOrders(isByHand = false): Promise<void> {
    await this.begins(
      `insert into ORDERS (ORDER_NO, CUSTOMER_ID, REMARK) values (${ORDER}, '100', '111')`,
      `insert into ORDER_LINES (ORDER_NO, LINE_NO, QUANTITY) values (${ORDER}, 1, 5), (${ORDER}, 2, 6)`,
    );
    const { grid, form, name } = this.format;
    // Decides who does the counting. At a desk countPieces is called when a line is updated or
    // deleted and when the customer changes; elsewhere one formula names both the customer and the
    // total.
    const isDesk = name === 'desktop';
    const lines = grid(
      'lines',
      `remoteName:'sOrders.ORDER_LINES',parentObject:'df',editOnEnter:true,deleteCommandVisible:true,totalMode:'page'${isDesk ? ',onUpdated:countPieces,onDeleted:countPieces' : ''}`,
      ["field:'LINE_NO'", "field:'QUANTITY',total:'sum',editor:{type:'textbox',options:{}}"],
      [],
    );
    this.shows(
      grid(
        'dg',
        `remoteName:'sOrders.ORDERS',editForm:'df',editCommandVisible:true,autoApply:${!isByHand},whereStr:'ORDER_NO=${ORDER}'`,
        ["field:'ORDER_NO'"],
        [['Save', 'submit']],
      ) +
        form(
          'df',
          "remoteName:'sOrders.ORDERS'",
          [
            ['CUSTOMER_ID', '', isDesk ? ['textbox', 'onChange:countPieces'] : undefined],
            ['REMARK', ''],
          ],
          lines,
        ) +
        (isDesk ? '' : `<div class="bootstrap-fieldonblur" data-options="${counted}"></div>`),
      'fieldonblur',
    );
    await this.waits();
  }

  /**
   * Returns once the lines have been answered, so that a test starts with a total that is known.
   * Tests that need the time before that call opensOrders and open the row themselves.
   */
  async edits(isByHand = false): Promise<void> {
    await this.opensOrders(isByHand);
    await this.row(0, 'edit_row');
    await until(() => $('#lines > tbody > tr').length);
    await answered('ORDER_LINES');
  }

  /** Confirms the order without a line that the server doesn't let go. */
  async removesInVain(save: () => Promise<void>): Promise<void> {
    await this.row(0, 'delete_row', 'lines');
    await this.answers();
    // The refusal has to be in place before save() runs, since the deletion goes to the server
    // with the order and not when the question is answered.
    await this.next({ title: 'Stock is being counted' });
    await save();
    await this.hears('What you have deleted is back in the list.');
    await this.answers();
  }

  async confirms(): Promise<void> {
    await this.presses('submit');
    await until(() => !this.isEditing);
  }

  async remark(): Promise<unknown> {
    return (await this.asks(`select REMARK from ORDERS where ORDER_NO = ${ORDER}`))[0].REMARK;
  }
}

/**
 * In the first case the remark would be 106 while the line of 5 is gone, and must be 111 again
 * once it is back. In the others the customer becomes 200: 50 + 6 pieces give 256, and 5 + 6 + 50
 * give 261. Counting just the lines that the page had read would give 211 in both.
 */
const counts: [what: string, does: (user: CountingUser) => unknown, remark: string][] = [
  ['a deletion that was refused has brought one back', (user) => user.removesInVain(() => user.presses('submit')), '111'],
  [
    'others have changed one beside a field from which the total follows, too',
    async (user) => {
      await user.asks(`update ORDER_LINES set QUANTITY = 50 where ORDER_NO = ${ORDER} and LINE_NO = 1`);
      await user.fills({ CUSTOMER_ID: 200 });
    },
    '256',
  ],
  [
    'others have added one beside such a field',
    async (user) => {
      await user.asks(`insert into ORDER_LINES (ORDER_NO, LINE_NO, QUANTITY) values (${ORDER}, 3, 50)`);
      await user.fills({ CUSTOMER_ID: 200 });
    },
    '261',
  ],
];

/** What a column makes of the name. */
Object.assign(window, { shout: (name: unknown) => `${name}!` });
/**
 * Three columns of one field: hidden, with an editor, and with a formatter. The hidden one still
 * counts as a cell, so column 1 is the one that can be typed in, and a name "a" is shown as
 * "a:a:a!".
 */
const TWINS = [
  "field:'ProductName',hidden:true",
  "field:'ProductName',editor:{type:'textbox',options:{}}",
  "field:'ProductName',formatter:shout",
];

/**
 * Found by the name of the format. Both boxes store Y and N, but each control has its own names
 * for these options.
 */
const BOXES: Record<string, string> = {
  app: "{type:'switch',options:{onValue:'Y',offValue:'N'}}",
  desktop: "{type:'checkbox',options:{on:'Y',off:'N'}}",
};

export function runInPlace(format: Format): void {
  withKeys('stores what stands for no tick when nobody has touched the box of a new row', async () => {
    const user = new TableUser(format);
    await user.opens([...COLUMNS.slice(0, 2), `field:'Unit',editor:${BOXES[format.name]}`]);
    await user.tool('Add');
    await user.enters(3, 1, 'new{Enter}');
    // The row doesn't exist until it has been saved, hence the `?.` while this is tried again. The
    // box was never pressed, so the N can't come from the user.
    await until(async () => (await user.asks("select Unit from Products where ProductName = 'new'"))[0]?.Unit === 'N');
  });

  withKeys('numbers a new row after the highest one, which stands on another page', async () => {
    const user = new TableUser(format);
    // With one row to a page, the highest stock of 30 is out of sight, and the new row must get
    // 31. Counting from the visible 10 would give 11. For the same reason the new row stands at
    // index 1 below.
    const number = `${COLUMNS[2]},defaultValue:'autoseq[\\'UnitsInStock\\',3,1,1]'`;
    await user.opens([...COLUMNS.slice(0, 2), number], ',pagination:true,pageSize:1');
    await user.tool('Add');
    await user.enters(1, 1, 'new{Enter}');
    await until(async () => (await user.stored()).endsWith(' 4:new:31'));
  });

  withKeys('gives each new row a number that nobody else has by then', async () => {
    const user = new TableUser(format);
    const theirs = (number: number) => user.asks(`insert into Products (ProductID, ProductName) values (${number}, 'theirs')`);
    await user.opens([`${COLUMNS[0]},${numberedBy('ProductID')}`, ...COLUMNS.slice(1)]);
    // The page has read three rows by now, so counting on from those would give 4, which is taken.
    // The new row must show 5.
    await theirs(4);
    await user.tool('Add');
    const cell = $('#dg > tbody > tr').eq(3).find('td').eq(-COLUMNS.length);
    expect(cell.find('input').val() ?? cell.text()).toBe('5');
    // Takes the 5 while the new row is still open with it. On saving, that row has to move on to
    // 6, and the next one gets 7.
    await theirs(5);
    await user.enters(3, 1, 'one{Enter}');
    await user.tool('Add');
    await user.enters(4, 1, 'two{Enter}');
    await until(async () => (await user.stored()).endsWith(' 4:theirs: 5:theirs: 6:one: 7:two:'));
    await user.waits();
    // The rows of the others, 4 and 5, are missing here though they are stored: saving doesn't
    // read the list anew.
    expect(user.shown()).toBe('1:p1:10 2:p2:20 3:p3:30 6:one: 7:two:');
  });

  withKeys('keeps a column apart from what every object has under its name', async () => {
    const user = new TableUser(format);
    // A plain object inherits a `constructor`, so a careless look into a row without a value finds
    // a function there. Rows that have nothing in this column must stay empty, both in the table
    // and in the grid.
    const column = "field:'constructor',editor:{type:'textbox',options:{}}";
    await user.opens([...COLUMNS.slice(0, 2), column], '', 'alter table Products add column constructor text');
    await user.enters(0, 1, 'a{Enter}');
    await user.enters(1, 2, 'b{Enter}');
    await user.tool('Add');
    await user.enters(3, 1, 'new{Enter}');
    // Two changed rows and one new row make three: an insertion is sent as an update, too.
    await until(() => user.asked(/^update/).then((saves) => saves === 3));
    await user.waits();
    const stored = await user.asks('select ProductName, constructor C from Products order by ProductID');
    expect(stored.map(({ ProductName, C }) => `${ProductName}:${C ?? ''}`)).toEqual(['a:', 'p2:b', 'p3:', 'new:']);
    expect(user.shown()).toBe('1:a: 2:p2:b 3:p3: 4:new:');
  });

  withKeys('edits a field in one of its columns, which the others follow', async () => {
    const user = new TableUser(format);
    await user.opens();
    // opens() has prepared the rows and shown the usual columns; this puts a grid with the three
    // twins in its place.
    user.shows(format.grid('dg', OPTIONS, TWINS, TOOLS));
    await user.waits();
    await user.enters(0, 1, 'a');
    expect($('#dg .is-edited').length).toBe(1);
    // Leaves the cell without Enter. The formatted column has to follow at once, before Save is
    // pressed.
    (document.activeElement as HTMLElement).blur();
    await until(() => user.shown().includes('a!'));
    await user.tool('Save');
    await until(async () => (await user.stored()) === '1:a:10 2:p2:20 3:p3:30');
    await until(() => user.shown() === 'a:a:a! p2:p2:p2! p3:p3:p3!');
  });

  withKeys('holds what is on its way to the server as unsaved, also once that was refused', async () => {
    const user = new TableUser(format);
    await user.opens();
    // Holds the request that saves, and has it refused once it is let go. That allows a look at
    // the state in between, when the row has left the page but nothing is stored.
    await hold('mode=update', { title: 'Stock is being counted' });
    await user.enters(0, 1, 'a{Enter}');
    await arrived();
    expect(hasUnsaved()).toBe(true);
    await release();
    await user.hears('Stock is being counted');
    await user.answers();
    expect(hasUnsaved()).toBe(true);
    await user.tool('Save');
    await until(async () => (await user.stored()).startsWith('1:a:'));
    // The row can be in the database before the page has heard of it, so this waits instead of
    // expecting it at once.
    await until(() => !hasUnsaved());
  });

  withKeys('stores nothing that the page forbids, when OK is pressed straight from a line', async () => {
    const user = new OrderUser(format);
    await user.edits();
    await user.confirms('500');
    // The 500 was still in its editor when OK was pressed. It has to reach the row before
    // isAllowed looks at the lines, or the old 5 would pass. The form stays open, and nothing has
    // been sent.
    expect([user.isEditing, await user.asked(/^update/)]).toEqual([true, 0]);
    await user.confirms('50');
    await until(() => !user.isEditing);
    expect(await user.stored()).toBe('50 at 2: 100');
  });

  withKeys('stores an amount that fits when others have changed the price of a line beside its quantity', async () => {
    const user = new OrderUser(format);
    await user.edits();
    await user.locks();
    // Falls after the page has read the line at a price of 2. An amount worked out from that would
    // be 7 * 2 = 14; with the new price it must be 21.
    await user.asks(`update ORDER_LINES set PRICE = 3, AMOUNT = 15 where ORDER_NO = ${ORDER}`);
    await user.frees(`${ORDER}`);
    await user.confirms('7');
    await user.hears('changed since you opened it');
    await user.answers();
    // The first OK ended in the message, so a second one is needed to store the line with its new
    // price.
    await user.presses('submit');
    await until(() => !user.isEditing);
    expect(await user.stored()).toBe('7 at 3: 21');
  });

  // Each entry has a way to open the page and a way to change the line. The price changes between
  // the two, so the page still holds 2 when the 7 is typed or confirmed, and 14 would be the wrong
  // amount.
  withKeys.each([
    ['in a list of its own', (user: OrderUser) => user.lists(), (user: OrderUser) => user.types('7{Enter}')],
    ['below an order that is locked later', (user: OrderUser) => user.opensAlone(), (user: OrderUser) => user.correctsAlone('7')],
    ['below an order', (user: OrderUser) => user.edits(false), (user: OrderUser) => user.confirms('7')],
    [
      'below one that waits in its list, and is opened again',
      (user: OrderUser) => user.waitsWith('7'),
      (user: OrderUser) => user.confirmsAnew(),
    ],
  ])('stores such an amount where nobody has locked the line by then: %s', async (_where, opens, changes) => {
    const user = new OrderUser(format);
    await opens(user);
    await user.asks(`update ORDER_LINES set PRICE = 3, AMOUNT = 15 where ORDER_NO = ${ORDER}`);
    await changes(user);
    await until(async () => (await user.stored()) === '7 at 3: 21');
    // Nothing may be left for the user to answer: the amount is put right without a message.
    await until(() => !user.format.messages().length);
  });

  // In the first case the refusal leaves the form open, so confirms() presses OK for the second
  // time there.
  it.each(counts)('stores a total that fits the lines where %s', async (_, does, remark) => {
    const user = new CountingUser(format);
    await user.edits();
    await does(user);
    await user.confirms();
    expect(await user.remark()).toBe(remark);
  });

  it.each(['after', 'before'])(
    'stores such a total where that field is changed before the lines have come, and OK is pressed %s that',
    async (when) => {
      const user = new CountingUser(format);
      await user.opensOrders();
      // Has to come after opensOrders and before the row is opened, so that it catches the lines
      // of this form. edits() can't be used, as it waits for the very answer that is held here.
      await hold('ORDER_LINES');
      await user.command(0, 'edit_row');
      await until(() => user.isEditing);
      await arrived();
      await user.fills({ CUSTOMER_ID: 200 });
      // The lines are not there yet, so the total isn't known. The order must not be stored with
      // 200 alone; once the lines are released it has to become 200 + 11 = 211.
      if (when === 'before') await user.pressesTwice('submit');
      await settled();
      await release();
      if (when === 'after') await user.confirms();
      await until(() => !user.isEditing);
      expect(await user.remark()).toBe('211');
    },
  );

  it('stores such a total in a list saved by hand, once its order has been opened again', async () => {
    const user = new CountingUser(format);
    await user.edits(true);
    // Here OK just closes the form, and it is Save in the list that is refused. The line comes
    // back while no form is open to count it.
    await user.removesInVain(async () => {
      await user.confirms();
      await user.tool('Save');
    });
    // Saving again is turned down with a request to open the order, since its remark was counted
    // without the line that is back: 106 instead of 111. Opening it reads the lines, and OK then
    // counts them.
    await user.tool('Save');
    await user.hears('Open it and press OK');
    await user.answers();
    await user.row(0, 'edit_row');
    await until(() => $('#lines > tbody > tr').length);
    await user.confirms();
    await user.tool('Save');
    expect(await user.remark()).toBe('111');
  });

  withKeys.each(cases)('keeps $what', async ({ does, stored }) => {
    const user = new TableUser(format);
    await user.opens();
    await does(user);
    await until(async () => (await user.stored()) === stored);
    // The database can be right before the grid has shown its answer, so the page is compared
    // after another wait.
    await user.waits();
    expect(user.shown()).toBe(stored);
  });
}
