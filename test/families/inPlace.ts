// What grids do for users who edit rows in the table itself. Two families have that, the app's and the desktop's: in the others a row is
// edited in a form.
import $ from 'jquery';
import { expect } from 'vitest';
import { userEvent } from 'vitest/browser';
import { withKeys } from '../support/keys';
import { type Format, User, until } from './page';

const OPTIONS = "remoteName:'sBasic.Products',editOnEnter:true,autoApply:true";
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
  async opens(): Promise<void> {
    await this.begins(
      'delete from Products where ProductID > 3',
      "update Products set ProductName = 'p' || ProductID, UnitsInStock = 10 * ProductID",
    );
    this.shows(this.format.grid('dg', OPTIONS, COLUMNS, TOOLS));
    await this.waits();
  }

  /** Presses a cell, and types there. */
  async enters(row: number, column: number, keys: string): Promise<void> {
    await userEvent.click($('#dg > tbody > tr').eq(row).find('td').slice(-COLUMNS.length).get(column) as HTMLElement);
    await until(() => $('#dg .in-edit').length);
    await userEvent.keyboard(keys);
  }

  /** Presses Delete, and answers the question. */
  async deletes(answer: 'ok' | 'cancel'): Promise<void> {
    await this.tool('Delete');
    await this.answers(answer);
  }

  async stored(): Promise<string> {
    const rows = await this.asks('select * from Products order by ProductID');
    return rows.map(({ ProductID, ProductName, UnitsInStock }) => `${ProductID}:${ProductName}:${UnitsInStock ?? ''}`).join(' ');
  }
}

interface Case {
  what: string;
  does(user: TableUser): unknown;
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
    does: (user) => user.enters(1, 0, 'a{Enter}'),
    stored: '1:p1:10 2:a:20 3:p3:30',
  },
  {
    what: 'what was typed in a row that its user did not want to delete in the end',
    async does(user) {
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
    what: 'the row below one whose deletion was refused, when Delete is pressed once more',
    async does(user) {
      await user.enters(1, 1, '{Escape}');
      await user.next({ title: 'Stock is being counted' });
      await user.deletes('ok');
      await user.hears('Stock is being counted');
      await user.answers();
      await user.deletes('ok');
    },
    stored: '1:p1:10 3:p3:30',
  },
];

export function runInPlace(format: Format): void {
  withKeys.each(cases)('keeps $what', async ({ does, stored }) => {
    const user = new TableUser(format);
    await user.opens();
    await does(user);
    await until(async () => (await user.stored()) === stored);
    await user.waits();
    expect(user.shown()).toBe(stored);
  });
}
