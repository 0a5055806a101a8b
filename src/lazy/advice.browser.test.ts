/*
 * Writes small grids into the page, runs the checks on them and reads what reached the console.
 * The modules of the core come first because the checks compare with the operations, rules and
 * editors that these register with jQuery.
 */
import { afterEach, expect, it, vi } from 'vitest';
import '../core/model';
import '../core/dialogs';
import '../core/formats';
import '../core/rules';
import '../core/form';
import '../core/datagrid';
import { checkFields, checkPage } from './advice';

const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
// Forgets the calls alone. The lines that advice.ts has told stay in its set for the whole run, so
// a case that repeats an earlier message word for word would see no warning.
afterEach(() => warn.mockClear());

/**
 * The toolbar stands directly before the table, since the check of buttons looks only at the
 * sibling just before the grid.
 */
const grid = (options: string, column = "field:'Name'", onclick = 'insert_row'): string =>
  `<div class="datagrid-toolitem"><button class="btn" data-options="onclick:'${onclick}'">Go</button></div><table class="bootstrap-datagrid" id="dg"
    data-options="remoteName:'sBasic.Products',${options}"><thead><tr><th data-options="${column}"></th></tr></thead></table>`;

it.each([
  ['a misspelt option', grid('pagesize:5'), 'datagrid #dg: the option "pagesize" is read by nothing; did you mean "pageSize"?'],
  ['a missing element', grid("editForm:'df'"), 'datagrid #dg: editForm is "df", and this page has no element with that id'],
  ['a function in quotes', grid("onLoad:'show'"), /onLoad is the text "show"/],
  ['a missing operation', grid('', '', 'insertrow'), /button "Go" runs "insertrow", which is neither .* mean "insert_row"|"insertRow"/],
  [
    'a misspelt formatter',
    grid('', "field:'Name',formatter:$.fn.datagrid.methods.formatvalue"),
    /column "Name": formatter names something/,
  ],
  ['a misspelt rule', grid('', "field:'Name',validType:'maxlength[3]'"), /column "Name": validType .* mean "maxLength"/],
  ['a missing function', grid('', "field:'Name',defaultValue:'function[\\'nextName\\']'"), /defaultValue calls "nextName"/],
  ['a misspelt editor', grid('', "field:'Name',editor:{type:'textBox'}"), /no editor "textBox"; did you mean "textbox"/],
])('tells the author of %s', (_what, markup, message) => {
  document.body.innerHTML = markup;
  checkPage();
  // One entry in the list: a second warning about the same markup fails the case as well. A
  // message given as text becomes a pattern, so its question mark has to be escaped.
  expect(warn.mock.calls.flat()).toEqual([expect.stringMatching(message instanceof RegExp ? message : message.replace(/[?]/g, '\\?'))]);
});

// Each option here comes close to a warning: `mySetting` resembles no known option, an empty
// `editForm` names no element, `show` is a real function, and `onText` begins like a handler but
// holds a text.
it('has nothing to say about markup that can be meant, with options of the page too', () => {
  Object.assign(window, { show: () => true });
  document.body.innerHTML = grid(
    "pagination:true,pageSize:5,queryTitle:'Find',mySetting:1,onLoad:show,editForm:''",
    "field:'Name',editor:{type:'switch',options:{onText:'Yes',onValue:'Y'}},validType:'length[1,5]'",
    'show',
  );
  checkPage();
  checkFields('sBasic.Products', { ProductID: 1, Name: 'Saw' });
  expect(warn).not.toHaveBeenCalled();
});

// Only the case of the letters differs, which is enough for a column to be told of the name in the
// row.
it('names the field that the rows hold in other letters', () => {
  document.body.innerHTML = grid('', "field:'PRODUCTNAME'");
  checkFields('sBasic.Products', { ProductID: 1, ProductName: 'Saw' });
  expect(warn.mock.calls.flat()).toEqual([
    `datagrid #dg: a column's field is "PRODUCTNAME", but the rows of sBasic.Products hold "ProductName"`,
  ]);
});
