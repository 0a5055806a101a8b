/*
 * Checks how a link's values become key text, and how that text and a target become the address of
 * a page. Both functions are called with plain values, so no document or server is needed.
 */
import { describe, expect, test } from 'vitest';
import { addressFor, keysFor, type Target } from './target';

const value = (...values: unknown[]) => values.map((one) => ({ field: 'ROW', value: one }));
const target = (more: Partial<Target>): Target => ({ remoteName: 's.A&B', tableName: 'A B', ...more });

describe('the keys of what a link leads to', () => {
  const keyFields = [{ field: 'A' }, { field: 'B' }];
  // Values pair with fields by position: a third value is dropped, a missing second one leaves `B`
  // out, and null stays as an empty text.
  test.each([
    [value(1, 2), "A='1';B='2'"],
    [value("O'Hara; Sons", null), "A='O''Hara; Sons';B=''"],
    [value(1, 2, 3), "A='1';B='2'"],
    [value('1'), "A='1'"],
    [[], ''],
  ])('%j: %s', (values, keys) => expect(keysFor(target({ keyFields }), values)).toBe(keys));
});

const QUERY = '?DRILLDOWN=true&REMOTENAME=s.A%26B&TABLENAME=A%20B&DRILLDOWN_KEYFIELD=';
// A web form is put behind the base address, a mobile form stays relative and ends in `.html`. The
// developer's prefix goes before the last path segment only.
test.each([
  ['mobileform', '~/Orders/Entry', '', '../Orders/Entry.html'],
  ['webform', '~/Orders/Entry', '', 'http://x.test/site/../Orders/Entry.aspx'],
  ['webform', 'Orders.aspx', '', 'http://x.test/site/Orders.aspx'],
  ['mobileform', 'Orders.aspx', 'D1', 'SD_D1_Orders.html'],
  ['mobileform', '~/Orders/Entry', 'D1', '../Orders/SD_D1_Entry.html'],
])('%s %s of developer "%s": %s', (drillStyle, formName, developer, page) =>
  expect(addressFor(target({ drillStyle, formName }), "A='1'", 'http://x.test/site', developer)).toBe(`${page}${QUERY}A%3D'1'`),
);

test.each([
  { drillStyle: 'Webform', formName: 'a' },
  { drillStyle: 'RDLC', formName: 'a' },
  { drillStyle: 'mobileform' },
  { formName: 'a' },
])('%j is no page', (more) => expect(addressFor(target(more), '', '')).toBe(undefined));
