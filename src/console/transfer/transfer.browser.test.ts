// The dialogs for files and the deployment tool: what they send, and what their user reads when it goes wrong.
import $ from 'jquery';
import { beforeEach, expect, it } from 'vitest';
import { answer, idle, messages, press, resetServer, rows, sent, until } from '../../../test/support/console';
import { tell } from '../../../test/support/tell';
import { startEditor } from '../../designer/support/control';
import '../../bundles/consoletransfer';

/**
 * The tests reach the deployment tool through this global function: `DeployTable` opens it for
 * tables, `deploymenu` for pages.
 */
const commands = globalThis as unknown as { showMenu(name: string): void };
/**
 * Grows with each call of `onImportSuccess`, so an import that went wrong has to leave it at 0.
 */
let imported = 0;

beforeEach(async () => {
  $('base, dialog').remove();
  // Relative addresses resolve against the first `base` of the document, so the former one goes
  // and this one is put at the head's start.
  $('<base href="/design">').prependTo(document.head);
  await resetServer();
  imported = 0;
});

async function openFiles(type: string, menuType: string, id = ''): Promise<JQuery> {
  const element = $('<div></div>').appendTo(document.body) as unknown as JQuery;
  startEditor('importexport', element, { type, menuType, id, onImportSuccess: () => (imported += 1) });
  await idle();
  return element;
}

const isOpen = (): boolean => $('.tarn-importexport').length > 0;
const tickRow = (element: JQuery, name: string): void => void element.find(`tr:contains(${name}) .datagrid-check`).trigger('click');

/**
 * A script may not type a path into a file field, but it may hand it a `FileList`, and a
 * `DataTransfer` can build one. Setting `files` fires no event, hence the `change` by hand.
 */
function chooseFile(content: string): void {
  const chosen = new DataTransfer();
  chosen.items.add(new File([content], 'pages.json'));
  const [field] = $<HTMLInputElement>('input[type=file]').get();
  field.files = chosen.files;
  $(field).trigger('change');
}

// `Region` is ticked before the search for `cust`, and its row stays in the list although it does
// not match. The values go out in the order of the list, not in that of the ticks.
it('what is ticked goes out, also when the list shows less; without a tick nothing does', async () => {
  const element = await openFiles('export', 'table');
  press('OK');
  tickRow(element, 'Region');
  $('.field-searchbox > .field-text').val('cust').trigger('input');
  expect(rows(element)).toEqual([':Customers', ':Region']);
  tickRow(element, 'Customers');
  $('#includeData').prop('checked', false);
  await tell('next', { match: 'mode=export', status: 500, text: 'Disk full' });
  press('OK');
  await answer('Disk full');
  expect(isOpen()).toBe(true);
  press('OK');
  await until(() => !isOpen());
  // This is the request that met the full disk. Had the first OK, pressed without a tick, sent
  // anything, that would stand here instead and the fields would differ.
  const [first] = await sent('export');
  expect(Object.entries(first).map((field) => field.join('='))).toEqual([
    'mode=export',
    'values=["Customers","Region"]',
    'type=table',
    'includeData=false',
  ]);
});

// The last column says whether the dialog is still open after the message: an answer of whatever
// kind closes it, a lost one leaves it.
it.each([
  ['a refusal', { text: '{"error":"Not today"}' }, 'Not today', false],
  ['an answer that is none', { text: 'Gone home' }, 'Gone home', false],
  ['a request too large', { status: 413, text: 'Too large' }, 'Too large', false],
  ['no answer', { lose: true }, 'may have been saved', true],
])('an import tells of %s', async (_what, order, message, stays) => {
  await openFiles('import', 'client');
  // No file is chosen yet, so this press has to send nothing: the list of requests at the end
  // holds exactly one.
  press('OK');
  chooseFile('{}');
  await tell('next', { match: 'mode=import', ...order });
  press('OK');
  await answer(message);
  expect([isOpen(), imported]).toEqual([stays, 0]);
  expect(await sent('import')).toMatchObject([{ mode: 'import', menuType: 'client', table: '', file: 'pages.json' }]);
});

const copies = (): JQuery => $('.tarn-deploy .region-west');
const targets = (): JQuery => $('.tarn-deploy .region-east');
const captions = (side: JQuery): string =>
  side
    .find('.tree-node:visible')
    .get()
    .map((line) => line.textContent)
    .join(' ');
/**
 * Looks at the source alone, since the target's tree is started without checkboxes.
 */
const tickNode = (name: string): void => void copies().find(`.tree-node:contains(${name}) > input`).first().trigger('click');

// Five presses of `>` make five requests, the two cancelled questions included. The second and the
// last are looked at: the first copy that succeeds, and that of the system's tables.
it('tables of the system go alone and with their rows; a failed copy is told, and the target shows what has come', async () => {
  commands.showMenu('DeployTable');
  // `System Table` follows at the source because the chosen database is the system's own; the
  // target's tree is built without that folder.
  await until(() => captions(copies()) === 'Tables System Table' && captions(targets()) === 'Tables');
  // The folder is still closed, and ticking it opens it, which is how `Region` comes into view.
  tickNode('Tables');
  await until(() => captions(copies()).includes('Region'));
  await tell('next', { match: 'mode=deploy', status: 500, text: 'Not now' });
  press('>');
  await answer('Not now');
  press('>');
  await until(() => captions(targets()).includes('Region'));
  press('>');
  await answer('Overwrite it', 'Cancel');
  $('#deployData').trigger('click');
  press('>');
  await answer('take the place of all that are there', 'Cancel');
  // The box is off again, yet the last request has to carry `includeData` as `true`, for the
  // system's tables take their rows along.
  $('#deployData').trigger('click');
  tickNode('System Table');
  press('>');
  await until(async () => (await sent('deploy')).length === 5);
  const [, first, , , second] = await sent('deploy');
  expect(first).toMatchObject({ deployType: 'table', from: 'DW_CRUD', to: 'DW_ARCHIVE', includeData: 'false' });
  expect(JSON.parse(first.pages)).toContainEqual({ id: 'Region', type: 'table' });
  expect([second.includeData, JSON.parse(second.pages)[0]]).toEqual(['true', { id: 'USERS', type: 'table' }]);
  await idle();
  expect(messages()).toBe('');
});

it('a failed list and a failed tree are told; source and target have to differ', async () => {
  await tell('next', { match: 'type=solution', status: 500, text: 'No list' });
  commands.showMenu('deploymenu');
  await answer('No list');
  await until(() => $('.tarn-deploy .tree-node').length); // the other side
  press('OK', $('.tarn-deploy'));
  await tell('next', { match: 'mode=getBySolution', status: 500, text: 'No tree' });
  commands.showMenu('deploymenu');
  await answer('No tree');
  await until(() => $('.tarn-deploy .notice button').length === 1);
  $('.tarn-deploy .notice button').trigger('click');
  await until(() => captions(copies()) === 'Server modules Desktop pages Responsive pages Alternate pages Reports');
  targets().find('.field-text').trigger('click');
  await until(() => $('[role=option]').length);
  $('[role=option]:contains(Harbour)').trigger('click');
  // Harbour now stands on both sides. The message says that source and target cannot be the same,
  // and no copy may have been sent.
  press('>');
  await answer('來源和目的不能相同');
  expect(await sent('deploy')).toEqual([]);
});
