// What page scripts and markup of the alternate style rely on, and its fields.
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../../bundles/second';
import '../../bundles/alternate';
import '../../bundles/alternatechoices';
import '../../bundles/alternatelists';
import '../../../app/styles/second.css';
import { tell } from '../../../test/support/tell';
import { family } from '../../core/family';
import { startControls } from '../../core/startup';
import type { Row } from '../../data/records';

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
  $.loadRemoteData = (name) => void read.push(name);
  document.body.innerHTML = `<div><table class="semantic-datagrid" data-options="remoteName:'a.grid'"><thead><tr></tr></thead></table></div>
    <div class="semantic-datalist" data-options="remoteName:'a.list',pageSize:1"></div>
    <div class="semantic-carousel" data-options="remoteName:'a.carousel'"></div>
    <select class="semantic-combobox" data-options="remoteName:'a.combobox'"></select>
    <input class="semantic-selectoptions" data-options="remoteName:'a.options'">`;
  startControls(family().started);
  expect(read.sort()).toEqual(['a.carousel', 'a.combobox', 'a.grid', 'a.list', 'a.options']);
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

it('a form that only shows locks the buttons and choices of its fields, too', () => {
  const form = shows(`<input class="form-control semantic-refval" name="a"><input class="form-control semantic-fileupload" name="b">
    <input class="form-control semantic-selectoptions" name="c" data-options="items:[{value:1,text:'One'}]">`);
  form.form('status', 'view');
  expect(form.find('button, input').filter(':enabled')).toHaveLength(0);
  form.form('status', 'inserted');
  expect(form.find('button, input').filter(':disabled')).toHaveLength(0);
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
