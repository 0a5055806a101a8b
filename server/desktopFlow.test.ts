// Work items as desktop pages send them: the same items, and the same history, as those of the other clients.
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type RunningServer, startServer } from './app.ts';
import { Visitor } from './testClient.ts';

type Item = Record<string, string>;

let server: RunningServer;
// Port 0 lets the system pick a free port, which server.url then carries. Starting may take up to
// a minute before the hook fails.
beforeAll(async () => {
  server = await startServer({ port: 0, testMode: true });
}, 60000);
// If the start failed there is no server, and the question mark keeps this hook from adding an
// error of its own.
afterAll(() => server?.close());

let people: Record<'demo' | 'emi', Visitor>;
// Both tests start from the same data. The leave with number 5 goes in after the reset, and emi
// logs on through a copy, so that demo's visitor stays demo.
beforeEach(async () => {
  const demo = new Visitor(server.url);
  await demo.test('reset', { user: 'demo' });
  await demo.test('query', { sql: "INSERT INTO LEAVES VALUES (5, 2, 'Other', '2027-02-01', '2027-02-02', 'Moving house', NULL)" });
  people = { demo, emi: demo.copy() };
  await people.emi.logon('emi');
});

const ask = async <T = Item[]>(who: keyof typeof people, mode: string, fields: object): Promise<T> =>
  (await people[who].post('/flow', { mode, ...fields })).json() as T;
/**
 * Operation comes after the item's fields, so a row that the server sent can be passed back whole
 * without changing which operation runs.
 */
const act = (who: keyof typeof people, Operation: string, item?: object): Promise<Item & { Row: Item }> =>
  ask(who, 'callMethod', { parameters: { ...item, Operation } });
/** As the framed pages and the phone read their lists. */
const list = async (who: keyof typeof people, Type: string, more = {}): Promise<Item[]> =>
  (await people[who].post('/handler/SystemHandle_Flow.ashx', { Type, cordovaP: '', ...more })).json<{ rows: Item[] }>().rows;
/**
 * Undefined when the leave isn't waiting for this person.
 */
const leave = async (who: keyof typeof people): Promise<Item | undefined> =>
  (await list(who, 'ToDoList')).find(({ FORM_PRESENTATION }) => FORM_PRESENTATION === "LEAVE_NO='5'");

const record = { FLOWFILENAME: 'Leave.xoml', FORM_KEYS: 'LEAVE_NO', FORM_PRESENTATION: "LEAVE_NO='5'" };

test('a draft of the desktop goes on its way, is returned by another client, and comes back with its files', async () => {
  // Row is split off from the answer: the draft is sent back below as the item to approve, while
  // the rest holds the status.
  const { Row: draft, ...paused } = await act('emi', 'Pause', record);
  expect([paused.Status, draft.STATUS, draft.FLNAVIGATOR_MODE]).toEqual(['Normal', 'NP', '0']);
  const names = [await people.emi.attach('a.pdf'), await people.emi.attach('b.png')];
  expect(await act('emi', 'Approve', { ...draft, Remark: 'Please', ATTACHMENTS: names.join(';') })).toEqual({
    Status: 'Normal',
    Message: 'Sent to Daniel Mok: Approve leave.',
  });
  // The record already has a flow, so a second start is refused with a status in the answer.
  expect(await act('emi', 'Submit', record)).toEqual({ Status: 'Exception', Message: 'This record is on its way already.' });

  // Kept from before the return, because its LISTID is needed for the history at the end.
  const item = await leave('demo');
  // Names sent as "a;b" come back in the list as "a;b;".
  expect(item).toMatchObject({ REMARK: 'Please', ATTACHMENTS: `${names.join(';')};` });
  // Goes through the other clients' address, where the remark is called suggest, while the steps
  // around it use /flow. Both must move the same item.
  await people.demo.post('/handler/SystemHandle_Flow.ashx', { Type: 'Workflow', Active: 'Return', ...item, suggest: 'Which days?' });
  await act('emi', 'Approve', await leave('emi'));

  // Oldest first: sent, returned, sent again. The last step has no remark, so trim takes off the
  // space left at its end.
  const said = await ask('demo', 'getFlowData', { dataType: 'history', value: item?.LISTID });
  expect(said.map(({ USERNAME, STATUS, REMARK }) => `${USERNAME} ${STATUS} ${REMARK}`.trim())).toEqual([
    'Emi Sato P Please',
    'Daniel Mok NR Which days?',
    'Emi Sato P',
  ]);
  expect(`${said[0].UPDATE_DATE} ${said[0].UPDATE_TIME}`).toMatch(/^\d{4}\/\d\d\/\d\d \d\d:\d\d:\d\d$/);
});

test('dialogs get their choices, and the picture of a flow as a file', async () => {
  // encodeURI turns '%24155%' into '%2524155%25'. Without it, decoding would read the %24 as a
  // dollar sign and the condition would look for something else.
  const [order] = await list('demo', 'ToDoList', { whereStr: encodeURI("(FORM_PRESENT_CT like '%24155%')") });
  await act('demo', 'Notify', { ...order, SendToIDs: 'OFFICE;emi:userid' });
  expect(await ask('demo', 'getFlowPath', { parameters: order })).toEqual([{ value: 'Check stock' }, { value: 'Enter order' }]);
  // Entries carry either a GROUPID or a USERID, so one function lists roles and users alike.
  const names = async (dataType: string, more = {}): Promise<string> =>
    (await ask('demo', 'getFlowData', { dataType, ...more })).map(({ GROUPID, USERID }) => GROUPID ?? USERID).join(' ');
  // The searches ignore case, and 'SATO' finds emi by the person's name, not by the id.
  expect([await names('userRole'), await names('role', { value: 'ware' }), await names('user', { value: 'SATO' })]).toEqual([
    'SALES',
    'WAREHOUSE',
    'emi',
  ]);
  // The same File name serves twice: as the address of the picture and as the name of an
  // attachment.
  const { File } = await act('demo', 'Preview', order);
  expect((await people.demo.get(`/file?q=${File}&n=flow`)).text).toContain('Check stock');
  const [file] = await ask('demo', 'getAttachment', { value: File });
  expect(file).toEqual({ name: File, size: expect.any(Number) });
  expect(await ask('demo', 'getAttachment', { value: '' })).toEqual([]);
});
