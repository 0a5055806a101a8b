// The server's own tables, each in a tab.
import { expect, it } from 'vitest';
import { answer, idle, openEditor, resetServer, sent, typeInto, until } from '../../../test/support/console';
import { editor } from '../../designer/support/control';
import './systable';
import './table';

it('the table that is shown is saved; none goes with changes unless the user agrees', async () => {
  await resetServer();
  const { element, told } = await openEditor('systable', {});
  const titles = (): string[] =>
    element
      .find('[role=tab]')
      .get()
      .map((tab) => `${tab.textContent}${tab.querySelector('.tab-unsaved') ? '*' : ''}`);
  // The second ROLES selects the tab that is open already, so there are two tabs and not three.
  for (const name of ['ROLES', 'USERS', 'ROLES']) {
    editor('systable', element, 'loadTable', name);
    await idle();
  }
  expect(titles()).toEqual(['ROLES', 'USERS']);
  typeInto(element.find('.tab-panel:visible'), 0, 1, 'Sellers');
  // Going to another tab loses nothing, so no question comes.
  editor('systable', element, 'loadTable', 'USERS');
  typeInto(element.find('.tab-panel:visible'), 0, 1, 'Dan');
  expect(titles()).toEqual(['ROLES*', 'USERS*']);
  editor('systable', element, 'save');
  await until(() => titles()[1] === 'USERS');
  // One request has gone out, for USERS. ROLES is still unsaved, so the console isn't told of a
  // success.
  expect([told(), (await sent('save')).length]).toEqual(['*', 1]);
  element.find<HTMLElement>('.tab-close')[0].click();
  await answer('not saved', 'Keep editing');
  element.find<HTMLElement>('.tab-close')[0].click();
  await answer('not saved', 'Discard changes');
  // Only with the discarded tab does the last unsaved change go, and then the '.' follows.
  expect([titles(), told()]).toEqual([['USERS'], '*.']);
});
