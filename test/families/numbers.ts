// Numbers that pages count for new records, where several people enter some at the same time.
import $ from 'jquery';
import { expect, it } from 'vitest';
import { LINES, ORDER, OrderUser } from './orders';
import { type CaseOf, casesOf, countsNothing, type Format, numberedBy, savesAtOnce, until } from './page';

interface Result {
  /** The remark of each order, with its lines. */
  stored: string;
}

interface Case extends CaseOf<Result> {
  what: string;
  /** Whether the order's grid saves at once; else by its button. */
  order: boolean;
  grid?: string;
  /** What numbers the orders and their lines. */
  numbers?: Record<string, string>;
  does(user: OrderUser): unknown;
}

/**
 * Product 7 with quantity 9 marks a line as somebody else's in the stored text, since the user's
 * own lines have quantity 1: 3:7:9 is theirs, 4:3:1 is the user's.
 */
const line = (order: number, number: number): string =>
  `insert into ORDER_LINES (ORDER_NO, LINE_NO, PRODUCT_ID, QUANTITY) values (${order}, ${number}, 7, 9)`;
const THEIRS = [`insert into ORDERS (ORDER_NO, REMARK) values (${ORDER + 1}, 'theirs')`, line(ORDER + 1, 1)];

/** While somebody else does the same, the order goes to the server by OK, or waits for its grid's Save. */
async function saves(user: OrderUser, isAtOnce: boolean, ...theirs: string[]): Promise<void> {
  // Either way the other statements run after the user has entered the line and before the order
  // is saved. Without saving at once, OK only puts the order into its grid, so it has to come
  // before them and Save after them.
  if (!isAtOnce) await user.confirms();
  for (const statement of theirs) await user.asks(statement);
  if (isAtOnce) await user.confirms();
  else await user.tool('Save');
}

/**
 * The first block gives six cases, three for each way of saving; with the two for a deleted last
 * line and the two single ones there are ten, before casesOf applies their exceptions.
 */
const cases: Case[] = [
  ...[true, false].flatMap((order) => [
    ...['', ',recordLock:true'].map((grid) => ({
      what: `a new line beside one that somebody else has given the same number: by ${order ? 'OK' : 'Save'}${grid}`,
      order,
      grid,
      async does(user: OrderUser) {
        await user.edits();
        await user.addsLine(3);
        await saves(user, order, line(ORDER, 3));
      },
      stored: `old ${LINES} 3:7:9 4:3:1`,
      except: countsNothing,
    })),
    {
      what: `a new order with its line beside one that somebody else has given the same number: by ${order ? 'OK' : 'Save'}`,
      order,
      async does(user: OrderUser) {
        await user.startsOrder({ REMARK: 'new' });
        // Theirs takes 90001, the number after ORDER. The new order is expected behind it, and its
        // line still begins at 1, because lines are numbered within their order.
        await saves(user, order, ...THEIRS);
      },
      stored: `old ${LINES}, theirs 1:7:9, new 1:3:1`,
      except: countsNothing,
    },
  ]),
  ...[true, false].map((order) => ({
    what: `a new line in the place of the last one, which is deleted with it: by ${order ? 'OK' : 'Save'}`,
    order,
    async does(user: OrderUser) {
      await user.edits();
      await user.removesLine(1);
      await user.addsLine(3);
      await saves(user, order);
    },
    stored: 'old 1:1:5 2:3:1',
    except: countsNothing,
  })),
  {
    what: 'a new order under a free number, though the question for the highest one was refused',
    order: true,
    async does(user) {
      for (const statement of THEIRS) await user.asks(statement);
      // The refusal is set up before the form opens, so that it can meet the question for the
      // highest number; the order must still end up behind theirs.
      await user.next({ match: 'desc', title: 'Busy' });
      await user.startsOrder({ REMARK: 'new' });
      await user.confirms();
    },
    stored: `old ${LINES}, theirs 1:7:9, new 1:3:1`,
    except: countsNothing,
  },
  {
    what: "somebody else's order, whose lines do not show below a new one that waits with its number",
    order: false,
    numbers: { LINE_NO: '' },
    async does(user) {
      // The number is typed in, as this case numbers no orders by itself, and it is the one that
      // THEIRS takes while this order waits in the grid.
      await user.startsOrder({ ORDER_NO: ORDER + 1, REMARK: 'new' });
      await user.confirms();
      for (const statement of THEIRS) await user.asks(statement);
      await user.row(1, 'edit_row');
      await until(() => $('#lines > tbody > tr').length);
      // One line is there already, but a foreign one could still arrive; only after this wait does
      // a count of one prove that theirs stays out.
      await user.waits();
      expect($('#lines > tbody > tr').length).toBe(1);
      await user.confirms();
      await user.tool('Save');
      await user.hears('exists already');
    },
    stored: `old ${LINES}, theirs 1:7:9`,
    except: savesAtOnce,
  },
];

export function runNumbers(format: Format): void {
  it.each(casesOf<Result, Case>(format, cases))('stores $what', async ({ does, result: { stored }, order, grid, numbers }) => {
    const user = new OrderUser(format);
    // A case that brings its own numbers replaces both defaults, so a key it leaves out is not
    // numbered at all.
    await user.opensOrders({ order, grid, numbers: numbers ?? { ORDER_NO: numberedBy('ORDER_NO'), LINE_NO: numberedBy('LINE_NO') } });
    await does(user);
    await user.waits();
    // The query starts at ORDER to take in the new orders as well; sorting by number makes the
    // place in the text show who got which number.
    const orders = await user.asks(`select * from ORDERS where ORDER_NO >= ${ORDER} order by ORDER_NO`);
    const lines = await user.asks(`select * from ORDER_LINES where ORDER_NO >= ${ORDER} order by LINE_NO`);
    const shown = orders.map(({ ORDER_NO, REMARK }) => {
      // Each order is written as its remark and its own lines, such as 'old 1:1:5 2:2:6'; one
      // without lines is its remark alone.
      const own = lines.filter((one) => one.ORDER_NO === ORDER_NO);
      return [REMARK, ...own.map(({ LINE_NO, PRODUCT_ID, QUANTITY }) => `${LINE_NO}:${PRODUCT_ID}:${QUANTITY}`)].join(' ');
    });
    expect(shown.join(', ')).toBe(stored);
  });
}
