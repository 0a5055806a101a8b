// What page scripts and the markup of work lists rely on.
import $ from 'jquery';
import { expect, test, vi } from 'vitest';
import '../../test/support/grid';
import { tell } from '../../test/support/tell';
import type { Row } from '../data/records';
import './helpers';
import { flow } from './flow';
import './lists';
import { loadDialogs } from './parts';

test('a page script puts its own function before one that has yet to load', async () => {
  const said: string[] = [];
  const { createHastenForm } = flow;
  flow.createHastenForm = () => {
    said.push('mine');
    createHastenForm();
  };
  flow.createHastenForm();
  await vi.waitFor(() => expect($('#flowHastenModal').length).toBe(1));
  await loadDialogs();
  expect(said).toEqual(['mine']);
});

test('a work list names its columns by their headers, tells formatters the column, counts in its card, and says what it waits for', async () => {
  await tell('reset', { user: 'demo' });
  Object.assign(window, { where: (value: unknown, _row: unknown, column: number) => `${value} in ${column}` });
  document.body.innerHTML = `<div class="tarn-card"><h4 class="card-header-title"></h4><div><div>
    <div class="datagrid-toolitem"><button class="btn">Refresh</button></div>
    <table id="dgTodo" class="bootstrap-datagrid flowgrid" data-options="flowType:'todo',readonly:true"><thead><tr>
      <th data-options="field:'FLOW_DESC',title:'Flow'">Which flow</th><th data-options="field:'FORM_PRESENT_CT',formatter:where"></th>
    </tr></thead><tbody></tbody></table></div></div></div>`;
  const list = $('#dgTodo');
  const firstRow = () => list.find('tbody tr').first().children('[data-field]');
  list.flowgrid({});
  list.flowgrid('load');
  await vi.waitFor(() => expect(firstRow().text()).toBe('Which flowOrder approvalOrder 24155 in 1'));
  expect($('.card-header-title').text()).toBe('Todo 4');
  expect($('.btn').is(':visible')).toBe(false);
  list.flowgrid('loading', 'Your <items> follow');
  expect($('.datagrid-mask-msg').text()).toBe('Your <items> follow');
  list.flowgrid('loaded');
  expect($('.datagrid-mask-msg').length).toBe(0);

  // Neither the user nor the item's data may go to another site.
  Object.assign((list.flowgrid('getRows') as Row[])[0], { FORM_NAME: '', WEBFORM_NAME: 'https://elsewhere/leave' });
  list.flowgrid('open', 0);
  await vi.waitFor(() => expect($('#alertModal').text()).toContain('This item has no page here'));
  $('#alertModal .btn-ok').trigger('click');
  await vi.waitFor(() => expect($('#alertModal').length).toBe(0));

  // A server without workflow answers with no list: the rows stay, and nothing is told.
  await tell('next', { match: 'Type=ToDoList', text: '' });
  list.flowgrid('load');
  await vi.waitFor(() => expect($('.datagrid-mask').length).toBe(0));
  expect([firstRow().length, $('#alertModal').length]).toEqual([2, 0]);
});
