// The query panel of phone pages: in a dialog, on the grid's page, and as one search for all fields.
import $ from 'jquery';
import { beforeEach, expect, it } from 'vitest';
import * as mobileKit from '../../kit/mobile';
import '../control/enabling';
import { setKit } from '../control/kit';
import { createControl, keepOptions, start } from '../control/registry';
import '../fields/dates';
import '../fields/refval';
import '../form';
import '.';

// Closing a dialog goes through this kit, so it is set before the first panel starts.
setKit(mobileKit);
const told: string[][] = [];
// Keeps each condition with the id of the grid that got it; its queryText becomes the caption of
// the first button in mode 'panel'.
createControl('datagrid', {
  methods: { setWhere: (set, where: string) => void told.push([set[0].id, where]) },
  defaults: { queryText: 'Query' },
});

const one = <E extends HTMLElement = HTMLInputElement>(selector: string): E => $<E>(selector)[0];
const field = (id: string, options: string): string => `<input id="${id}" tarnic-options="queryField:'${id}',${options}">`;
/**
 * NONE and the checkbox have no queryField, so whatever they hold stays out of the condition. AGE
 * and CITY name no dataType: 30 goes in bare, while Ulm is quoted.
 */
const FIELDS =
  field('NAME', "queryTable:'EMP',condition:'%%',dataType:'string',field:'NAME',defaultValue:{type:'constant',value:['Ann']}") +
  field('AGE', "condition:'>='") +
  field('NONE', "dataType:'string'") +
  `<input type="checkbox" id="box" value="kept"><select id="CITY" tarnic-options="queryField:'CITY',condition:'='"><option></option><option>Ulm</option></select>`;

function show(queryMode: string | undefined, search = ''): void {
  const panel = `<div class="tarn-query" id="panel">${FIELDS}</div>`;
  const inDialog = queryMode !== 'panel' && queryMode !== 'fuzzy';
  const grids = `<table class="tarn-datagrid" id="grid"></table><table class="tarn-datagrid" id="other"></table>`;
  document.body.innerHTML = `<div data-role="page" id="list">${search}${inDialog ? '' : panel}${grids}</div>
    <div data-role="page" id="ask">${inDialog ? panel : ''}</div>`;
  // Only the first grid names the place of the panel, so the condition goes to it alone; if
  // neither did, both would get it.
  keepOptions($('#grid'), { queryObjectID: inDialog ? '#ask' : '#panel' });
  // The list is active before the dialog opens, so that closing the dialog can lead back to it.
  mobileKit.changePage('#list');
  start('query', one('#panel'), { viewPage: '#list', queryMode });
  if (inDialog) mobileKit.changePage('#ask', { role: 'dialog' });
}
const captions = (): string[] =>
  $('.commandfooter a')
    .get()
    .map(({ textContent }) => textContent ?? '');

beforeEach(() => {
  // Emptied in place, because setWhere above holds on to this very array.
  told.length = 0;
  document.body.textContent = '';
});

it.each(['window', undefined])('in mode %s it stands in a dialog, which closes', async (mode) => {
  show(mode);
  expect([captions(), one('#NAME').value]).toEqual([['OK', 'Cancel'], 'Ann']);
  one('#AGE').value = '30';
  one('#NONE').value = 'x';
  one<HTMLSelectElement>('#CITY').value = 'Ulm';
  one('.form-ok').click();
  expect(told).toEqual([['grid', "EMP.NAME like '%Ann%' and AGE >= 30 and CITY = 'Ulm'"]]);
  expect(mobileKit.activePage()?.id).toBe('list');
});

it('on the page of its grid it stays, and is cleared without a new search', () => {
  show('panel');
  expect(captions()).toEqual(['Query', 'Clear']);
  one('#NAME').value = '';
  one('#AGE').value = '7';
  one('.form-ok').click();
  // Clearing loads the defaults again, so the emptied NAME shows Ann once more, but it sends no
  // condition: the grid has still heard only of AGE, as an empty NAME adds no term.
  one('.form-cancel').click();
  expect([told, one('#NAME').value, one('#AGE').value]).toEqual([[['grid', 'AGE >= 7']], 'Ann', '']);
});

it('a look-up on the page of its grid has the button that opens it', () => {
  show('panel');
  $('#panel').prepend('<input id="who" class="tarn-refval" tarnic-options="queryField:\'WHO\',condition:\'=\'">');
  // The field was added after show had started the panel; starting again builds its control and
  // button.
  start('query', one('#panel'), { viewPage: '#list', queryMode: 'panel' });
  expect($('#who + a.field-button').length).toBe(1);
});

it('one text is searched in all fields: that of the header, else the first field', () => {
  show('fuzzy', '<input class="header-query" value="5">');
  one('.form-ok').click();
  one('.form-cancel').click();
  expect($('.header-query').val()).toBe('');
  // A header field wins even when it is empty, so it has to go before the panel's own first value,
  // Ann, is taken. That text is then written into the inputs, but not into the checkbox.
  $('.header-query').remove();
  one('.form-ok').click();
  expect(told).toEqual([
    ['grid', "EMP.NAME like '%5%' or AGE >= 5 or CITY = 5"],
    ['grid', "EMP.NAME like '%Ann%' or AGE >= 'Ann' or CITY = 'Ann'"],
  ]);
  expect([one('#AGE').value, one('#box').value]).toEqual(['Ann', 'kept']);
});

it('searches for no date that can not be read, and says which one until it has changed', () => {
  show('panel');
  $('#panel').prepend(
    `<label for="day">Day</label><input id="day" class="tarn-datebox" tarnic-options="queryField:'DAY',condition:'>=',format:'yyyy/mm/dd'">`,
  );
  start('query', one('#panel'), { viewPage: '#list', queryMode: 'panel' });
  one('#day').value = '28.3.27';
  // The unreadable day ends the query before any grid is told.
  one('.form-ok').click();
  expect([told, $('.field-complaint').text()]).toEqual([[], 'Day is not in range']);
  one('#day').value = '27/3/28';
  one('.form-ok').click();
  // Only a part is compared, since the default Ann of NAME stands in the same condition.
  expect([told.length, told[0]?.[1], $('.field-complaint').length]).toEqual([1, expect.stringContaining("DAY >= '2027-03-28'"), 0]);
});
