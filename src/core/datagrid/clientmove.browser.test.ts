// Rows of one table are picked and join another: the regions of the sample data become products.
import $ from 'jquery';
import { beforeEach, expect, it, vi } from 'vitest';
import { edit, end, idle, onScreen, press, query, reset, START, saves, show, stored, told, until } from '../../../test/support/grid';

const NAME = "{targetField:'ProductName',sourceField:'RegionDescription'}";
/**
 * The condition RegionID < 4 leaves exactly three regions, the number that open() waits for.
 */
const move = (options: string, matches = NAME): string =>
  `<div class="bootstrap-clientmove" data-options="remoteName:'sBasic.Region',title:'Regions',targetDataGrid:'dg',columnMatchs:[${matches}],
   columns:[{field:'RegionID',title:'No.'},{field:'RegionDescription',title:'Region'}],whereItems:[{field:'RegionID',operator:'<',value:'constant[4]'}],${options}"></div>`;
/**
 * Compares a product's UnitsInStock with the RegionID of a picked row: region 2 counts as present
 * once some product has a stock of 2.
 */
const KEYS = "keyFields:[{targetField:'UnitsInStock',sourceField:'RegionID'}]";

beforeEach(async () => {
  await reset();
  // Short names keep the expected rows readable: region 1 becomes r1, so its product shows as
  // 4:r1:1, which is id, name, stock.
  await query("update Region set RegionDescription = 'r' || RegionID");
});

async function open(): Promise<void> {
  press('Move');
  await until(() => $('#dgclientmove tbody tr').length === 3);
}

const confirm = (): void => $('#movedialog1 .form-submit').get(0)?.click();

/** Ticks the rows at these positions in the dialog and presses OK. */
async function pick(...positions: number[]): Promise<void> {
  await open();
  for (const at of positions) $('#dgclientmove tbody input').get(at)?.click();
  confirm();
  // The rows are compared only after the dialog has gone and the grid is idle; without both waits
  // a save could still be under way.
  await until(() => !$('#movedialog1').length);
  await idle();
}

it('stores every picked row once, and takes none that is there already', async () => {
  await show('autoApply:true', move(KEYS));
  await pick(0, 1, 2);
  const expected = `${START} 4:r1:1 5:r2:2 6:r3:3`;
  expect([await stored(), onScreen()]).toEqual([expected, expected]);
  const count = await saves();
  await pick(0, 2);
  expect([await stored(), await saves()]).toEqual([expected, count]);
});

// The highest stock is 30 at first, so three rows added in one go share that answer and count on
// to 31, 32 and 33. The 50 is then inserted past the grid, which does not show it; the next move
// gets 51 only by asking again, hence two calls.
it('asks for the highest number once for all rows of a move, and anew for the next one', async () => {
  const number = "field:'UnitsInStock',defaultValue:'autoseq[\\'UnitsInStock\\',1,1,1]'";
  await show('autoApply:true', move('alwaysInsert:true'), ["field:'ProductID'", "field:'ProductName'", number]);
  const asked = vi.spyOn($, 'findHighest');
  await pick(0, 1, 2);
  await query("insert into Products (ProductID, ProductName, UnitsInStock) values (7, 'theirs', 50)");
  await pick(0);
  expect([await stored(), asked.mock.calls.length]).toEqual([`${START} 4:r1:31 5:r2:32 6:r3:33 7:theirs:50 8:r1:51`, 2]);
});

// alwaysInsert outweighs the key fields here, so the same region joins twice. Both rows have no id
// until Save gives them 4 and 5.
it('adds every picked row when told to, and leaves the saving to the user', async () => {
  await show('autoApply:false', move(`alwaysInsert:true,${KEYS}`, `${NAME},{targetField:'UnitsInStock',sourceValue:'constant[7]'}`));
  await pick(0);
  await pick(0);
  expect([onScreen(), await stored()]).toEqual([`${START} :r1:7 :r1:7`, START]);
  press('Save');
  await idle();
  expect(await stored()).toBe(`${START} 4:r1:7 5:r1:7`);
});

// Region 2 has no name, so its row stays on screen as ::2 while the other two are stored as 4 and
// 5. Mended at index 4, between them, it gets the next id, 6.
it('keeps a row that fails its checks as text with its mark, and stores it once it is mended', async () => {
  await query("update Region set RegionDescription = '' where RegionID = 2");
  await show('autoApply:true', move(KEYS));
  await open();
  $('#dgclientmove .rowcheck input').get(0)?.click();
  confirm();
  await told('Name - This field is required.');
  await idle();
  expect([await stored(), onScreen()]).toEqual([`${START} 4:r1:1 5:r3:3`, `${START} 4:r1:1 ::2 5:r3:3`]);
  expect($('#dg .has-error').attr('data-field')).toBe('ProductName');
  edit(4, 'mended');
  end();
  await idle();
  expect(await stored()).toBe(`${START} 4:r1:1 5:r3:3 6:mended:2`);
  expect($('#dg .has-error').length).toBe(0);
});

it("does not open over the user's own edit when that is wrong, and saves a right one first", async () => {
  await show('autoApply:true', move(KEYS));
  edit(0, '');
  press('Move');
  await told('Name - This field is required.');
  expect($('#dgclientmove').length).toBe(0);
  edit(0, 'a');
  // Nothing is ticked, so opening the dialog is what saves the edit, and no region joins the rows.
  await pick();
  expect(await stored()).toBe('1:a:10 2:p2:20 3:p3:30');
});
