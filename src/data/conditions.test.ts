/*
 * Pins the exact text that the builders in ./conditions return, down to spaces, quotes and the
 * case of AND and OR. No database runs here: tables put input beside the string it must become,
 * and one block also plays the server's percent-decoding on the result. `item` makes the WhereItem
 * rows for the list and where cases. The mock `refuse` is shared and keeps counting from test to
 * test, so a test that checks its calls has to clear it first.
 */
import { describe, expect, it, vi } from 'vitest';
import {
  allHold,
  changedSince,
  comparisonsText,
  containsText,
  entriesText,
  literalFor,
  presentationText,
  type QueryEntry,
  quotedText,
  unreadBy,
  whereText,
} from './conditions';
import type { WhereItem } from './records';

const refuse = vi.fn();
/**
 * With this one a number stands bare, `A>=5`; quotedText brings its own quoting and writes
 * `A>='5'` for the same item.
 */
const literal = literalFor('', refuse);
/** "FIELD operator value", with a data type and marks behind: "A = 5 :number", "B % x or". */
const item = (field: string, operator: string, value: unknown, more: Partial<WhereItem> = {}): WhereItem => ({
  field,
  operator,
  value,
  ...more,
});

describe('a literal', () => {
  // The columns are value, data type, the mark for N, database and result. N needs the type
  // 'string' as well as the mark, so the third row gets plain quotes. literalFor compares with
  // lower-case 'oracle' exactly, so 'Oracle' gets a quoted date. The time format comes in above 10
  // characters: '2020-01-02' has just 10, the next value 20.
  it.each<[unknown, string | undefined, boolean, string, string]>([
    ["O'Hara", 'string', false, '', "'O''Hara'"],
    ['王', 'string', true, '', "N'王'"],
    ["'; drop", undefined, true, '', "'''; drop'"],
    [null, 'string', false, '', "''"],
    ['2020/01/02', 'datetime', false, 'mssql', "'2020/01/02'"],
    ['2020/01/02', 'datetime', false, 'Oracle', "'2020/01/02'"],
    ['2020-01-02', 'datetime', false, 'oracle', "to_date('2020-01-02','yyyy-mm-dd')"],
    ["2020-01-02 03:04:05'", 'datetime', false, 'oracle', "to_date('2020-01-02 03:04:05''','yyyy-mm-dd HH24:Mi:SS')"],
    ['-12.50', 'number', false, '', '-12.50'],
    [7, 'number', false, '', '7'],
    ['0f-9A', 'guid', false, '', '0f-9A'],
  ])('of %s as %s', (value, type, wide, database, expected) => {
    refuse.mockClear();
    expect(literalFor(database, refuse)(value, type, wide)).toBe(expected);
    expect(refuse).not.toHaveBeenCalled();
  });

  // The patterns cover the whole text. Without the m flag `$` doesn't match before a final
  // newline, so '1\n' fails. '0f--' has only permitted characters and fails by the lookahead for
  // two hyphens.
  it.each([
    ['1 or 1=1', 'number'],
    ['12kg', 'number'],
    ['', 'number'],
    ['1\n', 'number'],
    ["x'--", 'guid'],
    ['0f--', 'guid'],
  ])('of %j is refused as %s, and 0 stands there', (value, type) => {
    refuse.mockClear();
    expect(literal(value, type)).toBe('0');
    expect(refuse).toHaveBeenCalledOnce();
  });
});

describe('a list of quoted conditions', () => {
  // Data types don't count here. 'like' is no operator that conditionOf knows, so that item drops
  // out, as does the empty part of 'a,,b'. A single `or` on CODE also changes the joint behind
  // NAME, which has no mark.
  it.each<[WhereItem[], string]>([
    [[], ''],
    [[item('A', '>=', 5, { dataType: 'number' }), item('NAME', '%', "O'Hara"), item('B', 'like', 1)], "A>='5' AND NAME like 'O''Hara%'"],
    [[item('NAME', '%%', 'xy'), item('CODE', 'in', 'a,,b', { or: true })], "NAME like '%xy%' OR CODE in ('a','b')"],
    [[item('A', '=', "%27 or '1'")], "A='%2527 or ''1'''"],
  ])('%j', (items, expected) => {
    expect(quotedText(items)).toBe(expected);
  });
});

// Duplicates are found by the whole text, so 'NO=1' is not swallowed by 'NO=10'. Brackets come
// only when two or more different parts remain; without them the OR inside one part would mix with
// the AND between them.
it.each([
  [['NO=1', 'NO=10'], '(NO=1) AND (NO=10)'],
  [['NO=1 OR NO=2', null, 'A=3'], '(NO=1 OR NO=2) AND (A=3)'],
  [['NO=1', '', 'NO=1'], 'NO=1'],
  [[undefined], ''],
])('what must hold in all of %j is %s', (conditions, expected) => expect(allHold(...conditions)).toBe(expected));

describe('a condition', () => {
  // Items marked `or` are collected apart and go last as one group, so CITY moves before NAME and
  // CODE though it was listed after them. ' =' with its leading space matches no operator and
  // tests nothing.
  it.each<[string, WhereItem[], string]>([
    ['', [], ''],
    ['A=1', [], '(A=1)'],
    ['', [item('A', '>=', 5, { dataType: 'number' }), item('B', '!=', 'x')], "A>=5 AND B!='x'"],
    ['', [item('NAME', '%%', 'a', { or: true }), item('CODE', '%%', 'a', { or: true })], "(NAME like '%a%' OR CODE like '%a%')"],
    ['', [item('NAME', '%', "O'Hara"), item('CODE', 'in', 'A,,B')], "NAME like 'O''Hara%' AND CODE in ('A','B')"],
    ['', [item('NAME', 'like', 'x'), item('NAME', ' =', 'x')], ''],
    [
      'A=1',
      [item('NAME', '%%', "O'Hara", { or: true }), item('CODE', '%%', "O'Hara", { or: true }), item('CITY', 'in', 'TPE,,KHH')],
      "(A=1) AND CITY in ('TPE','KHH') AND (NAME like '%O''Hara%' OR CODE like '%O''Hara%')",
    ],
  ])('from %j and %j', (whereStr, items, expected) => expect(whereText(whereStr, items, { literal })).toBe(expected));

  // Only a "%" before two hex digits, or before u and four, is encoded; '100%' and '5% off' keep
  // theirs. The wildcard counts too: before 'beta' it would be read as %be. In '%%27' the first
  // "%" is followed by "%2", so only the second changes.
  it.each<[string, string, string]>([
    ['=', '%27 or 1=1--', "'%2527 or 1=1--'"],
    ['=', '%u0027', "'%25u0027'"],
    ['=', '100%', "'100%'"],
    ['=', '5% off', "'5% off'"],
    ['%%', 'beta', "'%25beta%'"],
    ['%%', '27', "'%2527%'"],
    ['%', '%%27', "'%%2527%'"],
    ['in', '%27,b', "('%2527','b')"],
  ])('%s %s stays whole when the server decodes it', (operator, value, expected) => {
    const text = whereText('', [item('F', operator, value)], { literal });
    expect(text.replace(/^F( like | in |=)/, '')).toBe(expected);
    // One pass, which doesn't look again at what it has put in: %2527 becomes %27 and not a quote.
    const decoded = text.replace(/%u([\da-f]{4})|%([\da-f]{2})/gi, (_, wide, byte) =>
      String.fromCharCode(Number.parseInt(wide ?? byte, 16)),
    );
    expect(decoded).toContain(value.split(',')[0]);
    // A %27 that had been let through would turn into one more quote here, and the counts would
    // differ.
    expect(decoded.match(/'/g)?.length).toBe(text.match(/'/g)?.length);
  });

  it("leaves a page script's own condition as it is", () => expect(whereText("A='%27'", [], { literal })).toBe("(A='%27')"));

  it('can be worded for a server that takes it encoded', () => {
    // `contains` takes the place of keepPercent and gets the pattern with its quotes, which
    // encodeURIComponent leaves alone. `given` sees the text before its brackets are added.
    const wording = { literal, given: encodeURIComponent, contains: encodeURIComponent };
    expect(whereText('A=1', [item('B', '%%', 'x y')], wording)).toBe("(A%3D1) AND B like '%25x%20y%25'");
  });
});

it.each([
  ["ORDER_NO='A1';LINE=2", "ORDER_NO='A1' and LINE=2"],
  ["A='x;y''s; z';B='1'", "A='x;y''s; z' and B='1'"],
])("a work item's keys %s", (keys, expected) => expect(presentationText(keys)).toBe(expected));

describe('the entries of a query panel on phone pages', () => {
  const name: QueryEntry = { column: 'NAME', condition: '%%', value: "O'Neil", dataType: 'string', isNvarChar: true };
  const age: QueryEntry = { column: 'AGE', condition: '>=', value: '30' };
  // Without a data type the value's look decides: '30' stands bare, while '-1.' lacks a digit
  // after its point and is quoted, not refused. Unlike in allHold, the same condition given twice
  // stays twice.
  it.each<[string, QueryEntry[]]>([
    ["NAME like N'%O''Neil%' and AGE >= 30", [name, age]],
    ["NAME like N'%2530%'", [{ ...name, value: '30' }]], // the server decodes it once more
    ["EMP.NAME like 'a%'", [{ column: 'EMP.NAME', condition: '%', value: 'a' }]],
    ['AGE >= 30 and AGE >= 30', [age, { column: 'X', value: 'no condition' }, { ...age, value: '' }, age]],
    ["AGE = '1; DROP'", [{ ...age, condition: '=', value: '1; DROP' }]],
    ["AGE != '-1.'", [{ ...age, condition: '!=', value: '-1.' }]],
    ["D <= '2026-01-02'", [{ column: 'D', condition: '<=', value: '2026-01-02', dataType: 'datetime' }]],
    ['', [{ ...age, value: '' }]],
  ])('%s', (expected, entries) => expect(entriesText(entries, 'and')).toBe(expected));
  // The alternatives come back without brackets around them.
  it('are alternatives for a search in all fields', () =>
    expect(entriesText([{ ...name, value: 'b' }, age], 'or')).toBe("NAME like N'%b%' or AGE >= 30"));
  it('write a date as that database reads it', () =>
    expect(entriesText([{ column: 'DAY', condition: '=', dataType: 'datetime', value: '2015-08-28' }], 'or', 'oracle')).toBe(
      "DAY = to_date('2015-08-28','yyyy-mm-dd')",
    ));
});

describe('the conditions of the main page', () => {
  const log = 'm.ANNOUNCEMENT_ID NOT IN (SELECT ANNOUNCEMENT_ID FROM';
  // Without a database type the Oracle wording is used, and here 'Oracle' may have any letter
  // case. The log table's name differs between the two databases, so `log` stops before it.
  it.each([
    [changedSince('2026-01-02'), "ACCOUNT_TYPE=1 AND TO_CHAR(UPDATED_DATE,'yyyy-mm-dd')>='2026-01-02'"],
    [changedSince('2026-01-02', 'MSSQL'), "UPDATED_DATE>='2026-01-02'"],
    [
      unreadBy("o'hara", 'Oracle'),
      `((INSTR(m.SENDING_TARGET,'ALL')>0 OR INSTR(m.SENDING_TARGET,'o''hara')>0) AND ${log} APP_MT_ANNOUN_CONTACT_LOG WHERE SENDING_TARGET_ID='o''hara'))`,
    ],
    [
      unreadBy('anna', 'MSSQL'),
      `((CHARINDEX('ALL',m.SENDING_TARGET)>0 OR CHARINDEX('anna',m.SENDING_TARGET)>0) AND ${log} APP_MT_ANNOUNCEMENT_CONTACT_LOG WHERE SENDING_TARGET_ID='anna'))`,
    ],
    [containsText(['A', 'B'], "d'a"), "UPPER(A) LIKE '%D''A%' OR UPPER(B) LIKE '%D''A%'"],
    [containsText(['A'], 'Straße'), "UPPER(A) LIKE '%STRAßE%'"], // databases know no other case of "ß"
    [containsText(['A'], 'ﬁ'), "UPPER(A) LIKE '%ﬁ%' OR UPPER(A) LIKE '%FI%'"],
  ])('%s', (condition, expected) => expect(condition).toBe(expected));
});

describe('the conditions of a chart', () => {
  // "%" means "ends with" here, so the wildcard stands in front, whereas in whereText it stands
  // behind. Before 'bc' it reads as hex and is encoded, before 'x' it isn't.
  it.each([
    [[], ''],
    [[{ field: 'A', value: 5 }], "A = '5'"],
    [
      [
        { field: 'A', condition: '>=', value: "O'Hara" },
        { field: 'B', value: '' },
      ],
      "A >= 'O''Hara' and B = ''",
    ],
    [[{ field: 'A', condition: '%', value: 'bc' }], "A like '%25bc'"],
    [
      [
        { field: 'A', condition: '%', value: 'x' },
        { field: 'A', condition: '%%', value: '30%41' },
      ],
      "A like '%x' and A like '%2530%2541%'",
    ],
    // A value that can't be had shows nothing, whatever it is compared with.
    [
      [
        { field: 'A', condition: '%%', value: null },
        { field: 'B', condition: '<>' },
      ],
      "A = '' and B = ''",
    ],
  ])('%j', (items, text) => expect(comparisonsText(items)).toBe(text));
});
