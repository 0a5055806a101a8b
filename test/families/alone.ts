// Forms that no list opens: they page through their records by themselves, with buttons of their own. Two families have them, the app's and the
// desktop's: in the others each form belongs to a list.
import $ from 'jquery';
import { expect, it } from 'vitest';
import { reach } from '../support/hand';
import { answered } from '../support/tell';
import { type Format, User, until } from './page';

/**
 * Both families get the same options and the same two fields; only the markup around them differs,
 * and `format.alone` writes that.
 */
const OPTIONS = "remoteName:'sBasic.Employees',recordLock:true";
const FIELDS = [
  ['LastName', ''],
  ['Title', ''],
] as const;
/** As pages have them: what follows a press stands where it was. */
const TOOLS = [
  ['Edit', 'edit_row'],
  ['Cancel', 'reload'],
  ['Save', 'submit'],
  ['Add', 'insert_row'],
  ['Delete', 'delete_row'],
] as const;

/**
 * Works a form with the id `df` over two employees. What it sends through `asks` is plain SQL that
 * goes past the form, so it can play another user, as in `losesLast`, or read what the table
 * really holds, as in `stored`.
 */
class FormUser extends User {
  async opens(): Promise<void> {
    // Leaves two records with values that can be foretold: 'e' || EmployeeID makes e1 and e2, both
    // clerks, which is what `START` spells out.
    await this.begins("update Employees set LastName = 'e' || EmployeeID, Title = 'clerk'", 'delete from Employees where EmployeeID > 2');
    this.shows(`${this.format.alone?.('df', OPTIONS, FIELDS, TOOLS)}`);
    // The name e1 tells that the first record has arrived, so no case starts on a form that is
    // still empty.
    await until(() => this.reads('LastName') === 'e1');
    await this.waits();
  }

  /** Somebody else deletes the last record, which he looks at. */
  async losesLast(): Promise<void> {
    await this.page('last');
    // The form must already show e2 when the record goes. Deleted any earlier, the form would
    // simply page to e1, and there would be no stale record to try.
    await until(() => this.reads('LastName') === 'e2');
    await this.asks('delete from Employees where EmployeeID = 2');
  }

  reads(name: string): unknown {
    return this.field('df', name).val();
  }

  /** The second half meets the button that has taken the place of the first one by then. */
  async pressesDouble(caption: string): Promise<void> {
    const buttons = (): HTMLElement[] => $('button:visible').get();
    // The index is worked out once, but the buttons are read anew for each half. So the second
    // half goes to whatever is visible at that place by then.
    const at = buttons().findIndex(({ textContent }) => textContent?.includes(caption));
    // `detail` is the browser's count of clicks in a row. A real double click sends 1 and then 2,
    // by which a page can tell its second half from a new press.
    for (const detail of [1, 2]) {
      await reach(
        () => buttons()[at],
        (button) => button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail })),
      );
      await this.waits();
    }
  }

  async stored(): Promise<string> {
    // Sorted by key, so that the text can be compared as a whole. An empty title leaves nothing
    // after the colon: a new record with just a name reads "e3:".
    const rows = await this.asks('select * from Employees order by EmployeeID');
    return rows.map(({ LastName, Title }) => `${LastName}:${Title ?? ''}`).join(' ');
  }
}

/**
 * What `opens` leaves in the table, written as `stored` writes it. Cases that add a record put
 * theirs behind it.
 */
const START = 'e1:clerk e2:clerk';

/**
 * One test of the table below: `what` completes the name "stores ...", `does` acts on an open
 * form, and the table must then read exactly as `stored`.
 */
interface Case {
  what: string;
  does(user: FormUser): unknown;
  stored: string;
  /** The record that is shown in the end, where that matters. */
  shown?: string;
}

const cases: Case[] = [
  {
    what: 'what was entered after a double press on Edit, and no empty record after one on Save',
    // If the second half on Edit counted, the edit could be over before "cook" is entered. If that
    // on Save counted, it could reach Add, which comes next in `TOOLS`, and a third record would
    // show up in the stored text.
    async does(user) {
      await user.pressesDouble('Edit');
      await user.fills({ Title: 'cook' });
      await user.pressesDouble('Save');
    },
    stored: 'e1:cook e2:clerk',
  },
  {
    what: 'a new record that never arrived, though an older one reads alike',
    async does(user) {
      await user.tool('Add');
      // The same name and title as the record e2 has. A page that looked for its lost record by
      // these values would find the older one and take it for saved; the right outcome has e2
      // twice.
      await user.fills({ LastName: 'e2', Title: 'clerk' });
      // Such an answer does not say whether the record was inserted, so the page can only warn
      // that it may have been.
      await user.next({ status: 504, text: '' }); // a gateway has given up
      await user.tool('Save');
      await user.hears('may have been saved');
      await user.answers();
      void user.tool('Save'); // a question comes up first
      await until(() => $('button:contains(another one)').length);
      await user.tool('another one');
    },
    stored: `${START} e2:clerk`,
  },
  {
    what: 'what is entered after a new record was given up, in the one that showed before: the last that was added',
    // Cancel is pressed twice here, once out of an edit and once out of a new record. Both must
    // lead back to e3 and not to e1, or the last edit would make a cook of somebody else.
    async does(user) {
      await user.tool('Add');
      user.fills({ LastName: 'e3' });
      await user.tool('Save');
      await user.tool('Edit');
      user.fills({ LastName: 'no' });
      await user.tool('Cancel');
      await until(() => user.reads('LastName') === 'e3');
      await user.tool('Add');
      user.fills({ LastName: 'no' });
      await user.tool('Cancel');
      await until(() => user.reads('LastName') === 'e3');
      await user.tool('Edit');
      user.fills({ Title: 'cook' });
      await user.tool('Save');
    },
    stored: `${START} e3:cook`,
    shown: 'e3',
  },
  {
    what: 'a new record as the last of all, to which the pager leads back',
    async does(user) {
      await user.tool('Add');
      user.fills({ LastName: 'e3' });
      await user.tool('Save');
      await until(() => user.reads('LastName') === 'e3');
      await answered(); // the pager asks where it stands
      // Going back to e2 and then to the last record proves that the pager counts the new one;
      // otherwise "last" would stay at e2.
      await user.page('previous');
      await until(() => user.reads('LastName') === 'e2');
      await user.page('last');
    },
    stored: `${START} e3:`,
    shown: 'e3',
  },
  {
    what: 'nothing of a record that somebody else has deleted, and shows the one before',
    async does(user) {
      await user.losesLast();
      // The form still shows e2, which is gone from the table. The press brings a message, and
      // once that is answered the form falls back to e1.
      await user.tool('Edit');
      await user.answers();
    },
    stored: 'e1:clerk',
    shown: 'e1',
  },
  {
    what: 'one record less, and shows the next, when the answer to its deletion got lost',
    async does(user) {
      // The deletion itself is done and just its answer is dropped: e1 is missing from what is
      // stored in the end.
      await user.next({ lose: true });
      await user.tool('Delete');
      // This answer confirms the deletion; the second one closes the message about the lost
      // answer.
      await user.answers();
      await user.hears('may have been saved.');
      // The word would invite the user to repeat a deletion that has already happened.
      expect(user.format.messages().join()).not.toContain('again');
      await user.answers();
    },
    stored: 'e2:clerk',
    shown: 'e2',
  },
  {
    what: 'the rest when somebody else has been quicker to delete a record',
    async does(user) {
      await user.losesLast();
      await user.tool('Delete');
      await user.answers();
      await user.hears('no longer exists');
      await user.answers();
    },
    stored: 'e1:clerk',
    shown: 'e1',
  },
];

/**
 * Runs the test of an empty table and then one test for each case, each with a user and a page of
 * its own.
 */
export function runAlone(format: Format): void {
  it('asks and deletes nothing where there is no record', async () => {
    const user = new FormUser(format);
    await user.opens();
    await user.asks('delete from Employees');
    $('#df').form('reload');
    // An empty name tells that the form has noticed the loss of its records. Before that, the two
    // operations below would still meet e1.
    await until(() => user.reads('LastName') === '');
    await user.waits();
    $('#df').form('delete_row');
    $('#df').form('edit_row');
    await user.waits();
    // No question came up, the form did not go into editing, and no update was sent.
    expect([format.messages(), $('#df').form('status'), await user.asked(/^update/)]).toEqual([[], 'view', 0]);
  });

  it.each(cases)('stores $what', async ({ does, stored, shown }) => {
    const user = new FormUser(format);
    await user.opens();
    await does(user);
    await until(async () => (await user.stored()) === stored);
    if (shown) await until(() => user.reads('LastName') === shown);
    // The table is read once more after everything has settled, so that a second save which comes
    // late, such as a doubled insert, fails the test too.
    await user.waits();
    expect(await user.stored()).toBe(stored);
  });
}
