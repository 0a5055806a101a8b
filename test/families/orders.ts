// An order with its lines, in every family of controls: what its form, the lines' own form and the order's grid store together.
import $ from 'jquery';
import { expect, it } from 'vitest';
import type { Row } from '../../src/data/records';
import { arrived, hold, release, settled } from '../support/tell';
import { type CaseOf, casesOf, type Format, savesAtOnce, User, until } from './page';

/** An order and its lines, each as number, product and quantity. */
export const ORDER = 90000;
export const LINES = '1:1:5 2:2:6';

/** Why alternate pages can't have a case. */
const asksNothing = { alternate: 'its forms ask no function of the page' };

interface Result {
  remark: string;
  stored: string;
  /**
   * How many requests beginning with 'update' the case may send in all; refused ones and those
   * whose answer is lost count too.
   */
  saves: number;
}

interface OrderPage {
  /** Whether the order's grid and that of its lines save at once. */
  order?: boolean;
  lines?: boolean;
  /** Options of the fields that number the orders and their lines. */
  numbers?: Record<string, string>;
  /** More options of the order's grid, and of its form. */
  grid?: string;
  form?: string;
}

interface Case extends OrderPage, CaseOf<Result> {
  what: string;
  does(user: OrderUser): unknown;
}

/** What the page's own script makes of an order: of the row on phone pages, else of its field. */
Object.assign(window, {
  // Where the page hands over no row, the empty default takes the remark and only the field
  // matters. The result is true even if no field is found, since a jQuery object is always truthy,
  // so this never stops an order from being applied.
  countLines(row: Row = {}): boolean {
    const lines = $('#lines').datagrid('getRows') ?? $('#lines').datagrid('getData' as 'getRows');
    row.REMARK = `${lines.length} lines`;
    return !!$('#df [name=REMARK]').val(`${row.REMARK}`);
  },
  // Writes the bare number, '2' where countLines writes '2 lines'.
  totalLines: (): boolean => !!$('#df [name=REMARK]').val(`${$('#lines').datagrid('getRows').length}`),
});

/**
 * The steps build on one another: opensOrders comes first, then edits or startsOrder opens the
 * form, and only then can lines be added, changed or removed. Most steps end by waiting for the
 * form to open or close, so the next one finds the page ready.
 */
export class OrderUser extends User {
  async opensOrders({ order = true, lines = false, grid = '', form = '', numbers = {} }: OrderPage): Promise<void> {
    // These rows must be stored before the page is shown, and their lines must agree with LINES,
    // which the expected texts are built from.
    await this.begins(
      `insert into ORDERS (ORDER_NO, REMARK) values (${ORDER}, 'old')`,
      `insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID, QUANTITY) values (${ORDER}, 1, 1, 5), (${ORDER}, 2, 2, 6)`,
    );
    const { format } = this;
    // LINE_NO has no default because its absence means something: the page then has neither a New
    // button nor a field for the line number. An empty string is enough to get both, and
    // startsOrder needs them.
    const { ORDER_NO = '', LINE_NO } = numbers;
    // The grid of the lines goes into the order's form as its detail, while their own form 'fl'
    // stands beside that form and not inside it.
    const detail = format.grid(
      'lines',
      `remoteName:'sOrders.ORDER_LINES',parentObject:'df',editForm:'fl',editCommandVisible:true,deleteCommandVisible:true,autoApply:${lines}`,
      ['LINE_NO', 'PRODUCT_ID', 'QUANTITY'].map((name) => `field:'${name}'`),
      [['Add', 'insert_row']],
    );
    this.shows(
      format.grid(
        'dg',
        `remoteName:'sOrders.ORDERS',editForm:'df',editCommandVisible:true,whereStr:'ORDER_NO=${ORDER}',autoApply:${order}${grid}`,
        ["field:'ORDER_NO'", "field:'REMARK'"],
        [...(LINE_NO === undefined ? [] : [['New', 'insert_row'] as const]), ['Save', 'submit']],
      ) +
        format.form(
          'df',
          `remoteName:'sOrders.ORDERS'${form}`,
          [
            ['ORDER_NO', ORDER_NO],
            ['REMARK', ''],
          ],
          detail,
        ) +
        format.form('fl', "remoteName:'sOrders.ORDER_LINES'", [
          ...(LINE_NO === undefined ? [] : [['LINE_NO', LINE_NO] as const]),
          ['PRODUCT_ID', ''],
          ['QUANTITY', ''],
        ]),
    );
    await this.waits();
  }

  async edits(): Promise<void> {
    await this.row(0, 'edit_row');
    // The form can be open before its lines have been read; this waits for the first of them, so
    // an order without lines would never get past it.
    await until(() => $('#lines > tbody > tr').length);
  }

  /** The same with one more line: its number is the highest that the tests' common page has seen, or the next one would not be new to it. */
  async editsWith(line: number): Promise<void> {
    // Stored before the form opens, so that the line is read with the others and the next new one
    // is numbered after it.
    await this.asks(`insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID, QUANTITY) values (${ORDER}, ${line}, 4, 1)`);
    await this.edits();
  }

  /** What somebody else changes before the order's lock comes; on phone pages, which lock nothing, while the order is open. */
  async editsLate(change: string): Promise<void> {
    if (this.format.name === 'phone') {
      await this.edits();
      await this.asks(change);
      return;
    }
    await hold('ock&');
    // Not awaited yet: the opening cannot finish while its request is held, and waiting here would
    // keep the release below from ever being reached.
    const edited = this.edits();
    await arrived();
    await settled();
    // The change falls between the arrival of the held request and its release, so it is stored
    // before the lock is granted.
    await this.asks(change);
    await release();
    await edited;
  }

  /** Begins a new one, with a line. */
  async startsOrder(values: Row): Promise<void> {
    await this.tool('New');
    await until(() => this.isEditing);
    await this.fills(values);
    // Product 3 and quantity 1, which the stored text shows as 1:3:1 for the first line of a new
    // order.
    await this.addsLine(3);
  }

  /**
   * Leaves the line with quantity 1 in the order's form; the order itself still has to be
   * confirmed. Waiting for 'fl' to close keeps a following step from acting while the line is
   * still being entered.
   */
  async addsLine(product: number): Promise<void> {
    await this.tool('Add');
    await until(() => this.isOpen('fl'));
    await this.fills({ PRODUCT_ID: product, QUANTITY: 1 }, 'fl');
    await this.presses('submit', 'fl');
    await until(() => !this.isOpen('fl'));
  }

  /**
   * Only the given values are filled in, so the other fields keep what the form has read; cases
   * rely on this to see whether somebody else's quantity survives.
   */
  async changesLine(index: number, values: Row): Promise<void> {
    await this.command(index, 'edit_row', 'lines');
    await until(() => this.isOpen('fl'));
    await this.fills(values, 'fl');
    await this.presses('submit', 'fl');
    await until(() => !this.isOpen('fl'));
  }

  /**
   * Expects success: a refused order stays open and the wait would not end. Cases that provoke a
   * refusal or a lost answer on OK therefore press 'submit' themselves.
   */
  async confirms(): Promise<void> {
    await this.presses('submit');
    await until(() => !this.isEditing);
  }

  /** Saves an order whose totals fit its lines no longer: he is asked to look at it first. */
  async opensAgain(): Promise<void> {
    // This first Save only brings up the message. Opening and confirming the order lets its page
    // work out the totals again, and the second Save stores them.
    await this.tool('Save');
    await this.hears(`What you deleted below ${ORDER}`);
    await this.answers();
    await this.edits();
    await this.confirms();
    await this.tool('Save');
  }

  async removesLine(index: number): Promise<void> {
    await this.row(index, 'delete_row', 'lines');
    // Deleting asks first, so the line is only gone once this has been answered.
    await this.answers();
  }
}

const cases: Case[] = [
  {
    what: 'new lines with their order, once, also when the order is saved again',
    async does(user) {
      await user.edits();
      await user.addsLine(3);
      await user.confirms();
      // The second round changes only the remark; if the line added before were still taken as
      // new, it would be stored twice.
      await user.edits();
      await user.fills({ REMARK: 'new' });
      await user.confirms();
    },
    remark: 'new',
    stored: `${LINES} 3:3:1`,
    saves: 2,
  },
  {
    what: 'an order without the lines that were deleted',
    async does(user) {
      await user.edits();
      await user.removesLine(0);
      await user.addsLine(4);
      await user.confirms();
    },
    remark: 'old',
    stored: '2:2:6 3:4:1',
    saves: 1,
    except: { phone: { remark: 'old', stored: '2:2:6 3:4:1', saves: 2 } }, // each line by itself, and no order that nobody has changed
  },
  {
    what: 'no lines of an order that was given up',
    async does(user) {
      await user.edits();
      await user.addsLine(3);
      await user.removesLine(0);
      // Closing instead of confirming must drop both the added line and the deletion, without a
      // single save.
      await user.presses('close');
      await until(() => !user.isEditing);
    },
    remark: 'old',
    stored: LINES,
    saves: 0,
    except: savesAtOnce,
  },
  {
    what: 'a changed line, and nothing over what others had changed in it before the order was locked',
    grid: ',recordLock:true',
    async does(user) {
      await user.editsLate(`update ORDER_LINES set QUANTITY = 50 where ORDER_NO = ${ORDER}`);
      await user.changesLine(0, { PRODUCT_ID: 7 });
      await user.confirms();
    },
    remark: 'old',
    stored: '1:7:50 2:2:50',
    saves: 1,
  },
  {
    what: 'what its page makes of the lines, also where OK is pressed before they stand there',
    form: ',onApply:countLines',
    async does(user) {
      // The reading of the lines is held, so edits() cannot be used here, as it waits for them. OK
      // is pressed while the list is still empty, and the remark must yet become '2 lines', not '0
      // lines' or 'new'.
      await hold('ORDER_LINES');
      await user.command(0, 'edit_row');
      await until(() => user.isEditing);
      await arrived();
      await user.fills({ REMARK: 'new' });
      await user.pressesTwice('submit');
      await settled();
      await release();
      await until(() => !user.isEditing);
    },
    remark: '2 lines',
    stored: LINES,
    saves: 1,
    except: asksNothing,
  },
  {
    what: 'what its page makes of lines that could not be read at first, once they are there',
    form: ',onApply:countLines',
    async does(user) {
      await user.next({ match: 'ORDER_LINES', title: 'Busy' });
      await user.command(0, 'edit_row');
      await until(() => user.isEditing);
      await user.waits();
      await user.answers();
      await user.presses('submit');
      if (user.format.name === 'desktop') await user.answers(); // the others say it in the form
      // Where there is such a button, the first OK has stored nothing: the lines are read again
      // and the order is confirmed a second time. Without one, the first OK has to do the saving,
      // so the count is 1 in both cases.
      const [again] = $('#df button:contains(Try again)').get(); // phone pages do so by themselves
      again?.click();
      if (again) await until(() => $('#lines > tbody > tr').length);
      if (again) await user.confirms();
    },
    remark: '2 lines',
    stored: LINES,
    saves: 1,
    except: asksNothing,
  },
  {
    what: 'lines that others have added in what its page makes of all',
    form: ',onApply:countLines',
    async does(user) {
      await user.edits();
      // Inserted after the form has read its two lines, so a count of what it showed at first
      // would give '2 lines' instead of 3.
      await user.asks(`insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID, QUANTITY) values (${ORDER}, 3, 3, 7)`);
      await user.fills({ REMARK: 'new' });
      await user.confirms();
    },
    remark: '3 lines',
    stored: `${LINES} 3:3:7`,
    saves: 1,
    except: asksNothing,
  },
  {
    what: 'an order that waited in its grid, with the lines that waited in it',
    order: false,
    async does(user) {
      await user.edits();
      await user.addsLine(3);
      await user.fills({ REMARK: 'new' });
      await user.confirms();
      await user.edits();
      // The first new line still waits as 3 and is not stored, yet this one must be numbered 4.
      await user.addsLine(4);
      await user.confirms();
      // Both confirmations have only filled the grid; nothing may be sent before Save, which then
      // stores both lines in one go.
      expect(await user.asked(/^update/)).toBe(0);
      await user.tool('Save');
    },
    remark: 'new',
    stored: `${LINES} 3:3:1 4:4:1`,
    saves: 1,
    except: savesAtOnce,
  },
  {
    what: 'an order after a deletion in it was refused, whose line is there again',
    async does(user) {
      await user.edits();
      await user.fills({ REMARK: 'new' });
      await user.removesLine(0);
      // Set up after the deletion, which only waits in the form, so that the refusal meets the
      // saving of the whole order.
      await user.next({ title: 'Stock is being counted' });
      await user.presses('submit');
      await user.hears('What you have deleted is back in the list.');
      await user.answers();
      expect($('#lines > tbody > tr').length).toBe(2);
      // The form has stayed open with its remark, so the second try stores 'new' with both lines;
      // the refused try makes it two saves.
      await user.confirms();
    },
    remark: 'new',
    stored: LINES,
    saves: 2,
    except: savesAtOnce,
  },
  {
    what: 'the same of an order that waited in its grid',
    order: false,
    async does(user) {
      await user.edits();
      await user.fills({ REMARK: 'new' });
      await user.removesLine(0);
      await user.confirms();
      // Here OK succeeds and the refusal meets the grid's Save, after the form has closed; a
      // second Save is enough, without opening the order again.
      await user.next({ title: 'Stock is being counted' });
      await user.tool('Save');
      await user.hears('What you have deleted is back in the list.');
      await user.answers();
      await user.tool('Save');
    },
    remark: 'new',
    stored: LINES,
    saves: 2,
    except: savesAtOnce,
  },
  {
    what: 'the same where an answer was lost before: without totals nothing has to be made anew',
    order: false,
    async does(user) {
      await user.edits();
      await user.fills({ REMARK: 'new' });
      await user.confirms();
      // The first of three saves loses its answer, the second is refused and the third goes
      // through.
      await user.next({ lose: true });
      await user.tool('Save');
      await user.hears('No answer came');
      await user.answers();
      await user.edits();
      await user.removesLine(0);
      await user.confirms();
      await user.next({ title: 'Stock is being counted' });
      await user.tool('Save');
      await user.hears('What you have deleted is back in the list.');
      await user.answers();
      await user.tool('Save');
    },
    remark: 'new',
    stored: LINES,
    saves: 3,
    except: savesAtOnce,
  },
  {
    what: 'what its page makes of the lines, where a new one is stored without an answer',
    form: ',onApply:countLines',
    async does(user) {
      await user.editsWith(40);
      await user.addsLine(3);
      await user.next({ lose: true });
      await user.presses('submit');
      await user.hears('No answer came');
      await user.answers();
      await user.confirms();
    },
    remark: '4 lines',
    stored: `${LINES} 40:4:1 41:3:1`,
    saves: 2,
    except: { ...savesAtOnce, ...asksNothing },
  },
  {
    what: 'the same of an order that waits in its grid, and is opened again',
    order: false,
    form: ',onApply:countLines',
    async does(user) {
      // Begins at 50 because the case before has already used 41, and the new line has to get a
      // number not seen yet, 51.
      await user.editsWith(50);
      await user.addsLine(3);
      await user.confirms();
      await user.next({ lose: true });
      await user.tool('Save');
      await user.hears('No answer came');
      await user.answers();
      await user.edits();
      await user.confirms();
      await user.tool('Save');
    },
    remark: '4 lines',
    stored: `${LINES} 50:4:1 51:3:1`,
    saves: 2,
    except: { ...savesAtOnce, ...asksNothing },
  },
  {
    what: 'what has been changed back before the order was saved',
    order: false,
    async does(user) {
      // The second round restores the stored remark. The order still counts as changed, so Save
      // sends one request, but 'slip' must not be left in it.
      for (const REMARK of ['slip', 'old']) {
        await user.edits();
        await user.fills({ REMARK });
        await user.confirms();
      }
      await user.tool('Save');
    },
    remark: 'old',
    stored: LINES,
    saves: 1,
    except: savesAtOnce,
  },
  {
    what: 'what others have changed in a line that waits with its order, when that is opened again',
    order: false,
    async does(user) {
      await user.edits();
      await user.changesLine(0, { PRODUCT_ID: 7 });
      await user.confirms();
      await user.asks(`update ORDER_LINES set QUANTITY = 50 where ORDER_NO = ${ORDER} and LINE_NO = 1`);
      // Opening again has to bring in the new quantity beside the product that waits as 7; after
      // the second change the line is stored as 1:8:50, with neither side's work lost.
      await user.edits();
      await user.changesLine(0, { PRODUCT_ID: 8 });
      await user.confirms();
      await user.tool('Save');
    },
    remark: 'old',
    stored: '1:8:50 2:2:6',
    saves: 1,
    except: savesAtOnce,
  },
  {
    what: 'an order whose changed line somebody else has deleted, once its user has done so, too',
    order: false,
    async does(user) {
      await user.edits();
      await user.changesLine(0, { PRODUCT_ID: 7 });
      await user.confirms();
      await user.asks(`delete from ORDER_LINES where ORDER_NO = ${ORDER} and LINE_NO = 1`);
      await user.tool('Save');
      await user.hears('no longer exists');
      await user.answers();
      await user.edits();
      await user.removesLine(1);
      await user.confirms();
      await user.tool('Save');
    },
    remark: 'old',
    stored: '2:2:6',
    saves: 2,
    except: savesAtOnce,
  },
  {
    what: 'totals that fit, where a refused deletion has brought a line back',
    order: false,
    form: ',onApply:totalLines',
    async does(user) {
      await user.edits();
      await user.removesLine(0);
      // At this point the remark becomes '1'. The refused deletion brings the line back, so that
      // total is wrong until opensAgain has it worked out as '2'.
      await user.confirms();
      await user.next({ title: 'Stock is being counted' });
      await user.tool('Save');
      await user.hears('What you have deleted is back in the list.');
      await user.answers();
      // Adds one counted save to the refused one, as its first Save ends in the message.
      await user.opensAgain();
    },
    remark: '2',
    stored: LINES,
    saves: 2,
    except: { ...savesAtOnce, ...asksNothing },
  },
];

export function runOrders(format: Format): void {
  it.each(casesOf<Result, Case>(format, cases))('stores $what', async ({ does, result: { remark, stored, saves }, ...page }) => {
    const user = new OrderUser(format);
    // What is left of the case goes to the page as its options; those it does not name take the
    // defaults of opensOrders, so an order is saved by OK unless the case says otherwise.
    await user.opensOrders(page);
    await does(user);
    await user.waits();
    const rows = await user.asks(`select * from ORDER_LINES where ORDER_NO = ${ORDER} order by LINE_NO`);
    expect(rows.map(({ LINE_NO, PRODUCT_ID, QUANTITY }) => `${LINE_NO}:${PRODUCT_ID}:${QUANTITY}`).join(' ')).toBe(stored);
    // Compared together, so that a failure shows both the remark and the number of saves; the
    // single row also proves that the order exists just once.
    expect([await user.asks(`select REMARK from ORDERS where ORDER_NO = ${ORDER}`), await user.asked(/^update/)]).toEqual([
      [{ REMARK: remark }],
      saves,
    ]);
  });
}
