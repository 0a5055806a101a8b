/*
 * Runs a real grid and form on a small page and checks how a stored work item opens. The item goes
 * into session storage under the key that the address carries as "p", and a fake loadData answers
 * with the rows of the case. Starting the controls then leads to the form's open method, replaced
 * here by a spy, once the fake clock has passed the delay. The grid module adds to the datagrid's
 * methods, so the datagrid is imported before it.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../model';
import '../dialogs';
import '../formats';
import '../rules';
import '../form';
import '../datagrid';
import './handlers';
import './grid';
import type { DatasetResult } from '../../data/records';
import { startControls } from '../startup';

const loadData = vi.fn<typeof $.loadData>();
const alert = vi.fn<typeof $.alert>();
const open = vi.fn();
const forms = $.fn.form.methods as unknown as Record<string, unknown>;
/**
 * Kept because the methods object is shared: afterEach puts the real open back.
 */
const standing = forms.open;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn($, 'loadData').mockImplementation(loadData);
  vi.spyOn($, 'alert').mockImplementation(alert);
  forms.open = (_form: JQuery, to: object) => open(to);
});
afterEach(() => {
  vi.useRealTimers();
  forms.open = standing;
  open.mockReset();
  alert.mockClear();
  window.history.replaceState(null, '', window.location.pathname);
  document.body.textContent = '';
});

/** Opens the page for a work item; the server finds the rows. */
function openFor(item: object, rows: object[]): void {
  // Answers within the call itself, so the delay before opening is all that the fake clock has to
  // pass.
  loadData.mockImplementation((_name, _params, success) => success?.({ rows, total: rows.length, keys: 'ID' } as DatasetResult as never));
  sessionStorage.setItem('0a1b2c3d', JSON.stringify({ XomlName: 'x', ...item }));
  window.history.replaceState(null, '', '?p=0a1b2c3d');
  document.body.innerHTML = `
    <div id="df" class="bootstrap-form" data-options="remoteName:'sA.ROWS',isShowFlowIcon:true">
      <div><label class="form-field" data-options="field:'ID',defaultValue:'constant[7]'"></label></div>
      <div class="form-editor"><input class="form-control" name="ID"></div></div>
    <div class="table-responsive"><button id="add">Add</button>
      <table class="bootstrap-datagrid" data-options="remoteName:'sA.ROWS',editForm:'df'"><thead><tr><th data-options="field:'ID'"></th></tr></thead></table></div>`;
  startControls(['form', 'datagrid']);
}

const stored = { ID: 1 };
// History wins over mode 2. An insert takes ID 7 from the form's default, even where the server
// returned a stored row with ID 1.
it.each<[string, object, object[], string, object]>([
  ['edits', { NAVIGATOR_MODE: '2' }, [stored], 'updated', stored],
  ['edits', { NAVIGATOR_MODE: 2 }, [stored], 'updated', stored],
  ['looks at', { NAVIGATOR_MODE: '2', openStatus: 'history' }, [stored], 'view', stored],
  ['adds', { NAVIGATOR_MODE: 1 }, [], 'inserted', { ID: 7 }],
  ['adds', { NAVIGATOR_MODE: '3', NAVMODE: 'Insert' }, [stored], 'inserted', { ID: 7 }],
  ['cannot edit what is gone:', { NAVIGATOR_MODE: '2' }, [], 'view', {}],
])('a work item %s %j %j', (_how, item, rows, status, row) => {
  // The semicolon inside the quotes stays, while the one between the conditions becomes " and ".
  openFor({ FORM_PRESENTATION: "ID='a;b';LINE=2", ...item }, rows);
  expect(loadData).toHaveBeenLastCalledWith(
    'sA.ROWS',
    expect.objectContaining({ whereStr: "ID='a;b' and LINE=2", page: 1 }),
    expect.anything(),
    expect.anything(),
    expect.anything(),
  );
  expect($('#add').is(':visible')).toBe(false);
  // 999 and 1 make the full 1000 ms, which pins the delay from both sides.
  vi.advanceTimersByTime(999);
  expect(open).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(open.mock.calls).toEqual([[{ row, status, keys: 'ID' }]]);
  expect(alert.mock.calls).toEqual(rows.length || status === 'inserted' ? [] : [['Data is deleted, please refresh', 'warning']]);
});
