// What page scripts and markup of the alternate style rely on, and its fields.
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../../bundles/second';
import '../../bundles/alternate';
import '../../bundles/alternatechoices';
import '../../bundles/alternatedates';
import '../../bundles/alternatefiles';
import '../../bundles/alternatelists';
import '../../../app/styles/second.css';
import { tell } from '../../../test/support/tell';
import { family } from '../../core/family';
import { startControls } from '../../core/startup';
import type { Row } from '../../data/records';
import { checkPage } from '../../lazy/appAdvice';

beforeEach(() => tell('reset', { user: 'demo' }));
afterEach(() => {
  document.body.textContent = '';
});

/** Fields in a form, as their page has them. */
function shows(fields: string): JQuery {
  document.body.innerHTML = `<div id="df" class="ui form semantic-form">${fields}</div>`;
  startControls(family().started);
  return $('#df');
}

it('has the helpers that page scripts call', () => {
  const names = `createObj parseOptions showError alert confirm getDefaultValue validate getFormatValue loadRemoteData addLock removeLock
    createButton callFunction callMethod`;
  expect(names.split(/\s+/).filter((name) => !(name in $))).toEqual([]);
  expect($.fn).toHaveProperty('default.defaults.rules.constant');
});

it('every read goes through the function that a page script has put in place', async () => {
  const { loadRemoteData } = $;
  const read: unknown[] = [];
  $.loadRemoteData = (name, params) => void read.push(`${name} ${Object.keys(params)}`);
  document.body.innerHTML = `<div><table class="semantic-datagrid" data-options="remoteName:'a.grid'"><thead><tr></tr></thead></table></div>
    <div class="semantic-datalist" data-options="remoteName:'a.list',pageSize:1"></div>
    <div class="semantic-carousel" data-options="remoteName:'a.carousel'"></div>
    <select class="semantic-combobox" data-options="remoteName:'a.combobox'"></select>
    <input class="semantic-selectoptions" data-options="remoteName:'a.options'">`;
  startControls(family().started);
  expect(read.sort()).toEqual([
    'a.carousel page,total',
    'a.combobox total',
    'a.grid rows,page,whereStr,whereItems,parentTable,parentRow',
    'a.list rows,page',
    'a.options total',
  ]);
  $.loadRemoteData = loadRemoteData;
});

it.each([
  ["constant['0']", '0'],
  ["varaible['today']", undefined],
  ["autoseq['a',1,1,1]", undefined],
])('the default value %s is %s', (rule, expected) => {
  sessionStorage.setItem('clientInfo', '{}');
  expect($.getDefaultValue(rule)).toBe(expected);
  sessionStorage.clear();
});

it.each([
  ['a&b.pdf', 'file:Docs', /^<a href="[^"]*\/file\?q=a%26b.pdf&amp;f=Docs"[^>]*>a&amp;b.pdf<\/a>$/],
  ['a.png', 'image', /^<img class="ui fluid image" src="[^"]*\/file\?q=a.png"/],
  [-1234.5, 'C2', /^\$-1,234.50$/],
  ['1', 'checkbox', /^$/],
])('shows %s by the format %s', (value, word, expected) => {
  expect(`${$.getFormatValue(value, {}, word)}`).toMatch(expected);
});

it.each([
  ['combobox', '<select class="semantic-combobox" name="a" data-options="LIST"></select>', 'HAND'],
  ['selectoptions', '<input class="form-control semantic-selectoptions" name="a" data-options="LIST,multiple:true">', 'HAND,POWER'],
])('a %s keeps a value that was set before its list arrives, and one that the list lacks', async (_type, markup, value) => {
  const list = "remoteName:'sBasic.Categories',valueField:'CategoryID',textField:'CategoryName'";
  const form = shows(markup.replace('LIST', list));
  form.form('loadRow', { a: value });
  expect(form.form('getRow')).toEqual({ a: value });
  await vi.waitFor(() => expect(form.find('option, [type=checkbox]').length).toBeGreaterThan(5));
  expect(
    form
      .find(':selected, :checked')
      .get()
      .map((one) => (one as HTMLInputElement).value)
      .join(),
  ).toBe(value);
  form.form('loadRow', { a: 'GONE' });
  expect(form.form('getRow')).toEqual({ a: 'GONE' });
});

it.each([
  ['', '2024-05-03T10:20:00', '2024-05-03'],
  ["dateType:'datetime'", '2024-05-03T10:20:00Z', '2024-05-03 10:20'],
  ["dateType:'month'", '2024-05-03', '2024-05'],
  ["dateType:'time'", '10:20', '10:20'],
  ["format:'dd.mm.yyyy'", '2024-05-03', '03.05.2024'],
  ['', 'soon', 'soon'],
])('a datebox with {%s} shows %s as %s', (options, value, shown) => {
  const form = shows(`<input class="form-control semantic-datebox" name="a" data-options="${options}">`);
  form.form('loadRow', { a: value });
  expect(form.find('input').val()).toBe(shown);
});

it('a value is picked from the rows of its source, with the keyboard alone', async () => {
  const source = "remoteName:'sBasic.Categories',valueField:'CategoryID',pageSize:5,columns:[{field:'CategoryName',title:'Name'}]";
  const form = shows(`<input class="form-control semantic-refval" name="a" data-options="${source}">`);
  form.find('button').trigger('click');
  const rows = (): JQuery => $('.lookup-dialog tbody tr');
  await vi.waitFor(() => expect([rows().length, !!document.activeElement?.closest('.lookup-dialog')]).toEqual([5, true]));
  rows()
    .eq(1)
    .trigger($.Event('keydown', { key: 'Enter' }));
  await vi.waitFor(() => expect($('.lookup-dialog')).toHaveLength(0));
  expect(form.form('getRow')).toEqual({ a: 'FURNITURE' });
});

it('a form that only shows, and the keys of a stored row, lock the buttons and choices of their fields, too', () => {
  const form = shows(`<input class="form-control semantic-refval" name="a"><input class="form-control semantic-fileupload" name="b">
    <input class="form-control semantic-selectoptions" name="c" data-options="items:[{value:1,text:'One'}]">`);
  form.form('status', 'view');
  expect(form.find('button, input').filter(':enabled')).toHaveLength(0);
  form.form('status', 'inserted');
  expect(form.find('button, input').filter(':disabled')).toHaveLength(0);
  form.form('open', { row: { a: 1, c: 1 }, status: 'updated', keys: 'a,c' });
  expect(form.find('button, input').filter(':disabled')).toHaveLength(4);
});

it.each([
  ['is stored under the name that the server gives', '', /^new.*txt$/, 0],
  ['that is refused leaves the field as it was, and is told of once', "folder:'../x'", /^old$/, 1],
])('a picked file %s', async (_what, options, value, told) => {
  const alert = vi.spyOn($, 'alert').mockReturnValue();
  const form = shows(`<input class="form-control semantic-fileupload" name="a" data-options="${options}">`);
  form.form('loadRow', { a: 'old' });
  $.submitFile(form.find('[name=a]'));
  const files = new DataTransfer();
  files.items.add(new File(['text'], 'new.txt'));
  const input = form.find<HTMLInputElement>('[type=file]').get(0) as HTMLInputElement;
  input.files = files.files;
  input.dispatchEvent(new Event('change', { bubbles: true }));
  await vi.waitFor(() => expect(form.find('.upload-form, .loading')).toHaveLength(0));
  expect((form.form('getRow') as Row).a).toMatch(value);
  expect(alert).toHaveBeenCalledTimes(told);
  alert.mockRestore();
});

it('checks and searches by the value that each field has, whatever stands around it', async () => {
  const choices = "multiple:true,items:[{value:1,text:'One'},{value:2,text:'Two'}]";
  const label = (name: string): string => `<label class="form-field" data-options="field:'${name}',operator:'=',required:true"></label>`;
  const form = shows(`<div class="field">${label('a')}<input class="form-control semantic-refval" name="a"></div>
    <div class="field">${label('b')}<input class="form-control semantic-selectoptions" name="b" data-options="${choices}"></div>
    <div class="field">${label('c')}<input name="c"></div>`);
  const wrong = (): unknown[] =>
    $('.field.error')
      .get()
      .map((block) => block.querySelector('[name]')?.getAttribute('name'));
  for (const name of ['a', 'b', 'c']) {
    expect([form.form('validate'), wrong()]).toEqual([false, [name]]);
    if (name === 'b') form.find('[type=checkbox]').trigger('click');
    else form.find(`[name=${name}]`).val('x');
  }
  expect(form.form('validate')).toBe(true);
  $('body').append(`<div><table class="semantic-datagrid" data-options="queryObj:'df'"><thead><tr></tr></thead></table></div>`);
  startControls(['datagrid']);
  form.form('query');
  expect($('.semantic-datagrid').datagrid('options').whereItems).toEqual([
    { field: 'a', operator: '=', value: 'x' },
    { field: 'b', operator: '=', value: '1,2' },
    { field: 'c', operator: '=', value: 'x' },
  ]);
});

it('a grid that starts anew, as details do with each record, shows all its rows, and the search beside it says so', async () => {
  shows(`<div class="field"><label class="form-field" data-options="field:'RegionID',operator:'=',defaultValue:'constant[2]'"></label>
      <input class="form-control" name="RegionID"></div>
    <div><table class="semantic-datagrid" data-options="remoteName:'sBasic.Region',queryObj:'df',queryMode:'panel'"><thead><tr></tr></thead></table></div>`);
  const [form, grid] = [$('#df'), $('.semantic-datagrid')];
  const seen = (): unknown[] => [form.form('getRow').RegionID, grid.datagrid('options').whereItems?.length ?? 0];
  expect(seen()).toEqual(['2', 0]);
  form.find('input').val('5');
  form.form('query');
  expect(seen()).toEqual(['5', 1]);
  grid.datagrid({});
  expect(seen()).toEqual(['2', 0]);
});

it('a list shows what its columns make of the rows, and its button stays after a failure', async () => {
  const alert = vi.spyOn($, 'alert').mockReturnValue();
  const seen: unknown[] = [];
  Object.assign(window, {
    noteValue(this: JQuery, value: unknown, { CategoryID }: Row, index: number): string {
      seen.push([this.is('.semantic-datalist'), value, index]);
      return `<i>${CategoryID}</i>`;
    },
  });
  document.body.innerHTML = `<div class="semantic-datalist" data-options="remoteName:'sBasic.Categories',pageSize:4,listCls:'wide',
    columns:[{field:'CategoryName',columnCls:'name'},{field:'None'},{field:'None',formatter:noteValue}]"></div>`;
  startControls(['datalist']);
  const items = (): JQuery => $('.list-item.wide');
  await vi.waitFor(() => expect(items()).toHaveLength(4));
  expect(seen[1]).toEqual([true, '', 1]);
  expect(
    items()
      .first()
      .find('.row > div')
      .get()
      .map((cell) => cell.innerHTML),
  ).toEqual(['Boxes', '', '<i>BOXES</i>']);
  await tell('next', { match: 'mode=getDataset', title: 'Busy' });
  $('.datalist-next').trigger('click');
  await vi.waitFor(() => expect([alert.mock.calls.length, $('.datalist-next:not(.disabled)').length]).toEqual([1, 1]));
  $('.datalist-next').trigger('click');
  await vi.waitFor(() => expect(items()).toHaveLength(8));
  alert.mockRestore();
});

it('a grid that is only for reading hides the buttons that change it', () => {
  document.body.innerHTML = `<div><div class="ui buttons"><button class="ui button datagrid-btn"></button><button class="ui button"></button></div>
    <table class="semantic-datagrid" data-options="readonly:true"><thead><tr></tr></thead></table></div>`;
  startControls(['datagrid']);
  expect($('button:visible').is('.datagrid-btn')).toBe(false);
  expect($('button:visible')).toHaveLength(1);
});

it("authors are told which options of the app's pages nothing reads here", () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  document.body.innerHTML = `<div><table id="dg" class="semantic-datagrid" data-options="sort:'A',onBeforeLoad:alert,onLoadSuccess:alert,rowStyler:alert">
    <thead><tr><th data-options="field:'A',sortable:true,required:true,hidden:false"></th></tr></thead></table></div>
    <div id="df" class="semantic-form"><input id="c" class="semantic-refval" name="A" data-options="valueField:'A',columnMatches:[],columnMatchs:[]"></div>`;
  checkPage();
  const told = warn.mock.calls.map(([line]) =>
    /^(\w+ #\w+.*?): the option "(\w+)" is read by nothing on these pages/.exec(line)?.slice(1).join(' '),
  );
  expect(told).toEqual([
    'datagrid #dg sort',
    'datagrid #dg onBeforeLoad',
    'refval #c columnMatches',
    'refval #c columnMatchs',
    'datagrid #dg column "A" sortable',
    'datagrid #dg column "A" required',
  ]);
});
