// Views and stored procedures: their texts, and what a view gives.
import $ from 'jquery';
import { beforeEach, expect, it } from 'vitest';
import { answer, idle, messages, openEditor, press, resetServer, rows, sent, until } from '../../../test/support/console';
import { answered, hold, release, tell } from '../../../test/support/tell';
import { editor } from '../../designer/support/control';
import './spview';

/**
 * Goes to the test database past the editor, to prepare objects or to see what was really stored.
 */
const query = (sql: string): Promise<Record<string, unknown>[]> => tell('query', { sql });
const area = (element: JQuery): HTMLTextAreaElement => element.find('textarea')[0] as HTMLTextAreaElement;
/**
 * Compares the whole caption, so `Region` would not find `Region2`. A missing name clicks nothing,
 * and the wait that follows in the test fails.
 */
const choose = (element: JQuery, name: string): void =>
  element
    .find<HTMLElement>('.tree-node')
    .get()
    .find((node) => node.textContent === name)
    ?.click();
/**
 * Setting `value` from a script fires no events, and the editor learns of typing through `input`.
 */
const enter = (field: HTMLInputElement | HTMLTextAreaElement, text: string): void => {
  field.value = text;
  for (const event of ['input', 'change']) field.dispatchEvent(new Event(event, { bubbles: true }));
};
const type = (element: JQuery, text: string): void => enter(area(element), text);

beforeEach(async () => {
  await resetServer();
  // The second column is called `as`, the very word that separates the head of a definition from
  // its body.
  await query('create view Cases (A, "as") as select 1, 2');
  await query('create view Region2 as select RegionID from Region where RegionID < 3');
});

// `told` gathers the notices to the console: `*` for a text changed, `.` for one saved. They come
// when the state flips, not at each key, so one edit and its save make `*.`.
it('a view is read, tried as typed, and saved with the names of its columns', async () => {
  const { element, told } = await openEditor('spview', { type: 'view' });
  choose(element, 'Cases');
  await until(() => rows(element)[0] === '1:2');
  expect(area(element).value).toBe('select 1, 2');
  type(element, 'select 3, null');
  press('View', element);
  await until(() => rows(element)[0] === '3:');
  choose(element, 'Region2');
  // Choosing another view is refused until the user agrees, so the typed text is still there.
  await answer('Leave this page all the same?', 'Keep editing');
  expect([area(element).value, told()]).toEqual(['select 3, null', '*']);
  press('Save', element);
  await until(() => told() === '*.');
  // The editor shows only the `select`, yet the columns are still `A` and `as`: the head of the
  // definition went back with the save.
  expect(await query('select * from Cases')).toEqual([{ A: 3, as: null }]);
  // Empty lines, a semicolon and a comment at the end: the next save has to recognise this text as
  // its own and ask nothing.
  type(element, 'select 4,\n\n5; -- ends here');
  press('Save', element);
  await until(() => told() === '*.*.');
  type(element, 'select 4, 6');
  press('Save', element);
  // Also stops at a message, so that an unexpected question shows up in the next line and not as a
  // timeout.
  await until(() => told() === '*.*.*.' || messages());
  expect(messages()).toBe('');
  // Made anew behind the editor's back. The save has to ask, and after Cancel the foreign text
  // stays, with its one column named `6`.
  await query('drop view Cases');
  await query('create view Cases as select 6');
  press('Save', element);
  await answer('saved elsewhere', 'Cancel');
  expect(await query('select * from Cases')).toEqual([{ 6: 6 }]);
});

it('only the text of the view selected last is shown; one that could not be read is never saved', async () => {
  const { element } = await openEditor('spview', { type: 'view' });
  // Holds back the answer for `Cases` until `Region2` is shown, so that it arrives late and has to
  // be ignored.
  await hold('name=Cases');
  choose(element, 'Cases');
  choose(element, 'Region2');
  await until(() => rows(element).length === 2);
  await release();
  await answered('name=Cases');
  expect(area(element).value).toContain('RegionID < 3');
  await tell('next', { match: 'name=Cases', status: 500, text: 'Not now' });
  choose(element, 'Cases');
  // Asked for while the text is still being read, so it waits. When the reading fails it meets an
  // empty text and sends nothing, and neither does the press below.
  editor('spview', element, 'save');
  await answer('Not now');
  press('Save', element);
  await idle();
  expect([area(element).value, await sent('saveViewSP')]).toEqual(['', []]);
});

it('a view whose making got no answer stands in the list when it was made', async () => {
  const { element } = await openEditor('spview', { type: 'view' });
  press('Add', element);
  // A view's dialog has two fields, name and text.
  for (const [i, field] of $<HTMLInputElement>('dialog .field-text').get().entries()) enter(field, ['Late', 'select 1'][i]);
  $('.dialog-close').trigger('click');
  await answer('is not saved', 'Keep editing');
  // The server makes the view but its answer is lost; the list, read again, has to show it.
  await tell('next', { match: 'mode=createViewSP', lose: true });
  press('OK');
  await answer('may have been saved');
  await until(() => element.find('.tree').text().includes('Late'));
});

it('whoever deletes a view reads before which pages need it', async () => {
  const add = (kind: string, control: object): Promise<unknown> =>
    query(`insert into PAGES values ('${kind}', 'SOLUTION1', '${kind}', '${kind}', '${JSON.stringify({ controls: [control] })}', '')`);
  // The client page names only the server page's command, not the view, and still has to appear in
  // the warning.
  await add('server', { id: 'CASES', type: 'tarncommand', commandText: 'SELECT * FROM Cases' });
  await add('client', { remoteName: 'server.CASES' });
  const { element } = await openEditor('spview', { type: 'view' });
  choose(element, 'Cases');
  press('Delete', element);
  await answer('no longer work: client', 'Cancel');
});

it('a procedure is made, keeps its parameters at a save, and goes', async () => {
  const { element } = await openEditor('spview', { type: 'sp' });
  expect(area(element).disabled).toBe(true);
  press('Add', element);
  // Both required fields are empty, so the dialog stays open for the entries below.
  press('OK');
  // The parameters end in a line comment, so `AS` has to start on a new line or it would become
  // part of it. The name is a word of SQL and stands quoted in the definition.
  const entries = ['Close', '@no int -- the order', 'UPDATE ORDERS SET STATUS = 1'];
  for (const [i, field] of $<HTMLInputElement>('dialog .field-text').get().entries()) enter(field, entries[i]);
  press('OK');
  // The new procedure is selected by itself once the list has been read again, and its text
  // follows.
  await until(() => area(element).value.startsWith('UPDATE'));
  type(element, 'SELECT @no');
  press('Save', element);
  await until(async () => (await sent('saveViewSP')).length);
  expect(await query('select DEFINITION from PROCEDURES')).toEqual([
    { DEFINITION: 'CREATE PROCEDURE "Close" @no int -- the order\n AS SELECT @no' },
  ]);
  press('Delete', element);
  await answer('Are you sure you want to delete the selected sp?', 'Delete');
  // With the last object gone nothing is selected, so the text is empty and disabled.
  await until(() => !element.find('.tree-node').length);
  expect([area(element).value, area(element).disabled]).toEqual(['', true]);
});
