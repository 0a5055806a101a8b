import $ from 'jquery';
import { afterEach, expect, it, vi } from 'vitest';
import '../kit/desktop/grid';
import { parse } from '../kit/desktop/parser';
import { checkFields, checkMarkup } from './desktopAdvice';

afterEach(() => void vi.restoreAllMocks());

it('authors of desktop pages are told what a grid cannot mean, its frozen columns included', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  Object.assign(window, { drawn: () => '' });
  const titles = [
    "field:'ID',width:80,frozen:true,sortble:true",
    "field:'Name',editor:'textt'",
    "field:'City',formatter:'formatValue',widht:90",
    "field:'Orders',formatter:drawn",
  ];
  const head = titles.map((options) => `<th data-options="${options}"></th>`).join('');
  document.body.innerHTML = `<table id="rows" class="desktop-datagrid"
    data-options="remoteName:'s.T',pagesize:20"><thead><tr>${head}</tr></thead></table>`;
  parse($('#rows'));
  checkMarkup();
  checkFields('s.T', [{ ID: 1, Name: 'x', Town: 'y' }]);
  const told = warn.mock.calls.flat().join('\n');
  for (const part of [
    'datagrid #rows: the option "pagesize" is read by nothing; did you mean "pageSize"?',
    'datagrid #rows column "ID": the option "sortble" is read by nothing; did you mean "sortable"?',
    'datagrid #rows column "Name": there is no editor "textt"; did you mean "text"?',
    'datagrid #rows column "City": the option "widht" is read by nothing; did you mean "width"?',
    'datagrid #rows: a column\'s field is "City", but the rows of s.T lack that; there is ID, Name, Town',
  ])
    expect(told).toContain(part);
  expect(warn.mock.calls).toHaveLength(5);
});

it('a form says what it means, and what its page lacks', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  document.body.innerHTML = `<form id="leave" class="desktop-form" data-options="showFlowItems:true,autosubmit:true"></form>`;
  checkMarkup();
  expect(warn.mock.calls.flat()).toEqual([
    'form #leave: showFlowItems needs a page of the kind "desktop-flow": the tag of its scripts says so',
    'form #leave: the option "autosubmit" is read by nothing; did you mean "autoSubmit"?',
  ]);
});
