// The columns of a table, and how a new table comes to be.
import $ from 'jquery';
import { beforeEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { answer, idle, openEditor, press, resetServer, rows, sent, typeInto, until } from '../../../test/support/console';
import { withKeys } from '../../../test/support/keys';
import { tell } from '../../../test/support/tell';
import { editor, startEditor } from '../../designer/support/control';
import { call } from '../../kit/desktop/control';
import './schema';
import './table';

/**
 * Goes straight to the database and past the editor, so a test can prepare a table, change it as
 * somebody else would, or look at what was really stored.
 */
const query = (sql: string): Promise<Record<string, unknown>[]> => tell('query', { sql });
/**
 * Only begins a save. Its outcome has to be awaited with until, answer or idle.
 */
const save = (element: JQuery): void => void editor('schema', element, 'save');
/**
 * Waits until no request is under way before it counts them. The columns travel as JSON text, so
 * they are parsed and spread beside changeType, table and keys, where a test can match deleted,
 * updated and inserted directly.
 */
const changes = async (): Promise<Record<string, unknown>[]> => {
  await idle();
  return (await sent('changeSchema')).map(({ changeType, table, keys, columns }) => ({ changeType, table, keys, ...JSON.parse(columns) }));
};
/**
 * Two digits for each row: the number of key signs, then the number of ticks. '11 01' is a key
 * column that may be null, followed by a plain column that may be null.
 */
const ticks = (element: JQuery): string =>
  element
    .find('tbody > tr')
    .get()
    .map((row) => `${$(row).find('.icon-key').length}${$(row).find('.icon-checked').length}`)
    .join(' ');

beforeEach(resetServer);

it('a new table gets its name with the first save; what follows changes it', async () => {
  const { element, told } = await openEditor('schema', { id: '' });
  // With no column there is nothing to save, and after Add the column still lacks its required
  // name. Neither save sends a request, and the '*' comes from Add alone.
  save(element);
  press('Add', element);
  save(element);
  expect([await changes(), told()]).toEqual([[], '*']);
  typeInto(element, 0, 1, 'ID');
  press('Key', element);
  // A new column starts with Allow Null ticked. Key marks it and takes that tick away, so '01'
  // becomes '10'.
  expect(ticks(element)).toBe('10');
  save(element);
  await until(() => $('dialog[open] input').length);
  // A save while the question is open must not open a second one. Otherwise Cancel would leave a
  // dialog behind, and the wait for none would not end.
  save(element);
  expect($('dialog[open]').text()).toContain('Input Table Name :');
  press('Cancel', $('dialog[open]'));
  await until(() => !$('dialog[open]').length);
  // After Cancel no request has gone out and the column still waits, so the next save asks for the
  // name again.
  save(element);
  await until(() => $('dialog[open] input').length);
  $('dialog[open] input').val('FIRMS');
  press('OK', $('dialog[open]'));
  await until(() => told() === '*.');
  expect(await changes()).toMatchObject([
    { changeType: 'create', table: 'FIRMS', keys: 'ID', inserted: [{ key: true, name: 'ID', dataType: 'char(10)', allowNull: 0 }] },
  ]);
  // The row tells a renamed column from one that was dropped and added: only after a rename does
  // 'a' stand under CODE.
  await query("insert into FIRMS values ('a')");
  await idle();
  typeInto(element, 0, 1, 'CODE');
  // The server carries out the next matching request, but its answer does not arrive.
  await tell('next', { match: 'mode=changeSchema', lose: true });
  save(element);
  await answer('No answer came');
  // The table has CODE by now while the grid still knows the column as ID. The second request must
  // not try to rename ID again; the three requests counted below are the create and two alters.
  save(element);
  await until(() => told() === '*.*.');
  expect([await changes(), await query('select * from FIRMS')]).toMatchObject([
    [{}, { changeType: 'alter', keys: 'CODE' }, { changeType: 'alter', keys: 'CODE' }],
    [{ CODE: 'a' }],
  ]);
});

it('a new table whose making got no answer is found under its name, and gets what has changed since', async () => {
  const { element, told } = await openEditor('schema', { id: '' });
  // Follows one save through the question for a name. What the server says to that name is left to
  // the caller.
  const name = async (table: string): Promise<void> => {
    save(element);
    await until(() => $('dialog[open] input').length);
    $('dialog[open] input').val(table);
    press('OK', $('dialog[open]'));
  };
  press('Add', element);
  typeInto(element, 0, 1, 'RegionID');
  press('Add', element);
  typeInto(element, 1, 1, 'RegionDescription');
  // Region exists, so the server refuses the name. That is an answer: the name is forgotten, and
  // the next save asks for another.
  await name('Region');
  await answer('exists already');
  await tell('next', { match: 'mode=changeSchema', lose: true });
  await name('PLACES');
  await answer('No answer came');
  // This column went out as RegionDescription. The save that follows asks for no name, since
  // PLACES is found with its columns, and it only has to rename this one.
  typeInto(element, 1, 1, 'TITLE');
  save(element);
  await until(() => told() === '*.');
  await idle();
  expect(rows(element)).toEqual([':RegionID:char(10):', ':TITLE:char(10):']);
  // The refused attempt has left the existing Region with its five rows.
  expect(await query('select * from Region')).toHaveLength(5);
});

it('a column without a name can not be left; one that is refused waits', async () => {
  const { element, told } = await openEditor('schema', { id: 'Region' });
  expect([rows(element), ticks(element)]).toEqual([[':RegionID:integer:', ':RegionDescription:text:'], '11 01']);
  // The name is required, so the edit can't end, and neither Key nor save gets to its own work.
  // The second row would begin with 1 if Key had been carried out.
  typeInto(element, 1, 1, '');
  press('Key', element);
  save(element);
  expect([ticks(element), await changes()]).toEqual(['11 00', []]);
  typeInto(element, 1, 1, 'RegionID');
  save(element);
  await answer('duplicate column name');
  // A refused change is still unsaved, so no '.' follows the '*'.
  expect(told()).toBe('*');
  element.find('tbody > tr').eq(1).find('td').last().trigger('click');
  press('Delete', element);
  save(element);
  await answer('Rows that hold something there: 5', 'Cancel');
  // The one request is the refused rename. Cancel has kept the deletion from being sent.
  expect(await changes()).toHaveLength(1);
  await tell('next', { match: 'mode=changeSchema', lose: true });
  save(element);
  // The question names the column as it is stored, RegionDescription, and not RegionID, which was
  // typed over it before the row was deleted.
  await answer('RegionDescription ?', 'Delete');
  await answer('No answer came');
  // The column is gone from the table already. This save finds that out by reading, so it asks
  // nothing more and ends well.
  save(element);
  await until(() => told() === '*.');
  await idle();
  expect(rows(element)).toEqual([':RegionID:integer:']);
});

it('a save that was done without an answer is not done once more to the columns that have these names now', async () => {
  await query('create table FIRMS (ID int, NAME text, TITLE text)');
  await query("insert into FIRMS values (1, 'old', 'kept')");
  const { element, told } = await openEditor('schema', { id: 'FIRMS' });
  element.find('tbody > tr').eq(1).children().last().trigger('click');
  press('Delete', element);
  // With NAME deleted, TITLE has moved up to index 1 and takes over the name that has become free.
  typeInto(element, 1, 1, 'NAME');
  press('Add', element);
  typeInto(element, 2, 1, 'CITY');
  await tell('next', { match: 'mode=changeSchema', lose: true });
  save(element);
  await answer('NAME ?', 'Delete');
  await answer('No answer came');
  // The lost save has left ID, NAME (once TITLE) and CITY. Sent again as they were, the changes
  // would delete the new NAME and with it 'kept'. What remains to be done is only CITY to TOWN.
  typeInto(element, 2, 1, 'TOWN');
  save(element);
  await until(() => told() === '*.');
  expect(await query('select * from FIRMS')).toEqual([{ ID: 1, NAME: 'kept', TOWN: null }]);
});

it('after a save without an answer a type that is changed back is stored, and a renamed column can be changed on', async () => {
  await query('create table FIRMS (ID int, NAME text, CITY text)');
  const { element, told } = await openEditor('schema', { id: 'FIRMS' });
  const loseSave = async (): Promise<void> => {
    await tell('next', { match: 'mode=changeSchema', lose: true });
    save(element);
    await answer('No answer came');
  };
  typeInto(element, 1, 2, 'varchar(50)');
  await loseSave();
  // This is the type that the editor read at first, but the table holds varchar(50) by now, so
  // going back is a change that must be sent.
  typeInto(element, 1, 2, 'text');
  typeInto(element, 2, 1, 'TOWN');
  await loseSave();
  // Somebody else adds a column between the saves. It has to survive, and to show after the read.
  await query('alter table FIRMS add SEAT int');
  // The grid read this column as CITY and the table calls it TOWN since the lost save, so the new
  // type has to go to TOWN.
  typeInto(element, 2, 2, 'varchar(50)');
  save(element);
  await until(() => told() === '*.');
  await idle();
  expect(rows(element)).toEqual([':ID:int:', ':NAME:text:', ':TOWN:varchar(50):', ':SEAT:int:']);
});

it('what a save without an answer has renamed or added goes when it is deleted', async () => {
  await query('create table FIRMS (ID int, NAME text)');
  const { element, told } = await openEditor('schema', { id: 'FIRMS' });
  typeInto(element, 1, 1, 'TITLE');
  press('Add', element);
  typeInto(element, 2, 1, 'CITY');
  await tell('next', { match: 'mode=changeSchema', lose: true });
  save(element);
  await answer('No answer came');
  // From the bottom up, so that deleting row 2 does not move row 1.
  for (const row of [2, 1]) {
    element.find('tbody > tr').eq(row).children().last().trigger('click');
    press('Delete', element);
  }
  save(element);
  // TITLE is what the lost save made of NAME. CITY was new in this grid, but may be stored, so it
  // has to be deleted on the server as well; such rows come after the ordinary deletions.
  await answer('TITLE, CITY ?', 'Delete');
  await until(() => told() === '*.');
  await idle();
  expect(rows(element)).toEqual([':ID:int:']);
});

it('two change the columns of one table: neither takes back what the other has saved', async () => {
  await query('create table FIRMS (ID int, NAME text, CITY text)');
  const { element, told } = await openEditor('schema', { id: 'FIRMS' });
  // While the editor shows the old columns, the table gets another type for NAME, a further column
  // and a key of ID and SEAT.
  await query('drop table FIRMS');
  await query('create table FIRMS (ID int, NAME varchar(40), CITY text, SEAT int)');
  await query('create unique index FIRMS_KEY on FIRMS (ID, SEAT)');
  typeInto(element, 1, 1, 'TITLE');
  element.find('tbody > tr').eq(2).children().last().trigger('click');
  press('Key', element);
  save(element);
  await until(() => told() === '*.');
  await idle();
  // Only the edits made here are put on the stored columns: the new name keeps varchar(40), and
  // CITY joins the key of ID and SEAT rather than replacing it.
  expect([rows(element), ticks(element)]).toEqual([[':ID:int:', ':TITLE:varchar(40):', ':CITY:text:', ':SEAT:int:'], '11 01 10 11']);
});

it('a column that has just been added is deleted by the name that it has', async () => {
  const { element, told } = await openEditor('schema', { id: 'Region' });
  press('Add', element);
  typeInto(element, 2, 1, 'RegionID');
  save(element);
  await answer('duplicate column name');
  // The refused column is still a new one, so it goes out again under its corrected name and not
  // as a rename.
  typeInto(element, 2, 1, 'NOTE');
  save(element);
  await until(() => told() === '*.');
  await idle();
  press('Delete', element);
  save(element);
  // The question has to give NOTE, the stored name, and not RegionID, under which the column was
  // first sent.
  await answer('Confirm to Delete NOTE ?', 'Delete');
  await until(() => told() === '*.*.');
  await idle();
  expect(rows(element)).toEqual([':RegionID:integer:', ':RegionDescription:text:']);
});

it('while rows of the table wait, it can get a column, but none can get another name', async () => {
  const { element, told } = await openEditor('schema', { id: 'Region' });
  const beside = $('<div class="editor" style="height: 500px"></div>').insertAfter(element);
  const saved = vi.fn();
  // A second editor shows the rows of the same table, so that a change can wait there while the
  // columns are edited here.
  startEditor('table', beside, { id: 'Region', type: 'table', onSaveSuccess: saved });
  await until(() => rows(beside).length === 5);
  typeInto(beside, 0, 1, 'typed');
  press('Add', element);
  typeInto(element, 2, 1, 'NOTE');
  // A further column leaves the names in the waiting row valid, so this save goes through.
  save(element);
  await until(() => told() === '*.');
  await idle();
  typeInto(element, 1, 1, 'TITLE');
  save(element);
  // The waiting row still speaks of RegionDescription. A rename now would leave it with a name
  // that the table no longer has.
  await answer('Please save the rows of Region first.');
  editor('table', beside, 'save');
  await until(() => saved.mock.calls.length);
  save(element);
  await until(() => told() === '*.*.');
  // The row was stored under the old name first and the column renamed afterwards, so the typed
  // value is found under TITLE.
  expect(await query('select TITLE from Region where RegionID = 1')).toEqual([{ TITLE: 'typed' }]);
});

it('only with a row there is something to delete, or to make a key', async () => {
  const { element } = await openEditor('schema', { id: 'Region' });
  const off = (): string[] =>
    element
      .find('.datagrid-toolbar > [aria-disabled]')
      .get()
      .map((button) => button.textContent?.trim() ?? '');
  // No row is selected yet, so the two buttons that work on a row are off.
  expect(off()).toEqual(['Key', 'Delete']);
  element.find('tbody > tr').first().children().last().trigger('click');
  await until(() => !off().length);
  press('Delete', element);
  await until(() => off().length);
  // The deletion leaves no row selected, so a second press must not take the next row:
  // RegionDescription stays.
  press('Delete', element);
  expect(rows(element)).toEqual([':RegionDescription:text:']);
});

withKeys('the keyboard stays at a new column, though somebody else has added one before it', async () => {
  const { element } = await openEditor('schema', { id: 'Region' });
  press('Add', element);
  typeInto(element, 2, 1, 'OWN');
  // OTHER is stored before OWN. The new column was third when it went out and is fourth after the
  // read, so the keyboard has to find it by its name; by its position it would be at OTHER.
  await query('alter table Region add OTHER text');
  save(element);
  await until(() => rows(element).length === 4);
  await idle();
  await userEvent.keyboard('{F2}');
  expect(call('datagrid', element.find('.table-grid'), 'getRow')).toMatchObject({ name: 'OWN' });
});
