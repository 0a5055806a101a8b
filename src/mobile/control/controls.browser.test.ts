// The control model of phone pages, their texts, rules and lookups, without any control of theirs.
import $ from 'jquery';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, test, vi } from 'vitest';
import { tell } from '../../../test/support/tell';
import './enabling';
import { readListsAhead } from '../fields/lists';
import { page } from '../pages/helpers';
import { readAhead, textsOf } from '../server/lookups';
import { initLanguage, languageInitialized, sysmsg, sysmsgTable, textsReady } from '../texts';
import { showFailedRead, showFailure } from '../texts/messages';
import { nextNumber, type ValueRule, valuesOf } from '../values/named';
import { getSeq } from '../values/sequence';
import type { CheckedField } from '../values/validation';
import { type Kit, setKit } from './kit';
import { noteOpening } from './owners';
import { call, createControl, keepOptions, optionsOf, readMarkup, start } from './registry';
import { startControls } from './startup';

/**
 * Both the texts of opened pop-ups and the ids of disabled elements land here, in the order in
 * which they came. It is emptied before each test, so an expectation sees what its own test has
 * caused.
 */
const opened: string[] = [];
/**
 * Stands in for the page kit: just `disable` and `openPopup` leave a trace, and the rest does
 * nothing. `showLoading` still has to answer a function, since its caller ends the waiting with
 * it.
 */
const kit: Kit = {
  wayHere: () => [],
  activePage: () => document.body,
  changePage: () => undefined,
  openDocument: () => undefined,
  closeDialog: () => undefined,
  refresh: () => undefined,
  enhance: () => undefined,
  enable: () => undefined,
  disable: ({ id }) => void opened.push(id),
  openPopup: (popup) => void opened.push(popup.textContent.trim()),
  closePopup: () => undefined,
  showLoading: () => () => undefined,
};
// Has to come before any test runs, since `kit()` throws as long as none has been set.
setKit(kit);

const here = window.location.href;
const globals = window as unknown as Record<string, unknown>;

// Once for all of them: WebKit takes a hundred changes of the address in ten seconds and no more.
beforeAll(() => window.history.replaceState(null, '', '/mobile/customers.html'));
afterAll(() => window.history.replaceState(null, '', here));
// The server is reset before the test sends anything, with "demo" as its user; the value of
// `currentUser` further down rests on that name.
beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  opened.length = 0;
});
// Brings back `console.error` and `navigator.onLine` where a test has replaced them, and forgets
// the stored language and network state. `sessionStorage` is left alone, so texts kept there
// outlive their test.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
  document.body.textContent = '';
});

/** For the names that only pages have. */
const run = call as (name: string, set: JQuery, operation: string, ...given: unknown[]) => unknown;

/**
 * Counts the logged requests that hold the text anywhere in their JSON form. Quotes are escaped
 * there, so a text with double quotes in it would find nothing.
 */
const sent = async (text: string): Promise<number> =>
  (await tell<{ path: string; fields: string[][] }[]>('log')).filter((request) => JSON.stringify(request).includes(text)).length;

describe('controls', () => {
  const started: string[] = [];
  beforeEach(() => {
    started.length = 0;
    // Notes the id with the size that won: the default 1 gives way to the markup, and the markup
    // to the options of the call. So "b" is noted with 2 at its first start and with 3 at its
    // second.
    const initialize = (element: JQuery, options?: object): void => {
      started.push(`${element[0].id} ${keepOptions<{ size?: number }>(element, { size: 1 }, readMarkup(element[0]), options).size}`);
    };
    createControl('datagrid', { marker: 'tarn-datagrid', methods: { initialize, name: (set) => set[0]?.id } });
    createControl('datalist', {
      marker: 'tarn-datalist',
      fallback: 'datagrid',
      methods: { initialize, name: () => 'own', other: (_set, a, b) => a + b },
    });
  });

  it('start with a record, element by element, and answer to the names of operations', () => {
    document.body.innerHTML = `<p id="a"></p><p id="b" tarnic-options="size:2"></p>`;
    start('datalist', $('p'));
    start('datalist', $('#b'), { size: 3 });
    expect(started).toEqual(['a 1', 'b 2', 'b 3']);
    expect($('.tarn-datalist').length).toBe(2);
    // `optionsOf` hands out the kept object itself, so what is written to it is there at the next
    // reading.
    optionsOf<{ size: number }>($('#b')).size = 4;
    expect(optionsOf($('#b'))).toEqual({ size: 4 });
    // The control's own `name` goes before that of its fallback, which would answer "a". An
    // operation runs for an empty set too, and a name that nobody knows answers `undefined`
    // instead of throwing.
    expect([run('datalist', $('#a'), 'name'), run('datalist', $(), 'other', 1, 2)]).toEqual(['own', 3]);
    expect([run('datalist', $('#a'), 'none'), run('unknown', $('#a'), 'name')]).toEqual([undefined, undefined]);
  });

  it('of a new page start by themselves, but for the details; one that cannot be read is reported', () => {
    const fault = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // The first table has a call where a plain value belongs, the second names a parent, and the
    // third has `null` for it, which counts as no parent. The bad one stands first, so the last
    // one starts only if a fault doesn't end the whole round.
    document.body.innerHTML = `<table class="tarn-datagrid" id="bad" tarnic-options="size:alert(1)"></table>
      <table class="tarn-datagrid" id="detail" tarnic-options="parentObjectID:'#x'"></table>
      <table class="tarn-datagrid" id="top" tarnic-options="parentObjectID:null"></table>`;
    startControls(document.body);
    expect(started).toEqual(['top 1']);
    expect(fault.mock.calls.map(([text]) => text)).toEqual([expect.stringContaining('#bad')]);
  });
});

describe('messages', () => {
  it('are shown as text in one pop-up, whatever the server says', () => {
    for (const title of ['<b>No</b>', 'Second']) showFailure({ status: 500, responseText: `<html><title>${title}</title>` });
    // The tags survive in `textContent` only if the title went in as text; as markup it would have
    // left a bare "No".
    expect(opened).toEqual(['<b>No</b>', 'Second']);
    // The attribute selector finds all elements with this id, whereas `#errorPopup` would stop at
    // the first and hide a second pop-up.
    expect($('[id=errorPopup]').length).toBe(1);
    showFailure({ status: 0, responseText: '' });
    expect(opened.pop()).toBe('Lost Internet connection!');
  });

  it('say nothing of a read without a network', () => {
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    showFailedRead({ status: 0, responseText: '' });
    expect([opened, localStorage.getItem('onLineState')]).toEqual([[], 'false']);
  });

  it('each question answers its own step', () => {
    const answers: unknown[] = [];
    const { confirm } = ($ as unknown as { messager: { confirm(title: string, text: string, step?: (yes?: true) => void): void } })
      .messager;
    // Both questions are open before either is answered. The first OK button then belongs to "a"
    // and the last Cancel button to "b", so a step shared between them would show up as a wrong
    // name. Cancel gives `undefined`, not `false`.
    for (const name of ['a', 'b']) confirm('', name, (yes) => answers.push(name, yes));
    expect(opened).toEqual([expect.stringMatching(/^a/), expect.stringMatching(/^b/)]);
    $('.popup-ok').first().trigger('click');
    $('.popup-cancel').last().trigger('click');
    expect(answers).toEqual(['a', true, 'b', undefined]);
  });
});

describe('rules', () => {
  // The rules find these by name on `window`. `isEven` answers 0 or "1" rather than a boolean, so
  // that a rule has to go by truthiness, and `breaks` throws whenever it is called.
  Object.assign(globals, { isEven: (value: string) => (Number(value) % 2 ? 0 : '1'), breaks: () => JSON.parse('{'), five: () => 5 });
  // The columns are rule, value, its arguments, the answer and the message afterwards. Limits
  // belong to what passes: "0" against 0, and "10" in 1 to 10. A client function that is absent or
  // throws counts as a no, while an unknown rule answers `undefined`. Built-in rules write their
  // message over the field's own; client, remote and unknown ones leave "own" standing.
  test.each([
    ['greater', '0', [0], true, 'Age should be greater than 0'],
    ['greater', '-1', [0], false, 'Age should be greater than 0'],
    ['greater', 'n', ['m'], true, 'Age should be greater than m'],
    ['greater', 'abc', [5], true, 'Age should be greater than 5'],
    ['less', '12.5kg', [12], false, 'Age should be less than 12'],
    ['range', '10', [1, 10], true, 'Age is not in range(1-10)'],
    ['range', '10.5', [1, 10], false, 'Age is not in range(1-10)'],
    ['range', '2014/12/31', ['2014/01/01', '2014/02/01'], true, 'Age is not in range(2014/01/01-2014/02/01)'],
    ['range', 'x', ['', 'm'], false, 'Age is not in range(-m)'],
    ['idCard', '', undefined, true, 'Ageinput idCard is not valid.'],
    ['url', 'x', undefined, false, 'Ageinput url is not valid.'],
    ['email', 'a@b.tw', undefined, true, 'Ageinput email is not valid.'],
    ['client', '2', ['isEven'], true, 'own'],
    ['client', '3', ['isEven'], false, 'own'],
    ['client', '3', ['nowhere'], false, 'own'],
    ['client', '3', ['breaks'], false, 'own'],
    ['remote', 'NOBODY', ['checkCustomerID'], true, 'own'],
    ['remote', 'ALDER', ['checkCustomerID'], false, 'own'],
    ['other', 'x', [], undefined, 'own'],
  ])('%s: %s against %j is %s', (type, value, given, passes, message) => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // A plain object does for a field, since jQuery wraps any object. The rule writes its message
    // into it, so the message is compared after the call.
    const field: CheckedField = { caption: 'Age', validate: { message: 'own' } };
    expect(run('validate', $(field as HTMLElement), type, value, given)).toBe(passes);
    expect(field.validate?.message).toBe(message);
  });

  it('that could not be asked of the server say so; without a network nobody says no', async () => {
    const field: CheckedField = { validate: { message: 'No such customer' } };
    const passes = (): unknown => call('validate', $(field as HTMLElement), 'remote', 'NOBODY', ['checkCustomerID']);
    // The same value passes in the table above; here the page title that the server sends makes it
    // fail, and becomes the message. The answer is compared without waiting, so the rule has to
    // ask synchronously.
    await tell('next', { match: 'mode=validate', title: 'Timeout, relogon please' });
    expect([passes(), field.validate?.message]).toEqual([false, 'Timeout, relogon please']);
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    expect(passes()).toBe(true);
  });

  it('give values, all that the server knows with one request', async () => {
    // B and F are the two that need the server. The 0 of A must not be taken for a missing value,
    // and G has a type that nobody knows, so its field is left out of the result.
    const given: [string, ValueRule][] = [
      ['A', { type: 'constant', value: [0] }],
      ['B', { type: 'remote', value: ['currentUser'] }],
      ['C', { type: 'client', value: ['five'] }],
      ['D', { type: 'field', value: ['X'] }],
      ['E', { type: 'row', value: ['X'] }],
      ['F', { type: 'remote', value: ['today'] }],
      ['G', { type: 'strange', value: [1] }],
    ];
    const values = valuesOf(given, { master: { X: 'master' }, row: { X: 'row' } });
    expect(values).toEqual({ A: 0, B: 'demo', C: 5, D: 'master', E: 'row', F: expect.stringMatching(/^\d{4}/) });
    expect(await sent('/mobile/customers.aspx')).toBe(1);
    // With the request failing, B and F drop out; D and E do so because no master or row is given
    // this time. What needs neither is still there.
    await tell('next', { match: 'mode=default', status: 500 });
    expect(valuesOf(given)).toEqual({ A: 0, C: 5 });
  });

  // The highest number counts, not the last: "12A" is read as 12 and beats "0010", which makes 13,
  // while "x", empty and null are passed over. Without rows the start value comes. The result is
  // text where zeros had to be put in front, as in "011", and otherwise a number, even when 100
  // outgrows its two digits.
  test.each([
    [[], { numDig: 3, startValue: 1, step: 1 }, '001'],
    [['001', '002', '010'], { numDig: 3, startValue: 1, step: 1 }, '011'],
    [['0010', 'x', '', null, '12A'], { numDig: 1, startValue: 1, step: 1 }, 13],
    [[99], { numDig: 2, startValue: 1, step: 1 }, 100],
    [[5, 10], { startValue: 5, step: 5 }, 15],
  ])('after %j by %j comes %j', (numbers, sequence, next) => {
    const rows = numbers.map((NO) => ({ NO }));
    expect(nextNumber(rows, 'NO', sequence)).toBe(next);
  });
});

it('fields are locked by the kit, and those for files by their own control', () => {
  createControl('file', { marker: 'tarn-file', methods: { disable: (set) => opened.push(`file ${set[0].id}`) } });
  document.body.innerHTML = '<input id="a"><input id="b" class="tarn-file">';
  // One call for both inputs: each is looked at by itself, so "b" goes to the `file` control by
  // its class and "a" to the kit.
  ($('input') as unknown as { disable(): void }).disable();
  expect(opened).toEqual(['a', 'file b']);
});

describe('fields that count', () => {
  const field = (name: string): string =>
    `<input tarnic-options="field:'${name}',remoteName:'sBasic.Region',tableName:'Region',autoSeq:[{numDig:2,startValue:1,step:1}]">`;
  beforeEach(() => {
    document.body.innerHTML = `<form>${field('LINE_NO')}<input tarnic-options="field:'OTHER'"></form><table></table>`;
    // `getSeq` is given the form alone below, so the grid that it belongs to has to be noted
    // beforehand.
    noteOpening($('form')[0], { grid: $('table')[0] });
  });

  it('get their number from the server for a master, and from all its rows for a detail', async () => {
    // Takes the order with the most lines and its highest number N, so that the expected number is
    // N + 1 in two digits: 4 would give "05".
    const [{ ORDER_NO, N }] = await tell<{ ORDER_NO: number; N: number }[]>('query', {
      sql: 'SELECT ORDER_NO, MAX(LINE_NO) AS N FROM ORDER_LINES GROUP BY ORDER_NO ORDER BY COUNT(*) DESC LIMIT 1',
    });
    const source = { remoteName: 'sOrders.ORDER_LINES', tableName: 'ORDER_LINES', parentTableName: 'ORDERS', parentRow: { ORDER_NO } };
    // The default parent makes the table a detail. A `null` is not replaced by the default, so
    // `next(null)` makes it a master, whose number the server gives and which is taken as it
    // comes. After a failed read the field is left out rather than numbered from 1.
    const next = (parentObjectID: string | null = '#master'): unknown => {
      keepOptions($('table'), { parentObjectID, ...source });
      return getSeq(null, $('form'), { A: 1 });
    };
    expect(next()).toEqual({ A: 1, LINE_NO: `${N + 1}`.padStart(2, '0') });
    await tell('next', { match: 'ORDER_LINES', status: 500 });
    expect(next()).toEqual({ A: 1 });
    await tell('next', { match: 'mode=seq', text: '07' });
    expect(next(null)).toEqual({ A: 1, LINE_NO: '07' });
  });
});

it('the texts that rows look up are read once each, at the same time, and are there when cells are drawn', async () => {
  const format = 'R-sBasic.Customers-Customers-CompanyName-CustomerID';
  // Without its leading "R-" the format splits at the hyphens into remote name, table, shown field
  // and key field, in this order.
  const [remoteName, tableName, displayMember, valueMember] = format.slice(2).split('-');
  const lookup = { remoteName, tableName, displayMember, valueMember };
  const grid = document.body.appendChild(document.createElement('table'));
  // Three values but two different ones, hence two requests. The second has a quote in it and
  // finds no row; its empty text is kept as well, so drawing it asks nothing again.
  const values = ['ALDER', "O'Brien", 'ALDER'];
  await new Promise<void>((done) =>
    readAhead(
      grid,
      values.map((value) => ({ lookup, value })),
      done,
    ),
  );
  expect(await sent('jqDataHandle')).toBe(2);
  expect(page.getFormatedValue('ALDER', format)).toMatch(/^\w+/);
  expect(page.getFormatedValue("O'Brien", format)).toBe('');
  expect(await sent('jqDataHandle')).toBe(2);
  // Reading ahead for no values drops the texts of this grid, which is why the same cell then
  // costs a third request.
  await new Promise<void>((done) => readAhead(grid, [], done));
  expect(page.getFormatedValue('ALDER', format)).toMatch(/^\w+/);
  expect(await sent('jqDataHandle')).toBe(3);
});

it('texts that stand in a list of a field need no request; what the list lacks, and what comes after its failure, gets one', async () => {
  const source = { remoteName: 'sBasic.Region', tableName: 'Region' };
  const lookup = { ...source, displayMember: 'RegionDescription', valueMember: 'RegionID' };
  const grid = document.body.appendChild(document.createElement('table'));
  const readAll = async (...values: number[]): Promise<number> => {
    // Clearing the log makes each count that of one round. The list has to be asked for before the
    // lookups, which can then wait for it instead of sending their own.
    await tell('log', { clear: true });
    readListsAhead([[{ ...source, whereString: '' }, grid]]);
    const all = values.map((value) => ({ lookup, value }));
    await new Promise<void>((done) => readAhead(grid, all, done));
    expect(textsOf(grid).filter(([, text]) => text).length).toBe(2);
    return sent('jqDataHandle');
  };
  expect(await readAll(1, 2)).toBe(1);
  // One request for the list and one for 99, which it lacks. 99 gets no text from that either, so
  // the number of texts found stays at 2.
  expect(await readAll(1, 2, 99)).toBe(2);
  await tell('next', { match: 'jqDataHandle', status: 500 });
  expect(await readAll(1, 2)).toBe(2); // the list, and both together
});

// Last, since the texts stay as they were read.
describe('texts', () => {
  it('of controls come in the stored language before a page is created, and the others stay', async () => {
    createControl('logon', { marker: 'tarn-logon', methods: {}, defaults: { passwordText: 'Password', ownText: 'Own' } });
    // Taken once before any text is read: the later comparisons hold only if the texts are written
    // into this same object.
    const { defaults } = ($.fn as unknown as { logon: { defaults: object } }).logon;
    await textsReady();
    expect([languageInitialized(), await sent('sysmsg')]).toEqual([false, 0]);
    localStorage.setItem('language', 'zh-Hant');
    // A failed read leaves the defaults as they were and the language not initialized, so that the
    // next `textsReady` tries again.
    await tell('next', { match: 'sysmsg.mobile.xml', status: 500 });
    await textsReady();
    expect([languageInitialized(), defaults]).toEqual([false, { passwordText: 'Password', ownText: 'Own' }]);
    await textsReady();
    expect([languageInitialized(), defaults]).toEqual([true, { passwordText: '密碼', ownText: 'Own' }]);
    expect(sessionStorage.getItem('sysmsg.mobile.xml')).toContain('密碼'); // for the next page
    initLanguage('zh-CN');
    expect(defaults).toEqual({ passwordText: '密码', ownText: 'Own' });
  });

  it('of single messages are read once for each path', async () => {
    localStorage.setItem('language', 'zh-cn');
    const path = 'FLClientControls/FLNavigator/NavText';
    expect(sysmsgTable('getValue', path)).toMatch(/;呈送;/);
    sysmsgTable('getValue', path);
    expect(await sent('/sysmsg.xml')).toBe(1);
    expect(sysmsgTable('getValue', 'No/Such')).toBe('');
  });

  it('that the page itself computes come by their keys', async () => {
    globals.currentUrl = '/main';
    // Asking for "a" brings "b" along, and "b" is then answered from what has been kept. A key
    // that the server doesn't know gives `undefined`, unlike the empty text for an unknown path
    // above.
    await tell('next', { match: 'mode=message&keys=["a"]', text: '{"a":"A","b":"B"}' });
    expect([sysmsg('getValue', 'a'), sysmsg('getValue', 'b')]).toEqual(['A', 'B']);
    expect(sysmsg('getValue', 'c')).toBeUndefined();
    delete globals.currentUrl;
  });
});
