// A row in edit: what counts as a change in it, and what others may do with it meanwhile.
import $ from 'jquery';
import { beforeEach, expect, it } from 'vitest';
import {
  add,
  COLUMNS,
  edit,
  end,
  grid,
  idle,
  next,
  onScreen,
  press,
  query,
  reset,
  START,
  saves,
  show,
  stored,
  told,
  type,
  until,
} from '../../../test/support/grid';
import '../../controls/switch';
import { hasUnsaved } from '../../data/unsaved';
import '../fieldonblur';
import { startControls } from '../startup';
import type { EditorChoice } from './types';

beforeEach(reset);

/**
 * Looks only inside the row in edit, so after a change of row the same call finds the new row's
 * editor.
 */
const editor = (field: string): JQuery => $(`#dg .in-edit [data-field=${field}] .form-control`);

it('goes on when a script updates its row: the values given enter the row and its editors, those typed stay', async () => {
  await show('autoApply:true');
  edit(0, 'typed');
  // Unit is given as null and ProductName not at all: only fields that are named may change, so
  // the typed name has to survive.
  grid().datagrid('updateRow', { index: 0, row: { UnitsInStock: 7, Unit: null } });
  expect([editor('ProductName').val(), editor('UnitsInStock').val(), onScreen().slice(0, 1)]).toEqual(['typed', '7', '1']);
  // Without values the row in edit is merely refreshed; that must not throw away what was typed
  // either.
  grid().datagrid('updateRow', { index: 0 });
  // Going to another row ends the first edit, and autoApply then stores it with the typed name and
  // the 7 from the script.
  grid().datagrid('beginEdit', 1);
  await idle();
  expect([await stored(), $('#dg tbody tr').index($('#dg .in-edit'))]).toEqual(['1:typed:7 2:p2:20 3:p3:30', 1]);
});

it('gets an editor of its own: what the page changes for one row does not stay for the next', async () => {
  const isLocked = (): boolean => editor('UnitsInStock').prop('disabled');
  await show('autoApply:true');
  grid().datagrid('options').onShowEditor = (index: number, _field: string, choice: EditorChoice) => {
    // Changes the object it is handed. If rows shared that object, the second row would be locked
    // as well.
    if (index === 0 && choice.options) choice.options.readonly = true;
    return choice;
  };
  edit(0);
  expect(isLocked()).toBe(true);
  edit(1);
  expect(isLocked()).toBe(false);
});

it('stores the 0 of a switch that stood for an empty value only when somebody has chosen it', async () => {
  const columns = [...COLUMNS.slice(0, 3), "field:'Unit',editor:{type:'switch',options:{onValue:'1',offValue:'0'}}"];
  const units = async (): Promise<unknown[]> => (await query('select Unit from Products order by ProductID')).map(({ Unit }) => Unit);
  await query('update Products set Unit = null');
  await show('autoApply:true', '', columns);
  // Only the name changes here. The switch shows "off" for the empty Unit, and saving the row must
  // not turn that into a stored 0.
  edit(0, 'a');
  edit(1);
  await idle();
  // On and off again: the switch looks as before, but now somebody has chosen the 0, so it is
  // stored.
  editor('Unit').trigger('click').trigger('click');
  end();
  await idle();
  expect([await units(), await stored()]).toEqual([[null, '0', null], START.replace('p1', 'a')]);
});

const FORMULA = `<div class="bootstrap-fieldonblur" data-options="bindingObject:'dg',columns:[{targetField:'Unit',expression:'UnitsInStock*2+ProductID'}]"></div>`;

it('begins with what formulas make of its defaults, also when it is a copy, which takes what was just typed', async () => {
  await show('autoApply:false', FORMULA, [
    COLUMNS[0],
    COLUMNS[1],
    "field:'UnitsInStock',defaultValue:'constant[5]',editor:{type:'numberbox',options:{}}",
    COLUMNS[3],
  ]);
  startControls(['fieldonblur']);
  add('new');
  // The default 5 gives 5 * 2 = 10; the new row has no ProductID yet that could add to it.
  expect(editor('Unit').val()).toBe('10');
  editor('Unit')
    .val('12')
    .get(0)
    ?.dispatchEvent(new Event('input', { bubbles: true }));
  // The value is the same 5 as before, so the formula has no reason to run again and the 12
  // entered by hand stays.
  type('UnitsInStock', 5); // told late, as by a lookup
  expect(editor('Unit').val()).toBe('12');
  edit(0);
  type('UnitsInStock', 4);
  type('ProductName', 'a');
  // Copy works on the selected row, not on the one in edit, so the first row is marked as well.
  grid().find('tbody tr').first().addClass('selected');
  press('Copy');
  // The name just typed comes along, but UnitsInStock takes its default 5 instead of the 4. Unit
  // is worked out anew as 10; with the key of the first row it would be 11.
  expect(['ProductName', 'UnitsInStock', 'Unit'].map((field) => editor(field).val())).toEqual(['a', '5', '10']);
  press('Save');
  await idle();
  const units = await query('select UnitsInStock s, Unit u from Products where ProductID in (1, 4, 5) order by ProductID');
  // The first row shows the formula with a key: 4 * 2 + 1 = 9.
  expect(units).toEqual([
    { s: 4, u: '9' },
    { s: 5, u: '10' },
    { s: 5, u: '10' },
  ]);
});

it.each<[what: string, options: string, steps: () => unknown, unsaved: boolean]>([
  ['a row that was opened and left as it was', 'autoApply:true', () => edit(0), false],
  ['a new row without an entry', 'autoApply:true', () => press('Add'), false],
  ['what is being typed', 'autoApply:true', () => edit(0, 'a'), true],
  ['a change on its way, which may be refused', 'autoApply:true', () => [edit(0, 'a'), end()], true],
  [
    'a change that the server refused',
    'autoApply:true',
    async () => [await next({ title: 'No' }), edit(0, 'a'), end(), await told('No'), await idle()],
    true,
  ],
  ['a change that waits for the user', 'autoApply:false', () => [edit(0, 'a'), end()], true],
  [
    'a change that the user has saved',
    'autoApply:false',
    async () => [edit(0, 'a'), press('Save'), await until(saves), await idle()],
    false,
  ],
])('is it unsaved? %s', async (_what, options, steps, unsaved) => {
  await show(options);
  expect(hasUnsaved()).toBe(false);
  // Steps that answer a plain list are not waited for beyond the call itself, so "a change on its
  // way" is judged before the server has answered.
  await steps();
  expect(hasUnsaved()).toBe(unsaved);
  // Lets requests that are still running finish, so that they do not reach into the next test.
  await idle();
});

it('a page that goes on when it hears that all is saved finds nothing unsaved', async () => {
  await show('autoApply:false');
  edit(0, 'a');
  const heard: boolean[] = [];
  // Asked inside the callback, because the page may leave at that very moment; a state that is
  // cleared only afterwards would be too late.
  grid().datagrid('submit', () => void heard.push(hasUnsaved()));
  await until(() => heard.length);
  expect(heard).toEqual([false]);
});

it('the box that ticks all rows is clear on the next page', async () => {
  await show('pagination:true,pageSize:2,showCheckbox:true');
  const all = $('#dg .rowcheck input');
  all.trigger('click');
  expect(grid().datagrid('getChecked')).toHaveLength(2);
  $('.pagination [value=next]').trigger('click');
  await until(() => onScreen() === '3:p3:30');
  // Both must be cleared: a box left ticked would claim that the rows of the new page are chosen,
  // while none is.
  expect([all.prop('checked'), grid().datagrid('getChecked')]).toEqual([false, []]);
});
