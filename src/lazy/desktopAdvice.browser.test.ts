/*
 * Puts pieces of desktop markup into a page, starts their controls and compares what the checks
 * write to `console.warn` with lists of expected sentences. The helper `told` makes one such run:
 * markup in, `parse`, `checkMarkup`, then the warnings gathered by the spy. Parsing comes first
 * because the checks ask started controls for their columns and options as well as reading
 * attributes. The lists are compared in order and in full, so a surplus warning or a changed order
 * of checks fails a test just as a lost one does.
 */
import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import '../../test/support/desk';
import { parse } from '../kit/desktop/parser';
import { checkFields, checkMarkup } from './desktopAdvice';

let warn: MockInstance;
// The spy both silences the console and collects the warnings. A new one for each test starts with
// no calls, so a test sees just its own.
beforeEach(() => {
  warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
});
// Some checks search the whole document, for instance for drilldowns, so elements left over from
// one test would change what the next is told.
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

/**
 * `calls` holds one list of arguments per warning, and `flat` joins them into plain sentences.
 * They count from the start of the test: a second call within one test would return the first
 * warnings again.
 */
function told(markup: string): string[] {
  document.body.innerHTML = markup;
  parse();
  checkMarkup();
  return warn.mock.calls.flat();
}

it('authors of desktop pages are told what a grid cannot mean, its frozen columns included, and what was meant does', () => {
  // The last column names `drawn` without quotes, so it must be a global before `told` parses the
  // markup. A name that doesn't exist makes the options unreadable, as the next test shows.
  Object.assign(window, { drawn: () => '' });
  // Each column has one kind of mistake or more: a misspelt option in a frozen column, an unknown
  // editor, an unknown formatter beside a misspelt width, and a misspelt option inside an editor.
  // The formatter `drawn` is a function of the page and must pass without a word.
  const titles = [
    "field:'ID',width:80,frozen:true,sortble:true",
    "field:'Name',editor:'textt'",
    "field:'City',formatter:'formatValu',widht:90",
    "field:'Orders',formatter:drawn,editor:{type:'datebox',options:{rocYeer:true}}",
  ];
  const head = titles.map((options) => `<th data-options="${options}"></th>`).join('');
  // The bar stands outside the table and is reached through the selector in `toolbar`. Its button
  // runs "insertrow", without the underscore that the operation's name has.
  const grid = `<div id="tools"><a class="desktop-linkbutton" data-options="onclick:'insertrow'">Add</a></div><table id="rows" class="desktop-datagrid"
    data-options="pagesize:20,toolbar:'#tools',editCommandVisible:true"><thead><tr>${head}</tr></thead></table>`;
  // The grid's own check speaks first, column by column, then about the bar and the row commands.
  // Misspelt options of the grid and of its ordinary columns follow from the general check, so
  // "widht" comes last, while "sortble" in the frozen column comes first.
  expect(told(grid)).toEqual([
    'datagrid #rows column "ID": the option "sortble" is read by nothing; did you mean "sortable"? A press on the heading sorts by this column.',
    'datagrid #rows column "Name": there is no editor "textt"; did you mean "text"?',
    expect.stringContaining('datagrid #rows column "City": there is no formatter "formatValu"; did you mean "formatValue"?'),
    expect.stringContaining('datagrid #rows column "Orders" editor: the option "rocYeer" is read by nothing; did you mean "rocYear"?'),
    expect.stringContaining(
      'the button "Add" runs "insertrow", which is neither an operation of datagrid nor a global function of this page; did you',
    ),
    'datagrid #rows: editCommandVisible needs rowToolItems:[]',
    'datagrid #rows: the option "pagesize" is read by nothing; did you mean "pageSize"? How many rows a page has.',
    expect.stringContaining('datagrid #rows column "City": the option "widht" is read by nothing; did you mean "width"?'),
  ]);
});

// Mistakes within unreadable options go unmentioned, and so do the links that other controls have
// to such an element. Otherwise one bad name would bring a row of misleading warnings after it.
it("of a control whose options can't be read only that is told, and of a grid what is wrong with its columns", () => {
  // The errors about unreadable options go to `console.error`; the spy keeps them out of the
  // output and lets the test count them.
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const lookup =
    "{type:'refval',options:{remoteName:'s.T',valueField:'ID',textField:'Name',columnMatchs:[{sourceField:'B',targetField:'B'}]}}";
  const grid = (id: string, options: string, ...columns: string[]): string =>
    `<table id="${id}" class="desktop-datagrid" data-options="${options}"><thead><tr>${columns
      .map((own) => `<th data-options="width:80,${own}"></th>`)
      .join('')}</tr></thead></table>`;
  // Here the form "unread" and the textbox "ZIP" name the undefined `missing`. The textbox never
  // starts, yet it must not be told to be a plain input, for it still has the class of a control.
  const record = `<form id="unread" class="desktop-form" data-options="remoteName:'s.T',onApplied:missing"></form>
    <form class="desktop-form" data-options="remoteName:'s.T'"><input class="desktop-textbox" name="ZIP" data-options="onChange:missing"></form>`;
  const unread = grid(
    'lost',
    "totalMode:'page',editForm:'unread',onUpdated:missing",
    "field:'A',total:'sum'",
    `field:'B',editor:${lookup}`,
  );
  // The grid "found" points to the unreadable form with `editForm`, and that isn't told either.
  // Just its unknown editor is left to report.
  expect(told(unread + grid('found', "editForm:'unread'", "field:'C',editor:'txt'") + record)).toEqual([
    expect.stringContaining('datagrid #found column "C": there is no editor "txt"'),
  ]);
  // One error for each element that names `missing`: the grid "lost", the form "unread" and the
  // textbox "ZIP".
  expect(error).toHaveBeenCalledTimes(3);
});

it('authors of desktop pages are told which words nothing knows, and where links in rows lead to nothing', () => {
  // Columns C and D differ in one thing: C's editor has `items`, from which `formatDisplay` can
  // take a text, while D's plain text editor offers no relation, so only D is told.
  const titles = [
    "field:'ID',total:'summe'",
    "field:'A',format:'n2',formatter:'formatValue'",
    "field:'B',format:'drilldown,#to',formatter:'formatValue'",
    "field:'C',formatter:'formatDisplay',editor:{type:'combobox',options:{items:[{value:1,text:'One'}]}}",
    "field:'D',formatter:'formatDisplay',editor:'text'",
  ];
  const head = titles.map((options) => `<th data-options="${options},width:80"></th>`).join('');
  const items = "whereItems:[{field:'City',operator:'is',value:'York'}]";
  // The page has a drilldown, but under another id than column B asks for, so the warning names
  // the one that is there.
  expect(
    told(`<table id="list" class="desktop-datagrid" data-options="totalMode:'pages',${items}"><thead><tr>${head}</tr></thead></table>
      <div id="toOrders" class="desktop-drilldown" data-options="mode:'tabs',page:'orders.html'"></div>`),
  ).toEqual([
    expect.stringContaining('datagrid #list column "A": there is no format "n2"; did you mean "N2"? A number'),
    'datagrid #list column "B": its links are made by the drilldown "#to", and this page has none; there is #toOrders',
    expect.stringContaining('datagrid #list column "D": formatDisplay needs a relation. Where'),
    expect.stringContaining('datagrid #list: totalMode is "pages", which nothing knows; did you mean "page"? What the total'),
    expect.stringContaining('datagrid #list condition "City": operator is "is", which nothing knows; there is "!="'),
    expect.stringContaining('drilldown #toOrders: mode is "tabs", which nothing knows; did you mean "tab"?'),
    expect.stringContaining('datagrid #list column "ID": total is "summe", which nothing knows. Totals the column'),
  ]);
});

it('operations and elements that scripts call are there, or are named as they were meant', () => {
  // A script element set through `innerHTML` doesn't run, so the checks have only its text to go
  // by. "reload" is right and "#totals2" is made by the script itself, so neither is told. The
  // page lacks `#rows` and `#f` too, and the expected list says nothing of them.
  const script = `function later() { $('#rows').datagrid('relod').on('click'); $('#rows').datagrid('reload'); $('#f').form('getrow'); }
    $('<i id="totals2">').insertAfter('#totals'); $('#totals2').text($('#total .sum').text());`;
  expect(told(`<script>${script}</script><p id="totals"></p>`)).toEqual([
    'a script of this page: datagrid has no operation "relod"; did you mean "reload"?',
    'a script of this page: form has no operation "getrow"; did you mean "getRow"?',
    'a script of this page: there is no element "#total"; did you mean "#totals"?',
  ]);
});

it('columns must show what the rows have', () => {
  // The return value isn't needed: this run just starts a grid whose `remoteName` is the source
  // that `checkFields` names next.
  told(
    `<table id="rows" class="desktop-datagrid" data-options="remoteName:'s.T'"><thead><tr><th data-options="field:'City'"></th></tr></thead></table>`,
  );
  checkFields('s.T', [{ ID: 1, Name: 'x', Town: 'y' }]);
  // The calls since the start of the test are compared, so this also proves that the markup alone
  // gave no warning.
  expect(warn.mock.calls.flat()).toEqual([
    'datagrid #rows: a column\'s field is "City", but the rows of s.T lack that; there is ID, Name, Town',
  ]);
});

it('a look-up fills fields that its record has', () => {
  // The same look-up serves in a cell and in a form; only the field to be filled differs.
  const lookup = (target: string): string =>
    `remoteName:'s.T',valueField:'ID',textField:'Name',columnMatchs:[{sourceField:'B',targetField:'${target}'}]`;
  // In the grid the record consists of the columns B and A, in the form of the named controls
  // CITY, ID and X. The last look-up fills CITY, which exists, and stays unmentioned.
  expect(
    told(`<table id="rows" class="desktop-datagrid"><thead><tr><th data-options="field:'B'"></th>
      <th data-options="field:'A',editor:{type:'refval',options:{${lookup('BB')}}}"></th></tr></thead></table>
      <div id="df" class="desktop-form"><input class="desktop-textbox" name="CITY"><input id="c" class="desktop-refval" name="ID" data-options="${lookup('CTIY')}">
      <input class="desktop-refval" name="X" data-options="${lookup('CITY')}"></div>`),
  ).toEqual([
    'datagrid #rows column "A" editor: a targetField is "BB", and its record has no such field here; there is B, A',
    'refval #c: a targetField is "CTIY", and its record has no such field here; did you mean "CITY"?',
  ]);
});

it('a form says what it means, and what its page lacks', () => {
  // `required` stands at the label and `defaultValue` at the control, each on the wrong side. ZIP
  // is an input without a control's class, and the label "Z_IP" belongs to no control.
  const fields = `<span class="form-field" data-options="field:'CITY',required:true,defaultValue:'constat[1]'"></span>
    <input class="desktop-textbox" name="CITY" data-options="hidden:true,defaultValue:'constant[1]',validType:'maxLenght[3]'"><input name="ZIP">
    <span class="form-field" data-options="field:'Z_IP'"></span>`;
  // The textbox has no id, so its warning goes under the id of the form around it.
  expect(
    told(
      `<form id="leave" class="desktop-form" data-options="remoteName:'s.T',showFlowItems:true,autosubmit:true,toolbar:'#tols'">${fields}</form>`,
    ),
  ).toEqual([
    'form #leave: showFlowItems needs a page of the kind "desktop-flow": the tag of its scripts says so',
    expect.stringContaining('form #leave label: defaultValue names the rule "constat", which this page lacks; did you mean "constant"?'),
    'form #leave: there is a label for "Z_IP", but no control of that name; did you mean "ZIP"?',
    expect.stringContaining(
      'form #leave field "CITY": validType names the rule "maxLenght", which this page lacks; did you mean "maxLength"?',
    ),
    'form #leave: toolbar is "#tols", and this page has no such element',
    'form #leave: the field "ZIP" is no control: a record neither fills it nor stores it',
    expect.stringContaining('form #leave: the option "autosubmit" is read by nothing; did you mean "autoSubmit"?'),
    `textbox #leave: the option "defaultValue" is read by nothing here; it stands at the field's label`,
    `form #leave label "CITY": the option "required" is read by nothing here; it stands at the field's control`,
  ]);
});

it('a list, its form and its details say what they are to each other', () => {
  // These grids have no id either; they are told as "#page" or "#record", after the element around
  // them.
  const list = (options: string): string =>
    `<table class="desktop-datagrid" data-options="remoteName:'s.T',${options}"><thead><tr><th data-options="field:'ID'"></th></tr></thead></table>`;
  const form = `<form id="record" class="desktop-form desktop-dialog" data-options="remoteName:'s.T',closed:true,buttons:'#ok'"><table><tr>
    <td><span data-options="required:true">City</span></td><td><input class="desktop-textbox"></td></tr></table>${list('')}</form>`;
  // The last three sentences are about how the parts work together, and come after those about
  // single elements. The outer grid counts as changing rows because of its `editForm`, yet nothing
  // on the page submits; the inner one sits in the form without `parentObject`.
  expect(
    told(`<div id="page">${list("editForm:'record'")}${form}<div class="bootstrap-fieldonblur" data-options="columns:[]"></div></div>`),
  ).toEqual([
    'form, dialog #record: buttons is "#ok", and this page has no such element',
    'form, dialog #record: the label "City" lacks the class "form-field": its data-options are read by nothing',
    'form, dialog #record: a field #record has no name: a record neither fills it nor stores it',
    'div #page: nothing reads its class "bootstrap-fieldonblur" here, and these pages have no such control',
    'form #record: it has no button that saves, one with the class "form-submit"',
    expect.stringContaining('datagrid #page: what is changed here waits for a save, and this page has no button for that.'),
    expect.stringContaining("datagrid #record: it stands in a form, and shows the details of its record only with parentObject:'record'."),
  ]);
});
