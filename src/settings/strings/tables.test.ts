/*
 * Holds the language tables to what their callers rely on: equal keys and placeholders, texts that
 * can be joined, extra texts outside the listing, and the choice of a table by tag. The tables are
 * shared objects made once at import, so the tests only read them.
 */
import { expect, test, vi } from 'vitest';
import { sharedValidation } from '../../data/rules/validation';
import { choose, english, simplified, standardEdition, traditional, traditionalEdition } from './tables';

/**
 * Sorted, because a translation may name them in another order: "{1} of {0}" and "{0} of {1}" both
 * give "{0},{1}". A placeholder used twice counts twice.
 */
const placeholders = (text?: string) =>
  text
    ?.match(/\{\d\}/g)
    ?.sort()
    .join() ?? '';

test('the three languages hold the same 325 keys with the same placeholders', () => {
  const keys = Object.keys(english);
  expect(keys).toHaveLength(325);
  for (const table of [traditional, simplified]) {
    // Arrays are compared in order, so the keys must also follow the same sequence in each
    // language file. The extra texts don't show up here, being defined as not enumerable.
    expect(Object.keys(table)).toEqual(keys);
    expect(keys.filter((key) => placeholders(table[key]) !== placeholders(english[key]))).toEqual([]);
  }
  expect(keys.filter((key) => key !== 'digits' && ![english, traditional, simplified].every((table) => table[key]))).toEqual([]);
});

test('texts joined without separators read as words', () => {
  const join = (texts: typeof english, ...keys: string[]) => keys.map((key) => texts[key]).join('');
  for (const [keys, expected] of [
    ['change password', 'Change Password '],
    ['confirm new password', 'Confirm to New Password '],
    ['password change success', 'Password Change Successfully '],
    ['confirm batch activate', 'Confirm to Batch Activate '],
    ['workflow data create success', 'Workflow Data Create Successfully '],
    ['start datetime', 'Start Datetime '],
  ]) {
    // English texts carry their own closing space, as in "Change " + "Password "; the Chinese ones
    // must have none.
    expect(join(english, ...keys.split(' '))).toBe(expected);
    expect(join(traditional, ...keys.split(' '))).not.toMatch(/\s/);
    expect(join(simplified, ...keys.split(' '))).not.toMatch(/\s/);
  }
  expect(`3${english.days}4${english.hour}`).toBe('3 Day 4 Hour ');
});

test('extra texts are found by key, also by callers that test for the key first, and stand outside the listed ones', () => {
  for (const table of [english, traditional, simplified]) {
    for (const key of ['massage', 'openAutoQuery', 'priview', 'return', 'approving', 'rejected']) {
      expect(table.hasOwnProperty(key) && table[key]).toBeTruthy();
    }
  }
  expect(english.digits).toBe('');
  expect(english.delete).toBeUndefined();
});

test.each([
  ['English', english],
  ['Traditional Chinese', traditional],
  ['Simplified Chinese', simplified],
])('%s has words for each check that a value can fail; without any it would pass', (_, locale) => {
  // Set before the rules are made and their messages read, so that these come from the table under
  // test.
  vi.stubGlobal('locale', locale);
  for (const [name, rule] of Object.entries(sharedValidation(() => false))) expect(rule?.message, name).toBeTruthy();
});

test('language tags', () => {
  const chosen = { 'zh-hant-hk': traditional, 'zh-cmn-hant-tw': traditional, 'zh-tw': traditional };
  const all = { ...chosen, 'zh-hans-sg': simplified, 'zh-cn': simplified, 'zh-cmn-hans': simplified };
  for (const [tag, texts] of Object.entries(all)) expect(choose(standardEdition, tag), tag).toBe(texts);
  // Prefixes are compared with case, so "zh-TW" chooses nothing; "zh" is shorter than any prefix.
  for (const tag of ['zh-hk', 'zh-sg', 'zh', 'en-us', 'zh-TW']) expect(choose(standardEdition, tag), tag).toBeUndefined();
});

test('the edition that starts in Traditional Chinese chooses English by its tag and has no address book', () => {
  const edition = traditionalEdition();
  expect(edition.start.ok).toBe('確定');
  expect(choose(edition, 'en-gb')?.ok).toBe('OK ');
  expect(choose(edition, 'zh-hans')?.ok).toBe('确定');
  expect(choose(edition, 'zh-tw')).toBeUndefined();
  // 325 keys less the six of the address book.
  expect(Object.keys(edition.start)).toHaveLength(319);
  expect(edition.start.FullName).toBeUndefined();
  // The reduced tables are copies; the shared one keeps its address book.
  expect(traditional.FullName).toBe('姓名');
});
