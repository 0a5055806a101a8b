/*
 * Checks both directions between the text of a menu entry's parameters and the record that its
 * dialog edits. The first table turns text into a record, the second merges a record back into
 * existing text.
 */
import { expect, test } from 'vitest';
import { readParameters, writeParameters } from './parameters';

/**
 * Has a flow and no report, so writing it also adds FLNAVIGATOR_MODE=0.
 */
const FLOW = { NAVIGATOR_MODE: '2', XomlName: 'Leave.xoml', REPORT_ID: '' };
const REPORT = { NAVIGATOR_MODE: '1', XomlName: '', REPORT_ID: 'R1' };

test.each([
  ['', { NAVIGATOR_MODE: '1' }],
  ['NAVIGATOR_MODE=3&a=b=c&lonely', { NAVIGATOR_MODE: '3' }],
  ['REPORT_ID=one&REPORT_ID=two&&class=icon-cart', { NAVIGATOR_MODE: '1', REPORT_ID: 'two', class: 'icon-cart' }],
])('of "%s" those are shown that are pairs; of two with one name the later', (text, shown) => {
  expect(readParameters(text)).toEqual(shown);
});

// Foreign pieces such as a=b=c and lonely cannot be shown, yet they survive behind the dialog's
// own pairs. When both are given, the flow wins over R2; with neither, the text comes back
// unchanged.
test.each([
  ['', FLOW, 'NAVIGATOR_MODE=2&XomlName=Leave.xoml&FLNAVIGATOR_MODE=0'],
  ['', REPORT, 'REPORT_ID=R1'],
  ['REPORT_ID=R1&class=icon-cart', FLOW, 'NAVIGATOR_MODE=2&XomlName=Leave.xoml&FLNAVIGATOR_MODE=0&class=icon-cart'],
  ['NAVIGATOR_MODE=2&a=b=c&XomlName=x&FLNAVIGATOR_MODE=0&lonely', REPORT, 'REPORT_ID=R1&a=b=c&lonely'],
  ['REPORT_ID=R1', { ...FLOW, REPORT_ID: 'R2' }, 'NAVIGATOR_MODE=2&XomlName=Leave.xoml&FLNAVIGATOR_MODE=0'],
  ['class=icon-cart&NAVIGATOR_MODE=3', { NAVIGATOR_MODE: '1', XomlName: '', REPORT_ID: '' }, 'class=icon-cart&NAVIGATOR_MODE=3'],
])('"%s" becomes what the dialog says, and keeps what that does not know', (text, record, written) => {
  expect(writeParameters(text, record)).toBe(written);
});
