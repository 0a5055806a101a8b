/*
 * Checks how raw table and column names become captions and module names, across capitals,
 * underscores, digits and scripts without case.
 */
import { expect, it } from 'vitest';
import { captionFor, moduleFor, titleOf } from './names';

it.each([
  ['ORDER_NO', 'Order no', 'sOrderNo'],
  ['UnitsInStock', 'Units in stock', 'sUnitsInStock'],
  ['CustomerID', 'Customer ID', 'sCustomerID'],
  ['id', 'ID', 'sID'],
  ['NO', 'No.', 'sNo'],
  ['VATRate', 'VAT rate', 'sVATRate'],
  ['ØL_NR2', 'Øl nr2', 'sØlNr2'],
  ['供應商', '供應商', 's供應商'],
])('%s reads "%s"', (name, caption, module) => {
  expect([captionFor(name), moduleFor(name)]).toEqual([caption, module]);
});

// Taken names are given in lower case, as moduleFor lowers only its candidate: sOrders and
// sOrders2 are both found, so 3 follows.
it('a module gets a name that is free', () => {
  expect(moduleFor('ORDERS', ['sorders', 'sorders2'])).toBe('sOrders3');
});

it('what a column definition says comes first', () => {
  expect(titleOf({ value: 'ORDER_NO', text: 'No.' })).toBe('No.');
  expect(titleOf({ value: 'ORDER_NO', text: 'ORDER_NO' })).toBe('Order no');
});
