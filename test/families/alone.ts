// Forms that no list opens: they page through their records by themselves, with buttons of their own. Two families have them, the app's and the
// desktop's: in the others each form belongs to a list.
import $ from 'jquery';
import { expect, it } from 'vitest';
import { type Format, User, until } from './page';

const OPTIONS = "remoteName:'sBasic.Employees'";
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
] as const;

class FormUser extends User {
  async opens(): Promise<void> {
    await this.begins("update Employees set LastName = 'e' || EmployeeID, Title = 'clerk'", 'delete from Employees where EmployeeID > 2');
    this.shows(`${this.format.alone?.('df', OPTIONS, FIELDS, TOOLS)}`);
    await until(() => this.reads('LastName') === 'e1');
    await this.waits();
  }

  reads(name: string): unknown {
    return this.field('df', name).val();
  }

  /** The second half meets the button that has taken the place of the first one by then. */
  async pressesDouble(caption: string): Promise<void> {
    const buttons = (): HTMLElement[] => $('button:visible').get();
    const at = buttons().findIndex(({ textContent }) => textContent?.includes(caption));
    for (const detail of [1, 2]) {
      buttons()[at].dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
      await this.waits();
    }
  }

  async stored(): Promise<string> {
    const rows = await this.asks('select * from Employees order by EmployeeID');
    return rows.map(({ LastName, Title }) => `${LastName}:${Title ?? ''}`).join(' ');
  }
}

const START = 'e1:clerk e2:clerk';

const cases: { what: string; does(user: FormUser): unknown; stored: string }[] = [
  {
    what: 'what was entered after a double press on Edit, and no empty record after one on Save',
    async does(user) {
      await user.pressesDouble('Edit');
      user.fills({ Title: 'cook' });
      await user.pressesDouble('Save');
    },
    stored: 'e1:cook e2:clerk',
  },
  {
    what: 'a new record that never arrived, though an older one reads alike',
    async does(user) {
      await user.tool('Add');
      user.fills({ LastName: 'e2', Title: 'clerk' });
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
];

export function runAlone(format: Format): void {
  it.each(cases)('stores $what', async ({ does, stored }) => {
    const user = new FormUser(format);
    await user.opens();
    await does(user);
    await until(async () => (await user.stored()) === stored);
    await user.waits();
    expect(await user.stored()).toBe(stored);
  });
}
