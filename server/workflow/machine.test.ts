// The sample flows over the wire: items move between their people, and whoever comes too late hears of it.
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../app.ts';
import { Visitor } from '../testClient.ts';

/**
 * The handler that the work lists and the workflow actions of these tests are posted to; the
 * phone's handler appears in the last test.
 */
const W = '/handler/SystemHandle_Flow.ashx';
type Item = Record<string, string>;

let server: RunningServer;
// One server serves all tests of this file. Port 0 conventionally asks the system for a free port,
// so clients take the address from server.url. The start gets a minute before the hook fails.
beforeAll(async () => {
  server = await startServer({ port: 0, testMode: true });
}, 60000);
// The question mark matters when the start has failed: server is still unset then, and closing it
// would hide the real error behind a second one.
afterAll(() => server?.close());

let people: Record<'demo' | 'anna' | 'emi', Visitor>;
// Tests share one database, so each begins with a reset. Leave 5 is inserted after it, since a
// reset in the other order could take the row away. No flow has begun for it yet, which is what
// the drafting tests need.
beforeEach(async () => {
  const demo = new Visitor(server.url);
  await demo.test('reset', { user: 'demo' });
  await demo.test('query', { sql: "INSERT INTO LEAVES VALUES (5, 2, 'Other', '2027-02-01', '2027-02-02', 'Moving house', NULL)" });
  people = { demo, anna: demo.copy(), emi: demo.copy() };
  for (const name of ['anna', 'emi'] as const) await people[name].logon(name);
});

/**
 * Type chooses the list, and the fields in more are spread last, so a test can add to the defaults
 * or override them.
 */
const list = async (who: keyof typeof people, Type: string, more = {}): Promise<Item[]> =>
  (await people[who].post(W, { Type, cordovaP: ',,,', ...more })).json<{ rows: Item[] }>().rows;
/**
 * Active and IsPVQ come after the item's own fields, so a row from a list can be passed back whole
 * without changing which action is asked for.
 */
const act = async (who: keyof typeof people, Active: string, item: object): Promise<string> => {
  const { text } = await people[who].post(W, { Type: 'Workflow', ...item, Active, IsPVQ: 'true', cordovaP: ',,,' });
  // Actions answer with plain text or with a JSON object. Objects are flattened so that both
  // compare as strings: {"Status":"Normal","Message":"Deleted."} becomes "Normal: Deleted.", and
  // refusals begin with "Exception: ".
  return text.startsWith('{') ? `${JSON.parse(text).Status}: ${JSON.parse(text).Message}` : text;
};
/**
 * Finds the item of leave 5 in one of somebody's lists, or undefined if it is not there. The
 * comparison is exact and works because the machine writes the key in one form, however the client
 * spelled it.
 */
const leave = async (who: keyof typeof people, type = 'ToDoList'): Promise<Item | undefined> =>
  (await list(who, type)).find(({ FORM_PRESENTATION }) => FORM_PRESENTATION === "LEAVE_NO='5'");
/**
 * What a form sends to begin a flow: it has no LISTID or FLOWPATH yet, so the machine looks for
 * the flow by file and for the record by its key.
 */
const record = { XomlName: 'Leave.xoml', FLOWFILENAME: 'Leave.xoml', FORM_KEYS: 'LEAVE_NO', FORM_PRESENTATION: "LEAVE_NO='5'" };

test('a request is drafted, sent, returned, corrected, approved and finished, with every step in its history', async () => {
  expect(await act('emi', 'Pause', record)).toBe('Kept as a draft.');
  expect(await leave('emi')).toMatchObject({ STATUS: 'NP', FLNAVIGATOR_MODE: '0' });
  expect(await act('emi', 'Submit', { ...record, suggest: 'Please' })).toBe('Sent to Daniel Mok: Approve leave.');
  expect(await leave('emi')).toBeUndefined();
  // All three spellings lead to the same row, and the machine rebuilds the key from that row
  // before it looks for a flow. Without that, "05" would start a second flow for leave 5.
  for (const key of ["'5'", "'05'", "'5.0'"])
    expect(await act('emi', 'Submit', { ...record, FORM_PRESENTATION: `LEAVE_NO=${key}` })).toBe(
      'Exception: This record is on its way already.',
    );

  const item = await leave('demo');
  expect(item).toMatchObject({ STATUS: 'N', FLNAVIGATOR_MODE: '1', USERNAME: 'Emi Sato', REMARK: 'Please' });
  expect(await act('demo', 'Return', { ...item, suggest: 'Which days?' })).toBe('Returned to Emi Sato: Ask for leave.');
  // The return removed the item that demo held and made a new one with another FLOWPATH, so the
  // old copy no longer finds anything.
  expect(await act('demo', 'Approve', item ?? {})).toBe('Exception: Somebody has acted on this item already.');
  const back = await leave('emi');
  expect(back).toMatchObject({ STATUS: 'NR', FLNAVIGATOR_MODE: '0' });
  await act('emi', 'Approve', back ?? {});
  expect(await act('demo', 'Approve', (await leave('demo')) ?? {})).toBe('Sent to Office: Enter in the plan.');
  // The last step is addressed to a role, and emi sees and approves it as one of its people, not
  // as the starter. No step follows, so this approval ends the flow.
  expect(await act('emi', 'Approve', (await leave('emi')) ?? {})).toBe('The flow is finished.');

  // A finished flow bars its record for the starter as well; after a rejection the starter could
  // ask again.
  for (const name of ['emi', 'demo'] as const)
    expect(await act(name, 'Submit', record)).toBe('Exception: The flow of this record is finished.');

  // Ending a flow leaves one item in mode 6, and this list finds it although nobody has to act on
  // it.
  const ended = await leave('demo', 'FlowRunOver');
  expect(ended).toMatchObject({ STATUS: 'Z', FLNAVIGATOR_MODE: '6' });
  const said = await list('emi', 'gdvHis', { dataType: 'history', LISTID: ended?.LISTID });
  // Keeping a draft leaves no remark, so the history starts with the submission. Emi's second P is
  // her corrected request: approving an item in mode 0 counts as sending, not as approving. The
  // last step writes Z in place of N.
  expect(said.map(({ USER_ID, STATUS }) => `${USER_ID} ${STATUS}`)).toEqual(['emi P', 'demo NR', 'emi P', 'demo N', 'emi Z']);
});

test('a list shows what the items of a query panel and a text beside them say', async () => {
  const whereItems = [{ field: 'FORM_PRESENT_CT', operator: '%%', value: '24157' }];
  expect(await list('demo', 'ToDoList', { whereItems })).toMatchObject([{ FORM_PRESENT_CT: 'Order 24157' }]);
  // The panel's condition and the text must both hold. Order 24157 meets the first but is no
  // leave, so nothing is left.
  expect(await list('demo', 'ToDoList', { whereItems, whereStr: "FLOW_DESC='Leave'" })).toEqual([]);
});

test('others can be asked, told, reminded and put in the place of the receiver; the sender can take an item back', async () => {
  const [order] = await list('demo', 'ToDoList', { whereStr: encodeURI("(FORM_PRESENT_CT like '%24157%')") });
  // The prefix U: marks a user; an id without a mark is taken for a role. The asked person gets an
  // item of her own under the same LISTID, while demo's item stays and names her in PLUSROLES.
  expect(await act('demo', 'Plus', { ...order, SendToIDs: 'U:emi' })).toBe('Asked Emi Sato as well.');
  expect((await list('demo', 'ToDoList')).find(({ LISTID }) => LISTID === order.LISTID)?.PLUSROLES).toBe('Emi Sato;');
  const asked = (await list('emi', 'ToDoList')).find(({ LISTID }) => LISTID === order.LISTID);
  expect(asked).toMatchObject({ STATUS: 'A', FLNAVIGATOR_MODE: '7' });
  await act('emi', 'Approve', asked ?? {});
  // Her answer removed her item, and the names were built again from those still asked, which are
  // none.
  expect((await list('demo', 'ToDoList')).find(({ LISTID }) => LISTID === order.LISTID)?.PLUSROLES).toBe('');

  // A role and a user in one list, the user marked by the ending this time. Each receiver gets a
  // separate notice, so anna can delete hers alone.
  await act('demo', 'Notify', { ...order, SendToIDs: 'OFFICE;anna:Userid' });
  const notice = (await list('anna', 'Notify')).find(({ LISTID }) => LISTID === order.LISTID);
  expect(await act('anna', 'DeleteNotify', notice ?? {})).toBe('Normal: Deleted.');

  const [late] = await list('demo', 'Delay', { Level: 0 });
  expect(late).toMatchObject({ SENDTO_ID: 'OFFICE', SENDTO_KIND: '1' });
  // Anna neither holds this item nor has a remark in its flow, so she may not pass it on.
  expect(await act('anna', 'FlowTransfer', { ...late, SENDTO_ID: 'WAREHOUSE' })).toMatch('Only those who have taken part');
  expect(await act('demo', 'Hasten', { ...late, suggest: 'Today, please' })).toBe('Office has been reminded.');
  // The item is for a role, so WAREHOUSE is looked up among the roles; a transfer can't change the
  // kind. The name sent along is only what the lists display.
  await act('demo', 'FlowTransfer', {
    LISTID: late.LISTID,
    FLOWPATH: late.FLOWPATH,
    SENDTO_ID: 'WAREHOUSE',
    SENDTO_NAME: 'Warehouse/Anna',
  });
  expect((await list('anna', 'ToDoList')).some(({ LISTID }) => LISTID === late.LISTID)).toBe(true);

  // A transfer changes the receiver but not the sender, so the item is still among those that demo
  // has sent and he can take it back from the new receiver.
  const sent = (await list('demo', 'ToDoHis')).find(({ LISTID }) => LISTID === late.LISTID);
  expect(await act('demo', 'Retake', sent ?? {})).toBe('Taken back.');
  // The reply to Preview is a file name, made from the LISTID alone, so it doesn't matter that the
  // item of this row was removed by the line before.
  const picture = await people.demo.get(`/WorkflowFiles/PreView/${await act('demo', 'Preview', sent ?? {})}`);
  expect(picture.text).toContain('Daniel Mok');
});

test('lists page, sort and search; their dialogs have choices', async () => {
  const page = await people.demo.post(W, { Type: 'ToDoList', rows: 3, page: 2, sort: 'FORM_PRESENT_CT', order: 'desc' });
  // Four items at three a page leave one for the second page. The array must match in length too,
  // so this also checks that page 2 holds a single row, the last one in descending order.
  expect(page.json()).toMatchObject({ total: 4, rows: [{ FLOW_DESC: 'Leave' }] });
  expect((await list('demo', 'ToDoList', { distinct: 'distinct%20FLOW_DESC' })).map(({ FLOW_DESC }) => FLOW_DESC)).toEqual([
    'Leave',
    'Order approval',
  ]);
  const users = await list('demo', 'lstUsersFrom', {
    dataType: 'user',
    whereStr: encodeURI("(USERS.USERID like '%n%' OR USERS.USERNAME like '%Emi%')"),
  });
  // Anna is found by the n in her id and emi by her name. The expected undefined checks that the
  // dialog's rows carry no passwords.
  expect(users.map(({ USERID, PASSWORD }) => [USERID, PASSWORD])).toEqual([
    ['anna', undefined],
    ['emi', undefined],
  ]);
  // This answer is a bare array without rows around it, so the list helper can't read it.
  const steps = await people.demo.post(W, {
    Type: 'ddlReturnStep',
    LISTID: 'F24155',
    dataType: 'userRole',
    parameters: '{}',
    cordovaP: '',
  });
  expect(steps.json<Item[]>().map(({ RERURNSTEPID }) => RERURNSTEPID)).toEqual(['Check stock', 'Enter order']);
});

test('whoever is only told of a flow reads it, tells others and deletes the notice; strangers get nothing', async () => {
  const [order] = await list('demo', 'ToDoList', { whereStr: encodeURI("(FORM_PRESENT_CT like '%24155%')") });
  // Two measures of what somebody may see of the flow: the number of remarks in its history and
  // the status of its picture. A stranger gets an empty history but a 403 for the picture.
  const said = async (who: keyof typeof people): Promise<number> => (await list(who, 'gdvHis', { LISTID: order.LISTID })).length;
  const picture = async (who: keyof typeof people): Promise<number> =>
    (await people[who].get(`/WorkflowFiles/PreView/${order.LISTID}.svg`)).status;
  expect(await act('emi', 'Notify', { LISTID: order.LISTID, SendToIDs: 'U:emi' })).toMatch('Only those who have taken part');
  expect(await act('emi', 'Preview', { LISTID: order.LISTID })).toMatch('Only those who have taken part');
  expect([await said('emi'), await picture('emi')]).toEqual([0, 403]);

  // The second "See" adds nothing, because the same sender has already told the same person the
  // same words. "And" differs, so two notices are expected from three calls.
  for (const suggest of ['See', 'See', 'And']) await act('demo', 'Notify', { ...order, SendToIDs: 'U:emi', suggest });
  const notices = (await list('emi', 'Notify')).filter(({ LISTID }) => LISTID === order.LISTID);
  expect(notices.map(({ REMARK }) => REMARK).sort()).toEqual(['And', 'See']);
  const [notice] = notices;
  // Each of these operations fetches its item through the check that turns notices away, so the
  // refusal comes before the question whose item it is. The operation is passed to expect to name
  // the failing one.
  for (const operation of ['Approve', 'Return', 'ReturnToStep', 'PlusReturnToSender', 'Reject', 'Plus', 'Hasten', 'FlowTransfer'])
    expect(await act('emi', operation, { ...notice, SendToIDs: 'U:anna', SENDTO_ID: 'anna' }), operation).toMatch('This is a notice');
  expect(await act('demo', 'Retake', notice)).toMatch('This is a notice');
  // Being told makes emi one of those whom the flow concerns. She sees the two remarks that were
  // there before: telling somebody writes none.
  expect([await said('emi'), await picture('emi')]).toEqual([2, 200]);
  expect(await act('emi', 'Notify', { ...notice, SendToIDs: 'U:anna' })).toBe('Told Anna Lindqvist.');
  expect(await act('emi', 'DeleteNotify', notice)).toBe('Normal: Deleted.');
  // The notices did not touch the step itself, so demo's first copy of the order is still valid.
  expect(await act('demo', 'Approve', order)).toBe('The flow is finished.');
});

test('what somebody has sent on is decided by others, and no item goes to nobody', async () => {
  const [order] = await list('demo', 'ToDoList', { whereStr: encodeURI("(FORM_PRESENT_CT like '%24155%')") });
  // Anna may transfer because she has taken part, but not to herself. When demo names her it is
  // refused too, which shows that she counts as the starter and not merely as whoever is asking.
  for (const who of ['anna', 'demo'] as const)
    expect(await act(who, 'FlowTransfer', { ...order, SENDTO_ID: 'anna' })).toMatch('somebody else has to decide it');
  // An unknown receiver is refused before the check on who may decide, so both ids give the same
  // kind of answer.
  for (const SENDTO_ID of ['', 'gone']) expect(await act('anna', 'FlowTransfer', { ...order, SENDTO_ID })).toMatch('There is no');
  for (const SendToIDs of ['U:gone', 'GONE']) {
    expect(await act('demo', 'Plus', { ...order, SendToIDs })).toMatch('There is no');
    expect(await act('demo', 'Notify', { ...order, SendToIDs })).toMatch('There is no');
  }
  // A file name can carry the id of a running flow, and then the same rule holds as for a LISTID.
  // The plain definition on the next line can be previewed by a stranger.
  expect(await act('emi', 'Preview', { FLOWFILENAME: `${order.LISTID}.xoml` })).toMatch('Only those who have taken part');
  expect(await act('emi', 'Preview', { FLOWFILENAME: 'Order.xoml' })).toBe('Order.svg');
  await act('demo', 'Plus', { ...order, SendToIDs: 'U:emi' });
  const asked = (await list('emi', 'ToDoList')).find(({ LISTID }) => LISTID === order.LISTID) ?? {};
  // Demo may take over the question that he put to emi, since the step was his to decide anyway.
  // Her item becomes his, and approving it counts as the answer, not as the decision.
  expect(await act('demo', 'FlowTransfer', { ...asked, SENDTO_ID: 'demo' })).toBe('ok');
  expect(await act('demo', 'Approve', asked)).toBe('Your approval has been added.');
  expect(await act('anna', 'FlowTransfer', { ...order, SENDTO_ID: 'emi' })).toBe('ok');
  // The transfer kept the FLOWPATH, so the row read at the start of the test still identifies the
  // item, now in emi's hands.
  expect(await act('emi', 'Approve', order)).toBe('The flow is finished.');
});

test('an item waits for everybody who was asked as well, and they can only answer', async () => {
  const [order] = await list('demo', 'ToDoList', { whereStr: encodeURI("(FORM_PRESENT_CT like '%24155%')") });
  const asked = async (who: keyof typeof people): Promise<Item> =>
    (await list(who, 'ToDoList')).find(({ LISTID, STATUS }) => LISTID === order.LISTID && STATUS === 'A') ?? {};
  // Two spellings of one user make one receiver, so emi gets one item and is named once.
  expect(await act('demo', 'Plus', { ...order, SendToIDs: 'U:emi;emi:Userid' })).toBe('Asked Emi Sato as well.');
  // The whole request is refused if one of its people has been asked already. Anna was therefore
  // not asked here, and the next line can still ask her.
  expect(await act('demo', 'Plus', { ...order, SendToIDs: 'U:anna;U:emi' })).toBe('Exception: Asked already: Emi Sato.');
  expect(await act('demo', 'Plus', { ...order, SendToIDs: 'U:anna' })).toBe('Asked Anna Lindqvist as well.');
  const waits = 'Exception: This still waits for Emi Sato, Anna Lindqvist.';
  for (const operation of ['Approve', 'Return', 'ReturnToStep', 'Reject']) expect(await act('demo', operation, order)).toBe(waits);
  // Anna sent this order on and could take it back otherwise; open questions hold up the sender as
  // well as the receiver.
  expect(await act('anna', 'Retake', order)).toBe(waits);

  const [emis, annas] = [await asked('emi'), await asked('anna')];
  for (const operation of ['Return', 'ReturnToStep', 'Reject'])
    expect(await act('emi', operation, emis), operation).toMatch('You were asked as well');
  expect(await act('emi', 'Plus', { ...emis, SendToIDs: 'U:demo' })).toMatch('Nobody else can be asked');
  // Demo is the sender of emi's item, but its status is A and only items with status N can be
  // taken back.
  expect(await act('demo', 'Retake', emis)).toMatch('Only what you have sent on');
  expect(await act('emi', 'Approve', emis)).toBe('Your approval has been added.');
  expect(await act('demo', 'Approve', order)).toBe('Exception: This still waits for Anna Lindqvist.');
  // Giving a question back counts as an answer too: anna is no longer waited for, and the reply
  // names whoever asked her.
  expect(await act('anna', 'PlusReturnToSender', annas)).toBe('Returned to Daniel Mok.');
  expect(await act('demo', 'PlusReturnToSender', order)).toMatch('Exception');
  expect(await act('demo', 'Approve', order)).toBe('The flow is finished.');
});

// Each row has the flow the agent is for, whether the role's own people keep the items (Y), the
// last day counted from today, and who should see the item: agent first, then the role. The item
// belongs to a leave, so the third agent does not fit it, and the fourth one's time ended
// yesterday.
test.each([
  ['*', 'Y', 1, true, true],
  ['Leave', 'N', 1, true, false],
  ['Order approval', 'N', 1, false, true],
  ['*', 'N', -1, false, true],
])(
  'an agent for "%s", alongside: %s, until in %i days, acts for the role: %s; so do its own people: %s',
  async (flow, par, days, ...may) => {
    // Moves by whole days of 86400000 ms and keeps the first ten characters of the ISO text, the
    // UTC date. The period starts nine days back, well clear of today.
    const day = (from: number) => new Date(Date.now() + from * 86400000).toISOString().slice(0, 10);
    const values = ['OFFICE', 'anna', flow, day(-9), '00:00:00', day(days), '23:59:59', par];
    await people.demo.test('query', { sql: 'INSERT INTO ROLE_AGENTS VALUES (?, ?, ?, ?, ?, ?, ?, ?)', values });
    const item = (await list('demo', 'ToDoHis')).find(({ SENDTO_ID }) => SENDTO_ID === 'OFFICE') ?? {};
    const sees = async (who: keyof typeof people) => (await list(who, 'ToDoList')).some(({ LISTID }) => LISTID === item.LISTID);
    expect([await sees('anna'), await sees('emi')]).toEqual(may);
    // Whoever does not see the item can't act on it by sending its keys either; the refusal reads
    // as if it had moved on.
    for (const [i, who] of (['anna', 'emi'] as const).entries())
      if (!may[i]) expect(await act(who, 'Approve', item)).toBe('Exception: Somebody has acted on this item already.');
    expect(await act(may[0] ? 'anna' : 'emi', 'Approve', item)).toBe('The flow is finished.');
  },
);

test.each(["USERTYPE = 'X'", "EXPIRYDATE = '2026-01-01'"])(
  'an agent with %s leaves the items to the people of the role',
  async (change) => {
    await people.demo.test('query', {
      sql: "INSERT INTO ROLE_AGENTS VALUES ('OFFICE', 'anna', '*', '2026-01-01', '00:00:00', '2199-01-01', '00:00:00', 'N')",
    });
    const count = async () => (await list('emi', 'ToDoList')).length;
    // The agent stands in place of the role, so emi sees nothing at first. This zero proves that
    // the item she sees later comes from the change to anna and was not there all along.
    expect(await count()).toBe(0);
    await people.demo.test('query', { sql: `UPDATE USERS SET ${change} WHERE USERID = 'anna'` });
    expect(await count()).toBe(1);
  },
);

test('a corrected request says so, and a reminder keeps what its sender has said', async () => {
  await act('emi', 'Submit', { ...record, suggest: 'Please' });
  const first = await leave('demo');
  // No words are sent with this reminder, so the item must keep "Please". The FLOWPATH stays too,
  // which is why first can still be returned below.
  await act('emi', 'Hasten', first ?? {});
  expect(await leave('demo')).toMatchObject({ FORM_PRESENT_CT: 'Other, 2027-02-01 to 2027-02-02', REMARK: 'Please', FLOWURGENT: '1' });
  await act('demo', 'Return', first ?? {});
  await people.demo.test('query', { sql: "UPDATE LEAVES SET TO_DATE = '2027-02-09' WHERE LEAVE_NO = 5" });
  await act('emi', 'Approve', (await leave('emi')) ?? {});
  // The text is made anew from the record for each new item, so the changed date shows without
  // anybody sending it.
  expect(await leave('demo')).toMatchObject({ FORM_PRESENT_CT: 'Other, 2027-02-01 to 2027-02-09' });
});

test('a file that goes along with an item is for those whom its flow concerns, by whatever address', async () => {
  const name = await people.emi.attach('rent.txt', 'Rent: 900');
  // Five addresses lead to the same stored file, and each must apply the same rule; a new address
  // belongs in this list.
  const addresses = ['WorkflowFiles/WorkFlow//', 'WorkflowFiles/', 'Files/', 'file?q=', 'handler/JqFileHandler.ashx?File='];
  const read = async (who: keyof typeof people): Promise<number[]> =>
    Promise.all(addresses.map(async (address) => (await people[who].get(`/${address}${name}`)).status));
  const sizeFor = async (who: keyof typeof people): Promise<unknown> =>
    (await people[who].post('/flow', { mode: 'getAttachment', value: name })).json<{ size: number }[]>()[0].size;
  await act('emi', 'Submit', { ...record, ATTACHMENTS: `${name};` });
  // "Rent: 900" has nine characters, hence the size. Anna gets 404 and a size of 0 below, just as
  // if there were no such file.
  expect([await read('demo'), await sizeFor('demo')]).toEqual([addresses.map(() => 200), 9]);
  expect([await read('anna'), await sizeFor('anna')]).toEqual([addresses.map(() => 404), 0]);
  await people.demo.test('query', { sql: "INSERT INTO LEAVES VALUES (6, 2, 'Other', '2027-03-01', '2027-03-02', '', NULL)" });
  const own = { ...record, FORM_PRESENTATION: "LEAVE_NO='6'", ATTACHMENTS: `${name};` };
  // A file that belongs to others and one that does not exist give the same message, so the answer
  // does not tell anna which it is.
  expect(await act('anna', 'Pause', own)).toBe(`Exception: There is no file "${name}".`);
  expect(await act('anna', 'Pause', { ...own, ATTACHMENTS: 'salary.pdf' })).toBe('Exception: There is no file "salary.pdf".');
  await act('demo', 'Notify', { ...(await leave('demo')), SendToIDs: 'U:anna' });
  // The notice carries the files of demo's item, and being told makes anna one of those concerned,
  // so all five addresses open for her.
  expect(await read('anna')).toEqual(addresses.map(() => 200));
});

test('what a phone does not send stays with the item: its files and its marks', async () => {
  const ATTACHMENTS = `${await people.emi.attach('boat.png')};`;
  await act('emi', 'Submit', { ...record, ATTACHMENTS, FLOWIMPORTANT: 'checked' });
  const fromPhone = async (who: keyof typeof people, active: string, fields: object): Promise<number> =>
    (await people[who].post('/handler/SystemHandle_Flow2.ashx', { type: 'Workflow', active, ...fields })).status;
  const { LISTID, FLOWPATH } = (await leave('demo')) ?? {};
  const kept = { ATTACHMENTS, FLOWIMPORTANT: '1' };
  // Neither files nor marks are sent here, yet the notice must have those of the item. Retake
  // below even goes without a FLOWPATH.
  expect(await fromPhone('demo', 'Notify', { LISTID, FLOWPATH, users: 'U:anna;' })).toBe(200);
  expect(await leave('anna', 'Notify')).toMatchObject(kept);
  expect(await fromPhone('emi', 'Retake', { LISTID, D_STEP_ID: 'Approve leave' })).toBe(200);
  const taken = await leave('emi');
  expect(taken).toMatchObject({ STATUS: 'NF', ...kept });
  // An empty ATTACHMENTS is not the same as a missing one: it takes the files away. The phone's
  // own words important and urgent win over the FLOWIMPORTANT that comes along in taken.
  expect(await fromPhone('emi', 'Approve', { ...taken, ATTACHMENTS: '', important: 'false', urgent: 'true' })).toBe(200);
  expect(await leave('demo')).toMatchObject({ ATTACHMENTS: '', FLOWIMPORTANT: '0', FLOWURGENT: '1' });
});
