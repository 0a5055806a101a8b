// A code is typed, and the row is saved before the lookup has answered: what belongs to the code is stored with it.
import $ from 'jquery';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { edit, end, grid, idle, press, query, requests, reset, START, saves, show, stored, until } from '../../test/support/grid';
import { type } from '../../test/support/keys';
import { answered, arrived, hold, release, tell } from '../../test/support/tell';
import './fileupload';
import './refval';

/**
 * A found region fills two neighbours of the code: its description goes to ProductName and its
 * number to UnitsInStock. With the descriptions set before each test, code 3 gives "r3" and 3,
 * written "r3:3" in the expected outcomes.
 */
const LOOKUP = `remoteName:'sBasic.Region',valueField:'RegionID',textField:'RegionDescription',
  columnMatchs:[{sourceField:'RegionDescription',targetField:'ProductName'},{sourceField:'RegionID',targetField:'UnitsInStock'}]`;
/**
 * Unit stands last so that the tests with a file can cut it off with `slice(0, 3)` and have a grid
 * without a lookup.
 */
const COLUMNS = [
  "field:'ProductID'",
  "field:'ProductName',title:'Name',required:true",
  "field:'UnitsInStock'",
  `field:'Unit',editor:{type:'refval',options:{${LOOKUP}}}`,
];
/**
 * The inserted text closes the `class` attribute and opens `data-options`, which the template's
 * own quote then closes. The quotes must stay balanced this way, since the file tests cut this
 * piece out again.
 */
const FIELDS = ['ProductID', 'ProductName', 'UnitsInStock', 'Unit'].map((name) => {
  const lookup = name === 'Unit' ? ` bootstrap-refval" data-options="${LOOKUP}` : '';
  return `<div><label class="form-field" data-options="field:'${name}'">${name}</label></div>
    <div class="form-editor"><input type="text" name="${name}" class="form-control${lookup}"></div>`;
});
const FORM = `<div id="df" class="bootstrap-form modal" data-options="remoteName:'sBasic.Products'"><div class="modal-dialog"><div class="modal-content">
  <div class="modal-body">${FIELDS.join('')}</div><button class="form-submit"></button><button class="form-close"></button></div></div></div>`;

beforeEach(async () => {
  await reset();
  await query("update Region set RegionDescription = 'r' || RegionID");
});

const REGION = 'TableName=Region';
/**
 * Looked up anew at each use, because the field is either in the row being edited or in the open
 * form, and both come and go.
 */
const unit = (): JQuery => $('.in-edit [data-field=Unit] input, #df.in [name=Unit]').first();
const enter = (): void => void unit().trigger($.Event('keydown', { key: 'Enter' }));

/** Types a code into the lookup field without leaving it. */
function code(text: string): void {
  // Setting the value by script fires no change event, so the control learns of the new code only
  // from what the test does next.
  unit().get(0)?.focus();
  unit().val(text);
}

const typeBeside = (text: string): void => void $('.in-edit [data-field=UnitsInStock] input').val(text);

// The last two values are the name and stock expected for the first product and the number of
// saves. Where 7 is typed while the lookup is on its way, the late answer fills the name but
// leaves the 7, hence "r3:7". Escape gives up the edit, so "p1:10" stays and nothing is saved.
it.each<[what: string, options: string, leave: () => unknown, name: string, count: number]>([
  ['the enter key', 'autoApply:true', enter, 'r3:3', 1],
  ['a press on another row', 'autoApply:true', () => edit(1), 'r3:3', 1],
  ['the enter key, after a change beside it', 'autoApply:true', () => [unit().trigger('blur'), typeBeside('7'), enter()], 'r3:7', 1],
  ['a press on Save', 'autoApply:false', () => [press('Save'), press('Save')], 'r3:3', 1],
  ['the end of the edit, then a press on Save', 'autoApply:false', () => [end(), press('Save')], 'r3:3', 1],
  ['the escape key while it waits', 'autoApply:true', () => [enter(), unit().trigger($.Event('keydown', { key: 'Escape' }))], 'p1:10', 0],
])('a row of a grid waits for its lookup: %s', async (_what, options, leave, name, count) => {
  await show(options, '', COLUMNS);
  edit(0);
  await answered(); // also the lookup of the row's own code
  // Set after the lookup of the row's own code has been answered; otherwise that one would be held
  // instead of the lookup of 3.
  await hold(REGION);
  code('3');
  leave();
  // The held request has to reach the server first, or zero saves would only show that nothing had
  // happened yet.
  await arrived();
  expect(await saves()).toBe(0);
  await release();
  const outcome = async (): Promise<void> => expect([await stored(), await saves()]).toEqual([START.replace('p1:10', name), count]);
  await vi.waitFor(outcome);
  await answered();
  await idle();
  await outcome(); // and nothing follows
});

it.each<[what: string, answer: object, type: () => unknown, name: string]>([
  ['stores what the row brings', {}, () => code('3'), 'r3:3'],
  ['takes the last of several codes', {}, () => [code('3'), unit().trigger('blur'), code('4')], 'r4:4'],
  ['asks again when the lookup fails', { title: 'Busy' }, () => code('3'), 'r3:3'],
])('a form waits for its lookup, is saved once, and %s', async (_what, answer, type, name) => {
  await show("autoApply:true,editForm:'df'", FORM, COLUMNS);
  $('#df [name=Unit]').refval($.parseOptions($('#df [name=Unit]')));
  edit(0);
  await until(() => $('#df').hasClass('in'));
  await answered(REGION); // the lookup of the row's own code
  await hold(REGION, answer);
  type();
  // Two presses while the lookup is held must end in a single save.
  for (let i = 0; i < 2; i++) $('#df .form-submit').get(0)?.click();
  // While it waits the form takes no input, so the record can't change between the press and the
  // save.
  expect($('#df .modal-body').prop('inert')).toBe(true);
  await release();
  await until(() => !$('#df').hasClass('in'));
  expect([await stored(), await saves()]).toEqual([START.replace('p1:10', name), 1]);
});

it('a form that is closed while it waits saves nothing, then or later', async () => {
  await show("autoApply:true,editForm:'df'", FORM, COLUMNS);
  $('#df [name=Unit]').refval($.parseOptions($('#df [name=Unit]')));
  edit(0);
  await until(() => $('#df').hasClass('in'));
  await hold(REGION);
  code('3');
  $('#df').form('submit');
  $('#df').form('close');
  // The same form now shows the second record when the answer for 3 arrives. Its name must still
  // be "p2": a late answer may not write into another record.
  grid().datagrid('edit_row', 1);
  await release();
  await answered(REGION);
  expect([$('#df [name=ProductName]').val(), $('#df [inert]').length, await stored(), await saves()]).toEqual(['p2', 0, START, 0]);
});

/**
 * The keys are part of the test titles, and `save` and the count of lookups also compare them, so
 * a changed wording must be changed there too.
 */
const forms = { 'a row of a grid': 'autoApply:true', 'a form': "autoApply:true,editForm:'df'" };
const beside = (field: string): JQuery => $(`.in-edit [data-field=${field}] input, #df.in [name=${field}]`).first();
const enterBeside = (field: string, text: string): void => void type(beside(field).trigger('focus'), text);
const told = (): string => $('.modal.in [id=modal-title], #df.in .form-message').text();

describe.each(Object.entries(forms))('%s whose lookup fails or finds nothing', (place, options) => {
  const save = async (): Promise<void> => {
    if (place === 'a form') $('#df .form-submit')[0].click();
    else {
      // The message of an earlier attempt has to be gone before the enter key can reach the row
      // again.
      await vi.waitFor(() => expect($('#alertModal').length).toBe(0));
      enter();
    }
  };
  it.each([
    ['Tab and then', true, { title: 'Busy' }],
    ['Tab and then', true, { text: '[]' }],
    ['at once by', false, { lose: true }],
  ])('is tried again, and not saved with what belongs to the former code, ended by %s OK or Enter', async (_way, leaves, answer) => {
    await show(options, FORM, COLUMNS);
    $('#df [name=Unit]').refval($.parseOptions($('#df [name=Unit]')));
    edit(0);
    await until(() => unit().length);
    await answered(REGION);
    // While a form reads its record again the keyboard leaves the field, and that looks once more, unless the record comes at once.
    const times = place === 'a form' && !leaves ? 3 : 2;
    // Gives the prepared answer to that many lookups of Region, so the new try made on saving
    // fails as well.
    await tell('next', { match: REGION, times, ...answer });
    code('3');
    if (leaves) {
      unit().trigger('change').trigger('blur');
      await answered(REGION, 2);
    }
    await save();
    await until(told);
    // The grid names the column by its title, "Name", the form by its label, "ProductName".
    expect(told()).toMatch(/- What belongs to this could not be looked up.*: (Product)?Name, UnitsInStock/);
    const asked = await requests('TableName', 'Region'); // with that of the row's own code
    // Three are the lookup of the row's own code and two vain ones for 3; the form that is saved
    // at once may make one more.
    expect([asked, await saves()]).toEqual([times === 3 ? expect.toBeOneOf([3, 4]) : 3, 0]);
    if (place !== 'a form') $('#alertModal .btn')[0].click();
    // One of the two is not enough, and stays whatever is found by then.
    enterBeside('UnitsInStock', '7');
    if (!leaves) {
      await tell('next', { match: REGION, title: 'Busy' });
      enterBeside('ProductName', 'mine');
    }
    await save();
    await until(saves);
    await idle();
    // After leaving the field only the stock was typed, and the next lookup succeeds: the name
    // comes from it and the 7 stays. In the other case the lookup fails again, but both values
    // were typed by hand, which is enough to save "mine:7".
    expect(await stored()).toBe(START.replace('p1:10', leaves ? 'r3:7' : 'mine:7'));
    expect((await query('select Unit from Products where ProductID = 1'))[0].Unit).toBe('3');
  });
});

function upload(): void {
  // Swallows the one click that would open the browser's file chooser, which a test can't operate.
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementationOnce(() => undefined);
  $.submitFile($('#df [name=Unit]'));
  // A script can't build a list of files directly; a `DataTransfer` supplies one that the input
  // accepts.
  const files = new DataTransfer();
  files.items.add(new File(['x'], 'order.txt'));
  const [input] = $<HTMLInputElement>('.upload-form input' as never)
    .get()
    .slice(-1);
  input.files = files.files;
  // Assigning `files` fires no event, so the upload has to be started by hand.
  input.dispatchEvent(new Event('change', { bubbles: true }));
}

it.each([
  ['is refused', { title: 'Disk full' }],
  ['gets lost', { lose: true }],
])(
  'a record does not go out without its file when that %s on its way; without another one it is saved as it was',
  async (_what, answer) => {
    const alert = vi.spyOn(window, 'alert').mockImplementation(() => undefined);
    // The pattern stops just before the closing quote of `data-options`, which then closes
    // `class`; Unit is left as a plain field for the file.
    await show("autoApply:true,editForm:'df'", FORM.replace(/ bootstrap-refval" data-options="[^"]*/, ''), COLUMNS.slice(0, 3));
    $('#df [name=Unit]').fileupload({});
    edit(0);
    await until(() => $('#df').hasClass('in'));
    await hold('file_upload', answer);
    upload();
    $('#df [name=ProductName]').val('typed').trigger('change');
    $('#df .form-submit')[0].click();
    await release();
    // The form is released when the upload has failed, so that the user can go on with the same
    // record.
    await until(() => !$('#df [inert]').length);
    await answered();
    expect([alert.mock.calls.length, $('#df').hasClass('in'), await saves()]).toEqual([1, true, 0]);
    $('#df .form-submit')[0].click();
    await until(() => !$('#df').hasClass('in'));
    expect(await stored()).toBe(START.replace('p1', 'typed'));
    alert.mockRestore();
  },
);

it('a record waits for its own file alone, not for that of the one before', async () => {
  const alert = vi.spyOn(window, 'alert').mockImplementation(() => undefined);
  await show("autoApply:true,editForm:'df'", FORM.replace(/ bootstrap-refval" data-options="[^"]*/, ''), COLUMNS.slice(0, 3));
  $('#df [name=Unit]').fileupload({});
  edit(0);
  await until(() => $('#df').hasClass('in'));
  await hold('file_upload', { title: 'Disk full' });
  upload();
  await arrived();
  $('#df').form('close');
  await until(() => !$('#df').hasClass('in'));
  edit(1);
  await until(() => $('#df').hasClass('in'));
  $('#df [name=ProductName]').val('typed').trigger('change');
  $('#df .form-submit')[0].click();
  // The first record's upload is still held at this point, so the form can close only if the
  // second record didn't wait for it.
  await until(() => !$('#df').hasClass('in'));
  expect(await stored()).toBe(START.replace('p2', 'typed'));
  await release();
  // The failure of the first upload is still reported, and the spy has to stay until then, or a
  // real alert would open.
  await until(() => alert.mock.calls.length);
  alert.mockRestore();
});
