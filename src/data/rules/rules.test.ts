import { afterEach, describe, expect, it, vi } from 'vitest';
import { isEmail, isUrl } from './addresses';
import { dayOf, defaultValue, nextNumber } from './defaults';
import { findRule, ruleText } from './text';
import { sharedValidation, validate } from './validation';

describe('rule texts', () => {
  const table = { constant: 1, autoseq: 2, function: 3, email: 4, range: 5 };
  it.each([
    [`constant['0']`, 'constant', ['0']],
    ['constant[0]', 'constant', [0]],
    [`  autoseq['SEQ', 3 ,1,-.5]`, 'autoseq', ['SEQ', 3, 1, -0.5]],
    [`function["a\\'b\\n",'x],[y',true]`, 'function', [`a'bn`, 'x],[y', true]],
    ['email', 'email', []],
    ['range[]', 'range', []],
  ])('%s', (text, name, args) => expect(findRule(table, text)).toMatchObject({ name, args }));

  it('reads what it has written', () => {
    const args = [`O'Neill`, '"a\\b"', '],[', ''];
    expect(findRule(table, ruleText('constant', ...args))?.args).toEqual(args);
  });

  it('is nothing without a name, and refuses what is no literal', () => {
    for (const text of ['', null, '[1]', 'other(x)']) expect(findRule(table, text)).toBeUndefined();
    for (const text of ['constant[alert(1)]', 'constant[1', `constant['a' 'b']`, 'constant(1)'])
      expect(() => findRule(table, text)).toThrow();
  });
});

describe('date words', () => {
  afterEach(() => vi.useRealTimers());
  it.each([
    ['2020-02-15', 'today', '2020/02/15'],
    ['2020-02-15', 'firstday', '2020/02/01'],
    ['2020-02-15', 'lastday', '2020/02/29'],
    ['2021-03-31', 'lastdaylm', '2021/02/28'],
    ['2021-01-31', 'firstdaylm', '2020/12/01'],
    ['2021-01-31', 'firstdayty', '2021/01/01'],
    ['2021-01-31', 'lastdayty', '2021/12/31'],
    ['2021-01-31', 'firstdayly', '2020/01/01'],
    ['2021-01-31', 'lastdayly', '2020/12/31'],
    ['2021-01-31', 'UserID', undefined],
  ])('on %s %s is %s', (today, word, text) => {
    vi.useFakeTimers({ now: new Date(`${today}T12:00:00`) });
    expect(dayOf(word)).toBe(text);
  });
});

it('goes on with a sequence', () => {
  const rows = (...numbers: unknown[]) => numbers.map((SEQ) => ({ SEQ }));
  expect(nextNumber(rows('001', '002', '007'), ['SEQ', 3, 1, 1])).toBe('008');
  expect(nextNumber([], ['SEQ', 3, 1, 1])).toBe('001');
  expect(nextNumber(rows('', null, -5, 'x'), ['SEQ', 3, 1, 1])).toBe('001');
  expect(nextNumber(rows(123), ['SEQ', 2, 1, 1])).toBe('124');
});

it('gives no default for a name that the table lacks', () => {
  const rules = { constant: ([value]: unknown[]) => value };
  expect(defaultValue(rules, `variable['today']`)).toBeUndefined();
  expect(defaultValue(rules, 'toString')).toBeUndefined();
  expect(defaultValue(rules, 'constant[0]')).toBe(0);
});

const rules = sharedValidation((name) => name === 'passes');
const texts = ['Email', 'Url', 'Length', 'MinLength', 'MaxLength', 'Greater', 'Less', 'Range'].map((rule) => `validate${rule}`);
Object.assign(globalThis, { locale: Object.fromEntries(texts.map((key) => [key, `${key} {0} {1}`])) });
rules.remote = {
  validator(_value, args) {
    args[1] = 'Code exists';
    return false;
  },
  message: '{1}',
};
rules.broken = {
  validator() {
    throw new Error('no such thing');
  },
  message: 'broken {0}',
};
const check = (text: string, value: unknown, onEmpty: readonly string[] | 'all' = ['function']): string =>
  validate({ rules, onEmpty, report: () => undefined }, text, value);

describe('validation', () => {
  it.each([
    ['length[2,10]', ' ab ', ''],
    ['length[2,10]', 'a', 'validateLength 2 10'],
    ['minLength[3]', '  a', ''],
    ['maxLength[3]', 1234, 'validateMaxLength 3 {1}'],
    ['greater[10]', 9, 'validateGreater 10 {1}'],
    ['greater[10]', '10', ''],
    [`greater['2020/06/01']`, '2020/01/15', ''],
    [`less['m']`, 'apple', ''],
    [`less['m']`, 'zoo', 'validateLess m {1}'],
    ['less[10]', '12kg', 'validateLess 10 {1}'],
    [`range['',100]`, 500, ''],
    ['range[0,100]', 'abc', 'validateRange 0 100'],
    ['range[1,100]', 0, 'validateRange 1 100'],
    ['range[0,100]', 0, ''],
    ['range[1,100]', '', ''],
    [`function['fails','Code not valid']`, '', 'Code not valid'],
    [`function['fails']`, 'x', '{1}'],
    [`function['passes']`, undefined, ''],
    [`remote['check','taken']`, 'x', 'Code exists'],
    ['cid', 'x', ''],
    ['broken[1]', 'x', 'broken 1'],
    ['length[2', 'x', 'length[2'],
    ['', 'x', ''],
  ])('%s with %j: %s', (text, value, message) => expect(check(text, value)).toBe(message));

  it('runs every rule on empty values for families that want it', () => {
    expect(check('minLength[1]', '', 'all')).toBe('validateMinLength 1 {1}');
  });
});

describe('addresses', () => {
  it.each([
    ['a@b.c', true],
    ['a@b', false],
    ['a.b+c@mail.example.com.', true],
    ['a..b@mail.com', false],
    ['a@mail.c0', false],
    ['a@-mail.com', false],
    ['a@mail-.com', false],
    ['王@例子.公司', true],
    ['"a b@c\\""@mail.com', true],
    ['"a"b"@mail.com', false],
    ['@mail.com', false],
    ['a b@mail.com', false],
  ])('e-mail %s: %s', (text, valid) => expect(isEmail(text)).toBe(valid));

  it.each([
    ['http://server', false],
    ['http://a.b/', true],
    ['HTTPS://user:p%40ss@mail.example.com:8080/a//b.htm?x=1&y=/?#top', true],
    ['ftp://10.0.0.255', true],
    ['http://10.0.0.256', false],
    ['http://10.0.0.01', false],
    ['http://a.b//c', false],
    ['http://a.b/%2', false],
    ['http://a.b/c d', false],
    ['javascript://a.b/', false],
    ['http://a.b:x/', false],
  ])('web address %s: %s', (text, valid) => expect(isUrl(text)).toBe(valid));

  it('reads long texts once', () => {
    const long = 200_000;
    for (const text of [`${'a.'.repeat(long)}@`, `a@${'a-'.repeat(long)}`, `"${' '.repeat(long)}@a.b`, `http://${'a.'.repeat(long)}!`]) {
      expect([isEmail(text), isUrl(text)]).toEqual([false, false]);
    }
  });
});
