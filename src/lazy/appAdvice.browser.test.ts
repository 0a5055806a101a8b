/*
 * Puts small pieces of markup into the document, runs checkPage or checkFields over them and
 * compares what reached console.warn with the whole list of messages expected. checkPage judges
 * the markup by itself, checkFields judges it against the rows of one source. The imports without
 * names are there for what loading them does, as the checks work on the plug-ins in $.fn. The
 * markup comes from builders whose defaults give no cause for a message, so a case adds just the
 * mistake it is about. The tests share the document, the window and one spy.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import '../core/model';
import '../core/dialogs';
import '../core/formats';
import '../core/rules';
import '../core/form';
import '../core/datagrid';
import sentences from '../reference/app.json';
import { checkFields, checkPage } from './appAdvice';

/**
 * Stands outside the tests because both the hook below and the tests read it: its calls are the
 * messages told so far.
 */
const warn = vi.fn();
// The tests compare complete lists, so a call left over from the test before would fail the next
// one. The replacement also keeps the messages out of the output.
beforeEach(() => {
  warn.mockClear();
  vi.spyOn(console, 'warn').mockImplementation(warn);
});

// Names without quotes in data-options are looked up as globals, so these two must be on window
// before any markup is read. One returns nothing and the other true: with
// onInsert:forget,onDelete:agree only onInsert is told to give no answer.
Object.assign(window, {
  forget() {},
  agree: () => true,
});

/**
 * A grid #dg with one column and, before it, a toolbar button. The options of the case come after
 * autoApply:true, and the later of two equal names wins, so grid('autoApply:false') really turns
 * it off. An empty text leaves only a trailing comma, which an object literal allows. The default
 * button runs insert_row, so the grid counts as one whose rows can change.
 */
const grid = (options: string, column = "field:'Name'", onclick = 'insert_row'): string =>
  `<div class="datagrid-toolitem"><button class="btn" data-options="onclick:'${onclick}'">Go</button></div><table class="bootstrap-datagrid" id="dg"
    data-options="remoteName:'sBasic.Products',autoApply:true,${options}"><thead><tr><th data-options="${column}"></th></tr></thead></table>`;
/**
 * The expression lands in a text in single quotes inside an attribute in double quotes. A case
 * therefore writes an inner single quote with a backslash, and can't use a double quote at all. By
 * default the formula is bound to the grid above and fills its only column.
 */
const formula = (expression: string, target = 'Name', id = 'dg'): string =>
  `<div id="sum" class="bootstrap-fieldonblur" data-options="bindingObject:'${id}',columns:[{targetField:'${target}',expression:'${expression}'}]"></div>`;
/**
 * Only the label of a field, without a control; the cases that need a control put one after it.
 */
const field = `<div><label class="form-field" data-options="field:'Name'">Name</label></div>`;
/**
 * The expected sentences come from the same JSON that the checks read, so rewording one there
 * leaves these cases valid. Only the patterns written out below depend on its wording.
 */
const { datagrid: told, 'check rule': checks, 'datagrid operation': operations } = sentences;
const NOTHING = 'datagrid #dg: the option';
/**
 * Gives the list that follows "there is" when several options come into question: for
 * 'parentTable' a new line, two spaces, the name, a colon and its sentence. The names must be
 * passed in the order in which the message lists them, and the type admits only names that the
 * JSON has.
 */
const lines = (...names: (keyof typeof told)[]): string => names.map((name) => `\n  ${name}: ${told[name]}`).join('');

// Each row holds the end of the test's title, the markup and what must be told. A string has to
// equal the whole message, a pattern needs to match only a part, and an array gives several
// messages in their order. Since nothing else may be told, the markup must be right in all other
// respects: the case of a total in a formula sets totalMode:'all' and total:'sum', so that only
// the formula is left to complain about.
it.each([
  ['a misspelt option', grid('pagesize:5'), `${NOTHING} "pagesize" is read by nothing; did you mean "pageSize"? ${told.pageSize}`],
  [
    'an option that has another name',
    grid("queryForm:'dq'"),
    `${NOTHING} "queryForm" is read by nothing; there is${lines('editForm', 'queryObj', 'queryMode', 'queryTitle', 'autoQueryColumn', 'onQuery')}`,
  ],
  [
    'half an option',
    grid("parent:'df'"),
    `${NOTHING} "parent" is read by nothing; there is${lines('parentTable', 'parentRow', 'parentObject')}`,
  ],
  ['a misspelt control', `<div class="bootstrap-datagird" id="dg"></div>`, /there is no control "datagird"; did you mean "datagrid"/],
  ['a missing element', grid("editForm:'df'"), 'datagrid #dg: editForm is "df", and this page has no such element'],
  [
    'a form by another name',
    `${grid("editForm:'dfMain'")}<div id="dfMaster" class="bootstrap-form"></div>`,
    'datagrid #dg: editForm is "dfMain", and this page has no such element; there is dfMaster',
  ],
  [
    'a form without its class',
    `${grid("editForm:'df'")}<div id="df" class="modal"></div>`,
    'datagrid #dg: editForm is "df", where there is no element of the class "bootstrap-form"',
  ],
  [
    'a form without its class that nobody names',
    `<div id="df" class="modal">${field}</div>`,
    '#df: there is a field that belongs to nothing: the form around it lacks the class "bootstrap-form"',
  ],
  [
    'a dialog without its class',
    `<div id="df" class="bootstrap-form"><div class="modal-dialog">${field}</div></div>`,
    'form #df: a dialog needs the class "modal"',
  ],
  ['a function in quotes', grid("onLoad:'show'"), /onLoad is the text "show"/],
  [
    'a function without the answer that is waited for',
    grid('onInsert:forget,onDelete:agree'),
    `datagrid #dg: the function of onInsert never answers. ${told.onInsert}`,
  ],
  [
    'a missing operation',
    grid('', '', 'insertrow'),
    `datagrid #dg: the button "Go" runs "insertrow", which is neither an operation of datagrid nor a global function of this page; did you mean "insert_row"? ${operations.insert_row}`,
  ],
  ['an operation that is not for authors', grid('', '', 'insertRow'), /runs "insertRow".*did you mean "insert_row"/],
  [
    'an element in place of its id',
    `${grid('editForm:df')}<div id="df"></div>`,
    /editForm names the element #df itself; texts stand in single/,
  ],
  [
    'a label for a misspelt id',
    '<label for="citty">City</label><label for="city">City</label><input id="city">',
    'the label "City": it is for "citty", and this page has no such element; did you mean "city"?',
  ],
  ['an id that two elements have', `${grid('')}<div id="dg"></div>`, /^#dg: two elements have this id/],
  ['"false" as a text', grid("pagination:'false',pageSize:5"), /pagination is the text "false", which counts as true/],
  [
    'minutes for the month',
    grid('', "field:'Name',format:'yyyy-mm-dd',formatter:$.fn.datagrid.methods.formatValue"),
    /column "Name": the format "yyyy-mm-dd" shows minutes behind the year; the month is "MM"/,
  ],
  [
    'a misspelt formatter',
    grid('', "field:'Name',formatter:$.fn.datagrid.methods.formatvalue"),
    /column "Name": formatter names something/,
  ],
  [
    'a misspelt rule',
    grid('', "field:'Name',validType:'maxlength[3]'"),
    `datagrid #dg column "Name": validType names the rule "maxlength", which this page lacks; did you mean "maxLength"? ${checks.maxLength}`,
  ],
  ['a missing function', grid('', "field:'Name',defaultValue:'function[\\'nextName\\']'"), /defaultValue calls "nextName"/],
  [
    'an operator that nothing knows',
    `<div id="dq" class="bootstrap-form"><div><label class="form-field" data-options="field:'Name',operator:'contains'">Name</label></div></div>`,
    /^form #dq field "Name": operator is "contains", which nothing knows; there is "!=", "%",.* "in"\. .*"%%" for "contains"/,
  ],
  [
    'such an operator in a list of conditions',
    grid("whereItems:[{field:'Name',operator:'like',value:'A'}]"),
    /^datagrid #dg condition "Name": operator is "like"/,
  ],
  ['a misspelt order', grid("sort:'Name',order:'descending'"), /order is "descending", which nothing knows\. "asc" or "desc", for sort.$/],
  [
    'a format and a total without what they need',
    grid('', "field:'Name',format:'N2',total:'sum'"),
    [/column "Name": format is "N2", and no formatter.* It needs/, /column "Name": total is "sum", and the grid has no totalMode/],
  ],
  [
    'a formula over a column without a total',
    grid('') + formula('dg.Total.Name*2'),
    /^fieldonblur #sum formula for "Name": it uses "dg.Total.Name", which is never there: the column needs total:'sum', and its grid totalM/,
  ],
  [
    'a total that the server makes, in a formula',
    grid("totalMode:'all'", "field:'Name',total:'sum'") + formula('dg.Total.Name'),
    /which follows no entry: .* totalMode:'page'$/,
  ],
  [
    'misspelt names in a formula',
    grid("totalMode:'page'", "field:'Name',total:'sum'") + formula('dh.Total.Name+dg.Total.Nane', 'Nane'),
    [/#dg has no such field to show the result; did you mean "Name"/, /no such grid; there is dg/, /no such column; did you mean "Name"/],
  ],
  ['a misspelt total', grid("totalMode:'page'", "field:'Name',total:'summ'"), /column "Name": total is "summ".*did you mean "sum"/],
  [
    'a misspelt mode',
    '<div id="df" class="bootstrap-form" data-options="mode:\'fuzy\',validateStyle:\'Dialog\'"></div>',
    [/mode is "fuzy".*mean "fuzzy"/, /validateStyle is "Dialog".*mean "dialog"/],
  ],
  [
    'a format that there is not',
    grid('', "field:'Name',format:'picture,height:40',formatter:$.fn.datagrid.methods.formatValue"),
    /^datagrid #dg column "Name": there is no format "picture,height:40"; there is\n {2}image,folder:products,height:40: The picture/,
  ],
  [
    'options in the attribute of other pages',
    '<div id="dl" class="bootstrap-datalist" tarnic-options="pageSize:5"></div>',
    'div #dl: nothing reads its tarnic-options here; the options stand in data-options',
  ],
  [
    'the class of other pages',
    '<table id="dg" class="desktop-datagrid"></table><div class="tarn-card"></div>',
    'table #dg: nothing reads its class "desktop-datagrid" here; it is "bootstrap-datagrid"',
  ],
  [
    'a source without its module',
    '<div id="dl" class="bootstrap-datalist" data-options="remoteName:\'ORDERS\'"></div>',
    /"ORDERS", which names no source/,
  ],
  [
    'a lookup without its fields',
    '<input id="c" class="bootstrap-refval" data-options="remoteName:\'sBasic.Customers\'">',
    [/^refval #c: remoteName needs a valueField, too\. /, /^refval #c: remoteName needs a textField, too\. /],
  ],
  [
    'rows that nobody saves',
    grid('autoApply:false'),
    /^datagrid #dg: what is changed here waits for a save, and this page has no button for that\./,
  ],
  [
    'details that belong to nothing, in a dialog that nothing opens and that lacks a button',
    `${grid("editForm:'df',title:'dq and df'")}<div id="df" class="bootstrap-form modal" data-options="remoteName:'sOrders.ORDERS'">
      <table id="dgLines" class="bootstrap-datagrid" data-options="remoteName:'sOrders.ORDER_LINES'"></table></div><div id="dq" class="bootstrap-form modal"></div>`,
    [
      'form #df: it has no button that saves, one with the class "form-submit"',
      "form #dq: nothing opens it. A grid that does names it: editForm:'dq', or queryObj:'dq' for a search",
      /^datagrid #dgLines: it stands in a form, and shows the details of its record only with parentObject:'df'\./,
    ],
  ],
  [
    'fields and labels without their classes',
    `<div id="df" class="bootstrap-form"><label data-options="required:true">City</label><div class="form-editor"><input name="City"></div></div>`,
    [/the field "City" lacks the class "form-control"/, /the label "City" lacks the class "form-field"/],
  ],
  [
    'what other pages write in quotes',
    grid('', "field:'Name',formatter:'formatDisplay',editor:'numberbox'"),
    [/it is written editor:{type:'numberbox'}$/, /it is written formatter:\$\.fn\.datagrid\.methods\.formatDisplay, without quotes$/],
  ],
  [
    'names without their relation',
    grid('', "field:'Name',formatter:$.fn.datagrid.methods.formatDisplay"),
    /^datagrid #dg column "Name": formatDisplay needs a relation\. /,
  ],
  [
    'what stands at a control in place of its label',
    `<div id="df" class="bootstrap-form">${field}<div class="form-editor"><input class="form-control" name="Name" data-options="required:true"></div>
      ${field}<div class="form-editor"><input class="form-control" name="Name" data-options="defaultValue:'constant[1]',readonly:true"></div>
      ${field}<div class="form-editor"><input id="d" class="form-control bootstrap-datebox" name="Name" data-options="defaultValue:'constant[1]'"></div>
      <div class="form-editor"><input class="form-control" name="Name" data-options="required:true"></div></div>`,
    [
      `form #df field "Name": the option "required" is read by nothing here; it stands at the field's label`,
      `form #df field "Name": the option "defaultValue" is read by nothing here; it stands at the field's label`,
      `datebox #d: the option "defaultValue" is read by nothing here; it stands at the field's label`,
    ],
  ],
  [
    'an option that other pages read',
    '<div id="df" class="bootstrap-form"><div><label class="form-field" data-options="field:\'Name\',numDig:3">Name</label></div></div>',
    /^form #df field "Name": the option "numDig" is read by nothing on these pages; there is .*, queryName, /,
  ],
  [
    'fields that the record lacks from which details take their values',
    `${grid("parentObject:'df',editForm:'dfLine'", "field:'Name',defaultValue:'parent[\\'Nmae\\']'")}
      <div id="df" class="bootstrap-form"><div><label class="form-field" data-options="field:'CITY'">City</label></div><input class="form-control" name="Name"></div>
      <div id="dfLine" class="bootstrap-form" data-options="remoteName:'s.T'"><button class="form-submit"></button><div>${['CITY', 'Town']
        .map((name) => `<label class="form-field" data-options="field:'A',defaultValue:'parent[\\'${name}\\']'"></label>`)
        .join('')}</div></div>`,
    [
      'datagrid #dg column "Name": defaultValue takes "Nmae" from #df, which has no such field; did you mean "Name"?',
      'form #dfLine field "A": defaultValue takes "Town" from #df, which has no such field; there is Name, CITY',
    ],
  ],
  [
    'a field that the form of a formula lacks',
    `<div id="df" class="bootstrap-form"><input class="form-control" name="PRICE"><input class="form-control" name="Name"></div>
      <script>function show(row) { row.RATE = 2; }</script>${formula('PRICE*COUNT+(RATE>1?Name:true)', 'Name', 'df')}`,
    'fieldonblur #sum formula for "Name": there is no field "COUNT"; there is PRICE, Name',
  ],
  ['a misspelt editor', grid('', "field:'Name',editor:{type:'textBox'}"), /no editor "textBox"; did you mean "textbox"/],
])('tells the author of %s', (_what, markup, message) => {
  // Replaces what the case before left. A browser doesn't run scripts that are inserted this way,
  // so the script in the formula case counts only as text; still, the RATE that it sets on a row
  // isn't reported, while COUNT is.
  document.body.innerHTML = markup;
  checkPage();
  // Makes one message and a list of them alike: flat leaves a single one in an array of its own.
  // Patterns become matchers, because toEqual would otherwise compare the message with the RegExp
  // object itself.
  const expected = [message].flat().map((one) => (one instanceof RegExp ? expect.stringMatching(one) : one));
  // Compares in order and in number, so an additional message fails the case just as a missing one
  // does.
  expect(warn.mock.calls.flat()).toEqual(expected);
});

// The counterpart of the table above: each option here comes close to a mistake that is told
// there, and must pass in silence.
it('has nothing to say about markup that can be meant, with options of the page too', () => {
  // Serves as onLoad, as the operation of the button and later as a formatter. It is set here
  // because the script in the markup would not run.
  Object.assign(window, { show: () => true });
  // mySetting is an option that no control knows. That this script mentions it is what makes it an
  // option of the page, and not a misspelling.
  const script = '<script>$("#dg").datagrid("options").mySetting</script>';
  // Among the near mistakes are pagination with its pageSize, an editForm that is empty and so
  // names no element, total:'none' in a grid without totalMode, and a button that runs a global
  // function in place of an operation.
  document.body.innerHTML = `${script}${grid(
    "pagination:true,pageSize:5,queryTitle:'Find',mySetting:1,onLoad:show,editForm:''",
    "field:'Name',editor:{type:'switch',options:{onText:'Yes',onValue:'Y'}},validType:'length[1,5]',total:'none',format:'logic:Yes,No',formatter:$.fn.datagrid.methods.formatValue",
    'show',
  )}`;
  checkPage();
  // The first row has no Name and the second has one. A field counts as missing only if none of
  // the rows holds it, so looking at the first row alone would be wrong.
  checkFields('sBasic.Products', [{ ProductID: 1 }, { ProductID: 2, Name: 'Saw' }]);
  // No row holds ACTIONS, but the column has a formatter that can fill it without a value, so it
  // must not be reported as the plain columns in the last test are.
  document.body.innerHTML = grid('', "field:'ACTIONS',formatter:show");
  checkFields('sBasic.Products', [{ ProductID: 1 }]);
  expect(warn).not.toHaveBeenCalled();
});

// The three endings spoil the text in different ways: the first names a global that doesn't exist,
// the second lacks a comma, and the third leaves the quote open.
it.each(["',onLoad:missing", "' title:'A'", ''])("calls no option missing that stands in a text which can't be read, %j", (rest) => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  // The text passed in ends inside an open quote, which the ending closes or not. With the second
  // ending the form has remoteName:'s.T' title:'A', which is no valid literal.
  const options = (text: string): string => `data-options="${text}${rest}"`;
  // Each broken text holds something whose absence would be told: totalMode for the column with a
  // total, and the queryObj that opens the dialog #dqTold. Options that can't be read must not be
  // taken for options that nobody wrote.
  document.body.innerHTML = `<table id="dgTold" class="bootstrap-datagrid" ${options("totalMode:'page',queryObj:'dqTold")}>
      <thead><tr><th data-options="field:'A',total:'sum'"></th></tr></thead></table><div id="dqTold" class="bootstrap-form modal"></div>
    <table class="bootstrap-datagrid" data-options="editForm:'dfTold'"></table><div id="dfTold" class="bootstrap-form" ${options("remoteName:'s.T")}></div>
    <div id="told" class="bootstrap-fieldonblur" ${options("bindingObject:'dfTold")}></div>`;
  checkPage();
  expect(warn).not.toHaveBeenCalled();
  // Gives the list of arguments of one call, a single text, because the calls are compared below
  // without flattening them.
  const because = (name: string) => [expect.stringContaining(`${name}: its data-options cannot be read: `)];
  // Each of the three elements is reported once, though several checks read its options. The order
  // isn't that of the page: #told stands after #dfTold there.
  expect(error.mock.calls).toEqual(['datagrid #dgTold', 'fieldonblur #told', 'form #dfTold'].map(because));
});

// Only checkFields runs here, as the names in a formula over a grid can be judged only once there
// are rows.
it('names a field of a formula that its rows lack', () => {
  // Pirce stands here as a name and again within a quoted text. Only the name is a field, so it is
  // told once, and neither Math, round nor String is taken for one.
  document.body.innerHTML = grid('') + formula("Math.round(Pirce)*Price+String(\\'Pirce\\')+Weight");
  checkFields('sBasic.Products', [{ Name: 'Saw', Price: 2 }]);
  // Pirce is close enough to Price for a suggestion. Nothing resembles Weight, so its message
  // lists what the rows hold.
  expect(warn.mock.calls.flat()).toEqual([
    'fieldonblur #sum formula for "Name": there is no field "Pirce"; did you mean "Price"?',
    'fieldonblur #sum formula for "Name": there is no field "Weight"; there is Name, Price',
  ]);
});

it('names the lookup of a column that asks its rows for what they lack', () => {
  const lookup = (more: string): string => `{options:{remoteName:'sBasic.Regions',valueField:'RegionID',${more}}}`;
  // Only the first brace is replaced, which turns the relation's shape into that of an editor by
  // putting the type in front of its options.
  const editor = lookup("textField:'Name',columnMatchs:[{sourceField:'Pric',targetField:'Price'}]").replace('{', "{type:'refval',");
  document.body.innerHTML = grid('', `field:'Region',relation:${lookup("textField:'name'")},editor:${editor}`);
  // These are rows of the lookup's source and not of the grid's, sBasic.Products, so the column's
  // own field Region isn't compared with them.
  checkFields('sBasic.Regions', [{ RegionID: 1, Name: 'North', Price: 2 }]);
  // The relation is told before the editor. Names are compared with their case, so "name" is not
  // "Name"; valueField is right in both lookups and stays unmentioned, and so does the
  // targetField, which is no matter of these rows.
  expect(warn.mock.calls.flat()).toEqual([
    'datagrid #dg column "Region": textField is "name", but the rows of sBasic.Regions lack that; did you mean "Name"?',
    'datagrid #dg column "Region": a sourceField is "Pric", but the rows of sBasic.Regions lack that; did you mean "Price"?',
  ]);
});

// A targetField must be in the record that the lookup stands in: among the columns for an editor
// in a grid, among the named controls for a refval in a form.
it('names the field that a look-up is to fill and that its record lacks', () => {
  const lookup = (matches: string): string => `remoteName:'s.T',valueField:'ID',textField:'Name',${matches}`;
  const matches = (target: string): string => `columnMatchs:[{sourceField:'Price',targetField:'${target}'}]`;
  const column = (target: string): string => `field:'Name',editor:{type:'refval',options:{${lookup(matches(target))}}}`;
  // The first argument is the target in the grid's editor, the second that of #c0 in the form. #c1
  // has the same mistake both times, with other names for the options. The push message and the
  // map in a table cell carry options that nothing here knows, and must be passed over.
  const page = (one: string, other: string): void => {
    const old = "columnMatches:[{sourceFieldName:'Price',targetFieldName:'Sum'}]";
    document.body.innerHTML = `${grid('', column(one))}<div id="df" class="bootstrap-form">${field}<input class="form-control" name="Name">
      ${[matches(other), old].map((own, at) => `<input id="c${at}" class="form-control bootstrap-refval" name="Code${at}" data-options="${lookup(own)}">`).join('')}</div>
      <div class="tarn-msgpush" data-options="users:'demo'"></div>
      <table><tr><td><div class="bootstrap-geomap" data-options="address:true,value:'Ulm'"></div></td></tr></table>`;
    checkPage();
  };
  page('Nam', 'Nmae');
  const where = 'datagrid #dg column "Name" editor: a targetField is';
  // Although columnMatches is reported as read by nothing, its target is checked too, so #c1 gets
  // two messages. Its list shows Code0 and Code1 because the lookups are themselves named controls
  // of the form.
  expect(warn.mock.calls.flat()).toEqual([
    `${where} "Nam", and its record has no such field here; there is Name`,
    'refval #c0: a targetField is "Nmae", and its record has no such field here; did you mean "Name"?',
    'refval #c1: a targetFieldName is "Sum", and its record has no such field here; there is Name, Code0, Code1',
    expect.stringContaining(
      'refval #c1: the option "columnMatches" is read by nothing on these pages; did you mean "columnMatchs"? Fields',
    ),
  ]);
  warn.mockClear();
  // Both targets are right now and #c1 is as wrong as before. A message is told only once, even
  // for new markup, so a new case can't expect a text that an earlier test already received.
  page('Name', 'Name');
  expect(warn).not.toHaveBeenCalled(); // the last one has been told
});

// PRODUCTNAME differs from a field only in case and gets a suggestion. ProductTitle shares its
// beginning with ProductName, which isn't near enough, so it gets the same list as Title.
it.each([
  ['PRODUCTNAME', 'did you mean "ProductName"?'],
  ['Title', 'there is ProductID, ProductName'],
  ['ProductTitle', 'there is ProductID, ProductName'],
])('names what the rows hold in place of a column %s', (name, instead) => {
  document.body.innerHTML = grid('', `field:'${name}'`);
  checkFields('sBasic.Products', [{ ProductID: 1, ProductName: 'Saw' }]);
  expect(warn.mock.calls.flat()).toEqual([
    `datagrid #dg: a column's field is "${name}", but the rows of sBasic.Products lack that; ${instead}`,
  ]);
});
