/*
 * Compares what cutSheet leaves of small sheets, to the letter, with `inverted` as the one
 * unwanted look.
 */
import { expect, it } from 'vitest';
import { cutSheet } from './secondKit.mjs';

// A comma within brackets parts nothing: `.a:is(.b,.c),.inverted .a` counts as two selectors, and
// only the second goes.
it.each([
  ['.ui.button{color:red}', '.ui.button{color:red}'],
  ['.ui.inverted.button{color:red}', ''],
  ['.ui.button,.ui.inverted.button{color:red}', '.ui.button{color:red}'],
  ['.ui.button:not(.inverted){color:red}', '.ui.button:not(.inverted){color:red}'],
  ['.a:is(.b,.c),.inverted .a{color:red}', '.a:is(.b,.c){color:red}'],
  ['@media (width<9px){.inverted{color:red}.a{color:red}}', '@media (width<9px){.a{color:red}}'],
  ['/* note */.a{color:red}/*! licence */', '.a{color:red}/*! licence */'],
  ['i.shop::before{content:"x";font-family:"brand-icons"}', ''],
])('cuts %s', (css, left) => {
  expect(cutSheet(css, ['inverted'])).toBe(left);
});
