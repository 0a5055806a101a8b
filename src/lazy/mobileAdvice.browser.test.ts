/*
 * Builds small phone pages as HTML and checks, word for word or in part, which warnings `advise`
 * prints about their markup. `told` replaces the body, triggers `pagecreated`, lets the waiting
 * check run and returns what `console.warn` got. `advise` is called once, in the first test: its
 * listener on the document outlives the replaced bodies, so the later tests depend on that first
 * one having run. An empty list as the result means that the markup is accepted.
 */
import $ from 'jquery';
import { beforeEach, expect, it, vi } from 'vitest';
import '../mobile/grid';
import * as pageKit from '../kit/mobile';
import { setKit } from '../mobile/control/kit';
import { call } from '../mobile/control/registry';
import type { Entry } from '../mobile/offline/entries';
import { noteEntry } from '../mobile/offline/keeping';
import { advise } from './mobileAdvice';

const warn = vi.fn();
// `void` matters: the spy is itself a function, and Vitest would call a function returned from
// `beforeEach` as a cleanup.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(warn));

/** What the console says of a page with this grid beside the page of a form. */
async function told(options: string, column = "field:'City'", field = 'validate:{required:true}', more = ''): Promise<unknown[]> {
  warn.mockClear();
  // The link to `#customer` counts as something that opens the form, so a call without `editPage`
  // is not told that nothing opens it.
  document.body.innerHTML = `<div data-role="page" id="rows"><table id="grid" class="tarn-datagrid"
      tarnic-options="remoteName:'s.T',tableName:'T',${options}"><thead><tr><th tarnic-options="${column}">City</th></tr></thead></table><a href="#customer"></a></div>
    <div data-role="page" id="customer"><div class="tarn-form" tarnic-options="remoteName:'s.T',tableName:'T'"><input tarnic-options="field:'City',${field}"></div>${more}</div>`;
  $(document).trigger('pagecreated');
  // `pagecreated` only queues the check as a microtask. This await queues up behind it, so the
  // messages are there when the next line reads them.
  await Promise.resolve();
  return warn.mock.calls.flat();
}

setKit(pageKit);

it('authors of phone pages are told what cannot be meant, with what exists', async () => {
  advise();
  // A correct page is the baseline. An option with nothing after its colon, as `onSelect:` here,
  // is passed over too.
  expect(await told("editPage:'#customer',pageSize:5,onSelect:,queryMode:'panel'")).toEqual([]);
  const numbered = "autoSeq:[{numDig:3,startValue:1,step:1}],remoteName:'s.T',tableName:'T'";
  // The input has a source of its own here: `'s.T'` is split into `s` and `T`, and `T` agrees with
  // its `tableName`.
  expect(await told("editPage:'#customer'", undefined, numbered)).toEqual([]);
  const page = 'datagrid #grid: editPage is';
  expect(await told("editPage:'#custommer'")).toEqual([
    `${page} "#custommer", and this page has no such element; did you mean "#customer"?`,
  ]);
  // Without the `#` it is still a valid selector, but one for elements called `customer`, so
  // nothing is found.
  expect(await told("editPage:'customer'")).toEqual([`${page} "customer", and this page has no such element; did you mean "#customer"?`]);
  // The page exists, but neither it nor anything in it has the class of a form.
  expect(await told("editPage:'#rows'")).toEqual([`${page} "#rows", where there is no element of the class "tarn-form"`]);
  expect(await told("editForm:'#customer'")).toEqual([
    expect.stringMatching(/^datagrid #grid: the option "editForm" is read by nothing; there is\n {2}editPage: A selector/),
  ]);
  expect(await told('pagesize:5')).toEqual([expect.stringMatching(/did you mean "pageSize"\? How many rows/)]);
  expect(await told('', "field:'City',title:'Town'")).toEqual([expect.stringMatching(/^datagrid #grid column "City": the option "title"/)]);

  const drill = `<i id="lines" tarnic-options="drillStyle:'comand',displayFields:[{field:'A',drillObjectID:'line'}]"></i>`;
  // The format `'W-line-City'` yields the target `line`. The grid's message comes first because
  // `checkMarkup` runs before `checkDrilldowns`.
  expect(await told("toolItemsPosition:'none'", "field:'City',format:'W-line-City'", '', drill)).toEqual([
    'datagrid #grid column "City": it leads to the drilldown "line", and this page has none of that id; did you mean "lines"?',
    expect.stringContaining('drilldown #lines: drillStyle is "comand", which nothing knows; did you mean "command"?'),
    'drilldown #lines column "A": it leads to the drilldown "line", and this page has none of that id; did you mean "lines"?',
  ]);
  expect(await told('', "field:'City',format:'money'")).toEqual([
    expect.stringContaining('there is no format "money"; there is "S-???-****"'),
  ]);
  const search = `<div class="tarn-query" id="search"><input id="town" tarnic-options="queryField:'City',condition:'like'"></div>`;
  const lookup = `<input id="TOWN" class="tarn-refval" data-options="field:'City'"><div data-role="popup" id="TOWNS_popup"></div>`;
  // The id `TOWN` makes the refval look for `TOWN_popup`, while the page has `TOWNS_popup`.
  expect(await told('', undefined, '', search + lookup)).toEqual([
    'refval #TOWN: it opens the pop-up "TOWN_popup", and this page has none of that id; did you mean "TOWNS_popup"?',
    expect.stringMatching(
      /^query #search field "City": condition is "like", which nothing knows\. How it is compared: .* "%%" for "contains"/,
    ),
    'input #TOWN: nothing reads its data-options here; the options stand in tarnic-options',
  ]);

  const source = `<select id="REGION" class="tarn-selects" tarnic-options="remoteName:'s.Region',tableName:'Regions',valueMember:'ID'"></select>`;
  // `valueMember` stands there, so only `displayMember` is asked for. The second message comes
  // from `checkSources`, which names the element by its id alone.
  expect(await told('', undefined, '', source)).toEqual([
    expect.stringContaining('selects #REGION: remoteName needs a displayMember, too.'),
    '#REGION: remoteName is "s.Region", so tableName must be "Region", and is "Regions"',
  ]);

  const city = 'form #customer field "City":';
  expect(await told('', undefined, 'validate:{requird:true}')).toEqual([
    `${city} validate has "requird", which nothing reads; did you mean "required"?`,
  ]);
  expect(await told('', undefined, "defaultValue:{type:'constnt',value:['Rome']},validate:{type:'client',value:['isFree']}")).toEqual([
    expect.stringContaining(`${city} defaultValue names the rule "constnt", which this page lacks; did you mean "constant"?`),
    `${city} validate calls "isFree", which is no global function of this page`,
  ]);

  // A text in place of a rule has no `type`, so after the first message nothing more is checked.
  // The bare `0` is shown as the list it has to be.
  expect(await told('', undefined, "defaultValue:'today',validate:{type:'greater',value:0}")).toEqual([
    expect.stringContaining(`${city} defaultValue is "today", and must be a rule. The rule that gives`),
    `${city} the value of its validate is a list: value:[0]`,
  ]);

  // The grid of a dialog starts right after its page.
  $('#grid').removeClass('tarn-datagrid');
  $(document).trigger('pagecreated');
  // The class is back before the queued check runs. `told` cleared the mock before its own two
  // messages, so a count of two means that this round added none.
  $('#grid').addClass('tarn-datagrid');
  await Promise.resolve();
  expect(warn).toHaveBeenCalledTimes(2);

  // The markup alone cannot show that `Town` is wrong; that takes rows.
  expect(await told('', "field:'Town'")).toEqual([]);
  const kept = { Name: 'New' };
  noteEntry(kept, { kind: 'inserted', id: '1' } as Entry);
  // `data` with a value returns the jQuery set, which serves as the grid here. The row lacks
  // `Town` but is noted as waiting on the device, so it is skipped and `s.T` does not count as
  // looked at yet.
  call('datagrid', $('#grid').data('options', { remoteName: 's.T' }), 'loadData', [kept]);
  expect(warn).not.toHaveBeenCalled();
  call('datagrid', $('#grid').data('options', { remoteName: 's.T' }), 'loadData', [{ City: 'Rome' }]);
  expect(warn.mock.calls.flat()).toEqual([`datagrid #grid: a column's field is "Town", but the rows of s.T lack that; there is City`]);
});

it('authors of phone pages are told what pages need to know of each other', async () => {
  const lines = `<table id="lines" class="tarn-datagrid" tarnic-options="remoteName:'s.L',tableName:'L'"></table>`;
  const more = `<table id="more" class="tarn-datagrid" tarnic-options="remoteName:'s.M',tableName:'M',parentObjectID:'#other'"></table>`;
  const page = `<div data-role="page" id="other">${more}<div class="tarn-form"><label for="ZIP">Code</label><input id="ZIP"></div></div>`;
  // The leading `</div>` closes the page `customer` early and the trailing `<div>` takes the
  // closing tag of the template, so `other` becomes a page beside it. Its own grid names it as
  // `parentObjectID`, which does not count as opening it.
  expect(await told("editPage:'#customer'", undefined, '', `${lines}</div>${page}<div>`)).toEqual([
    expect.stringContaining("datagrid #lines: it stands on the page of a record, and shows its details only with parentObjectID:'#rows'."),
    expect.stringContaining('form #other: without a remoteName nothing is saved.'),
    "form #other: nothing opens it. A grid that does names its page: editPage:'#other'",
    `form #other: the field "ZIP" names none of the record's: tarnic-options="field:'ZIP'"`,
  ]);
});

// The endings leave a value that names something missing, a lost comma and a quote that never
// closes.
it.each(["',onSelect:missing", "' title:'A'", ''])(
  "a text that can't be read is told, and lacks no option that stands there: %j",
  async (rest) => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const grid = `<table id="linesTold" class="tarn-datagrid" tarnic-options="editPage: '#told',remoteName:'s.L',tableName:'L',parentObjectID:'#rows${rest}"></table>`;
    const form = `<div data-role="page" id="told"><div id="formTold" class="tarn-form" tarnic-options="tableName:'L',remoteName:'s.L${rest}"></div></div>`;
    // The grid's text cannot be read, yet it still shows `editPage: '#told'`, so the form counts
    // as opened. The space after the colon is part of the case.
    expect(await told("editPage:'#customer'", undefined, '', `${grid}</div>${form}<div>`)).toEqual([]);
    expect(error.mock.calls.flat()).toEqual(['#linesTold: ', '#formTold: '].map((name) => expect.stringContaining(name)));
  },
);

it('beside what never ends the rest of a text is looked at, and what stands there is not missing', async () => {
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const list = `<select id="endless" class="tarn-selects" tarnic-options="pagesize:5,remoteName:'s.A',displayMember:'B',tableName:'A,valueMember:'C'">`;
  // `tableName` has no closing quote. It is reported as an error, but not as missing as well, and
  // the misspelt `pagesize` before it is still found.
  expect(await told("editPage:'#customer'", undefined, '', list)).toEqual([
    expect.stringMatching(/^selects #endless: the option "pagesize"/),
  ]);
  expect(error.mock.calls).toEqual([[expect.stringContaining("#endless: this never ends, and is left out: tableName:'A,")]]);
});
