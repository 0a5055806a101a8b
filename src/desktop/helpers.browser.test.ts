// The helper table of desktop pages: formats, rules, lookups, locks and reports, against the development server.
import $ from 'jquery';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../bundles/desktopkit';
import '../bundles/desktop';
import { tell } from '../../test/support/tell';
import { check } from '../kit/desktop/fields/rules';
import { findDisplayText } from './lookups';
import { page } from './page';

const CUSTOMERS = 'sBasic.Customers';
const dialogs = (): string[] =>
  $('dialog[open]')
    .get()
    .map((one) => $(one).text());

beforeEach(() => tell('reset', { user: 'demo' }));
// Messages and the address outlive a test, as all tests share one page. The button is clicked
// before the dialogs are removed, so that the message counts as closed; resetting the address
// drops the `P` that the last test adds.
afterEach(() => {
  $('dialog[open] .button-main').trigger('click'); // a message that stands isn't shown again, not even to a second try
  $('dialog').remove();
  history.replaceState(null, '', location.pathname);
});

// Values that do not fit a number format give an empty text, even markup. A pattern of question
// marks takes as many characters as it has places, so EF is dropped. YYY counts years from 1911:
// 2026 becomes 115.
test.each([
  ['N2', 1234.5, '1,234.50'],
  ['C0', 999.5, '$1,000'],
  ['N2', 'abc', ''],
  ['??-??', 'ABCDEF', 'AB-DE'],
  ['logic', '', 'false'],
  ['logic:Yes,No', 0, 'No'],
  ['YYY/M/d', '2026-03-05', '115/3/5'],
  ['yyyy/MM/dd', '', ''],
  ['N', '<b>', ''],
])('the format %s shows %j as %j', (format, value, shown) => {
  expect(page.getFormatValue.call({}, value, format, {})).toBe(shown);
});

// The column is passed as `this`, which is where the picture's height of 70 comes from. Quotes and
// spaces in file and folder names are encoded, so that a quote cannot end the attribute.
test('boxes tick for their value in any case, and pictures are as high as their column is wide', () => {
  const box = (word: string, value: unknown): boolean => $(`${page.getFormatValue.call({}, value, word)}`).is('[checked]');
  expect([box('checkbox:Y', 'Y'), box('checkbox', 'TRUE'), box('checkbox', ''), box('checkbox:Y', 'N')]).toEqual([
    true,
    true,
    false,
    false,
  ]);
  const picture = $(`${page.getFormatValue.call({ width: 70 }, 'a"b.png', 'image;folder:x y')}`);
  expect([picture.attr('height'), picture.attr('src')]).toEqual(['70', `${location.origin}/file?q=a%22b.png&f=x%20y`]);
});

// `check` answers with the message, or with an empty text when the value passes. An empty value
// passes `range`, so that rule does not make a field required. The spelling `varaible` is the one
// that the rules know.
test('rules give default values and refuse what does not fit', () => {
  sessionStorage.setItem('clientInfo', '{"user":"demo"}');
  expect(page.getDefaultValue("constant['0']")).toBe('0');
  expect(page.getDefaultValue("varaible['user']")).toBe('demo');
  expect(page.getDefaultValue("varaible['UserID']")).toBe('demo');
  expect(page.getDefaultValue("varaible['firstday']")).toMatch(/^\d{4}-\d\d-01$/);
  expect([check('minLength[5]', 'abc'), check('greater[10]', '10.5'), check('range[1,5]', '')]).toEqual([
    'Please enter at least 5 characters.',
    '',
    '',
  ]);
  // A rule that a page adds to the validatebox defaults is found by its name like the built-in
  // ones, and its own message comes back.
  $.fn.validatebox.defaults.rules.even = { validator: (value) => Number(value) % 2 === 0, message: 'odd' };
  expect([check('even', 3), check('even', 4)]).toEqual(['odd', '']);
  sessionStorage.removeItem('clientInfo');
});

// Three outcomes must stay apart: a row when the value is found, null when it is unknown or empty,
// and undefined when the lookup itself fails, as with a field that does not exist.
test('a value is looked up with the row it stands for, or told to be unknown', async () => {
  const look = (value: unknown, options: object): Promise<unknown> =>
    new Promise((found) =>
      page.getDisplayText.call(undefined, value, { remoteName: CUSTOMERS, valueField: 'CustomerID', ...options }, found),
    );
  expect(await look('ALDER', {})).toMatchObject({ CustomerID: 'ALDER' });
  expect(await look('nobody', {})).toBeNull();
  expect(await look(null, {})).toBeNull();
  expect(await look('ALDER;ANKER', { multiple: true, separator: ';' })).toHaveLength(2);
  expect(await look('ALDER', { valueField: 'NoSuchField' })).toBeUndefined();
  // Items in the markup are compared loosely: the number 2 finds the item whose value is the text
  // '2'.
  expect(await look(2, { remoteName: undefined, items: [{ value: '2', text: 'two' }] })).toEqual({ value: '2', text: 'two' });
});

// All values are asked for in the same turn, which lets them share a request. A missing row
// becomes an empty text here, and several rows are joined by commas.
test('texts that are wanted in one go come with one request, as long as the page brings no way of its own', async () => {
  const names = (values: unknown[], more = {}): Promise<unknown[]> =>
    Promise.all(
      values.map(
        (value) =>
          new Promise((done) => {
            const options = { remoteName: CUSTOMERS, valueField: 'CustomerID', ...more };
            findDisplayText(undefined, value, options, (found) =>
              done(
                [found ?? []]
                  .flat()
                  .map(({ CustomerID }) => CustomerID)
                  .join(),
              ),
            );
          }),
      ),
    );
  const { getDisplayText } = page;
  const reads = vi.spyOn(page, 'loadData');
  expect(await names(['ALDER', 'ANKER', 'NOONE'])).toEqual(['ALDER', 'ANKER', '']);
  // The spy still lets the calls through. One read serves all three names, and the second is for
  // NOONE alone.
  expect(reads).toHaveBeenCalledTimes(2); // what the first one lacks is asked for once more
  expect(await names(['ALDER,ANKER', 'ANKER'], { multiple: true })).toEqual(['ALDER,ANKER', 'ANKER']);
  // Once a page replaces `getDisplayText`, its function has to answer for each value. The former
  // one is put back below, because `page` is shared with the other tests.
  page.getDisplayText = (_value, _options, result) => result({ CustomerID: 'own' });
  expect(await names(['ALDER', 'ANKER'])).toEqual(['own', 'own']);
  page.getDisplayText = getDisplayText;
});

test('a record that has gone is told, and the page is free again', async () => {
  // The promise settles only if `addLock` calls back even though the record is gone; otherwise the
  // test would hang here.
  const row = await new Promise((found) => page.addLock(CUSTOMERS, 'CustomerID', { CustomerID: 'nobody' }, 'edit', found));
  expect(row).toBeNull();
  expect(dialogs()).toEqual([expect.stringContaining('Data is deleted, please refresh')]);
});

// Without a `P` in the address the parameters set first are not found after the address has
// changed. Those set under the new address are.
test('parameters belong to the page that was opened with them', () => {
  page.setEncryptParameters({ lost: true });
  history.replaceState(null, '', '?P=0011aabb');
  expect(page.getEncryptParameters()).toBeFalsy();
  page.setEncryptParameters({ NAVIGATOR_MODE: 1 });
  expect([page.getEncryptParameters(), page.getEncryptParameter('NAVIGATOR_MODE')]).toEqual([{ NAVIGATOR_MODE: 1 }, 1]);
  const original = { at: new Date(0), list: [{ a: 1 }] };
  const copy = page.cloneObj(original);
  // The change goes into a nested object, which a shallow copy would share with the original.
  // Functions cannot be copied and make `cloneObj` throw.
  copy.list[0].a = 2;
  expect(original.list[0].a).toBe(1);
  expect(() => page.cloneObj({ f: vi.fn() })).toThrow("Unable to copy obj! Its type isn't supported.");
});
