/*
 * Checks how a page's marked elements are started and how the registry below lets scripts replace
 * what it offers. Before each test the entries of the started types in `$.fn` give way to
 * recorders that push into one shared list, and afterwards the saved entries return and the body
 * is emptied. The first test runs `startPage` over markup and compares that list; the others call
 * the registry's functions directly and do not read it.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { family } from './family';
import './model';
import { begin, type Control, contextOf, createObj, parseOptions, replace } from '../kit/control/registry';
import { startPage } from './startup';

interface SampleOps {
  init(set: JQuery, given?: object): void;
  name(set: JQuery): string;
}
type Any = Record<string, Control<SampleOps> | undefined>;
const types = $.fn as unknown as Any;
const standing: Any = {};
const started: string[] = [];

/** Stand-ins for every control type, which only tell that they were started. */
beforeEach(() => {
  started.length = 0;
  for (const name of family().started) {
    standing[name] = types[name];
    const init = (set: JQuery): void => {
      // Parsing stands before the push, so an element whose options throw leaves no entry:
      // "datagrid broken" is absent from the expected list.
      const options = $.parseOptions(set);
      if (set.length) started.push(`${name} ${set.attr('id')}${options.width ?? ''}`);
    };
    // Reads no options, which is why "query broken" is expected although the same table failed in
    // `init`.
    const initQuery = (set: JQuery): void => void started.push(`query ${set.attr('id')}`);
    types[name] = createObj(name, { methods: { init, initQuery } }) as Control<SampleOps>;
  }
});
afterEach(() => {
  Object.assign(types, standing);
  document.body.innerHTML = '';
});

it('starts the marked elements in the order of the types, past a broken one', () => {
  const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
  document.body.innerHTML = `
    <input id="date" class="bootstrap-datebox" style="width:120px">
    <input id="both" class="bootstrap-refval bootstrap-combobox">
    <table id="grid" class="bootstrap-datagrid" data-options="remoteName:'a.b'"></table>
    <table id="broken" class="bootstrap-datagrid" data-options="onLoad:nobody"></table>
    <table id="next" class="bootstrap-datagrid"></table>
    <div id="code" class="bootstrap-QRcode"></div><div id="map" class="bootstrap-geomap"></div>
    <form id="form" class="bootstrap-form"></form>`;
  // Plays a type that the page does not load: `startControls` skips it, so the `map` element
  // brings neither an entry nor an error.
  types.geomap = undefined;
  startPage();
  // The form stands last in the markup but starts first, as the types set the order. An element
  // with two markers starts once for each, and "date120" carries the width from its style.
  expect(started).toEqual([
    'form form',
    'datagrid grid',
    'datagrid next',
    'combobox both',
    'datebox date120',
    'refval both',
    'QRcode code',
    'query grid',
    'query broken',
    'query next',
  ]);
  expect(errors).toHaveBeenCalledOnce();
  expect(errors.mock.calls[0][0]).toMatch(/datagrid #broken.*nobody/);
  errors.mockRestore();
});

it('lets a later script replace operations and helpers, and everything uses the new ones', () => {
  const calls: unknown[] = [];
  const methods = {
    name: () => 'old',
    // Asks for the name through the control itself, so a `name` that is replaced later is found
    // here too.
    greet: (set: JQuery & { sample?: Control<SampleOps> }, given: unknown) => calls.push(set.sample?.('name'), given, $.getRandomId()),
  };
  types.sample = createObj('sample', { methods, template: 'x' } as { methods: object }) as Control<SampleOps>;
  const call = (...given: unknown[]): unknown =>
    (types.sample as unknown as (this: JQuery, ...all: unknown[]) => unknown).call($(), ...given);
  const before = $.getRandomId;
  $.getRandomId = () => 'first';
  call('greet', 1, 2);
  replace(types.sample.methods, 'name', (previous) => (set) => `${previous(set)} and new`);
  replace($, 'getRandomId', (previous) => () => `${previous()}, second`);
  call('greet');
  // `afterEach` brings back only the control types, so helpers replaced on `$` are put back by
  // hand.
  $.getRandomId = before;
  expect(calls).toEqual(['old', 1, 'first', 'old and new', undefined, 'first, second']);
  expect([call('missing'), call(3), call()]).toEqual([undefined, undefined, undefined]);
  expect((types.sample as unknown as { template: string }).template).toBe('x');
  delete types.sample;
  const read = $.parseOptions;
  replace($, 'parseOptions', (previous) => (element) => ({ ...previous(element), later: true }));
  expect([begin(document.createElement('i'), 'sample'), parseOptions(document.body).later]).toEqual([{ later: true }, true]);
  $.parseOptions = read;
});

it.each<[string, string, object]>([
  ["width:1,a:'x'", 'width:120px;height:50%', { width: 120, height: '50%', a: 'x' }],
  ['{width:5}', 'width:auto', { width: undefined }],
  ['{maxWidth:5}', 'min-width:12.7px;left:0px', { maxWidth: 5, minWidth: 12, left: undefined }],
])('reads the options %s with the style %s', (options, style, expected) =>
  expect($.parseOptions($('<div>').attr({ 'data-options': options, style }))).toEqual(expected),
);

it("lets a page's handlers use their control as a set of elements and as the element", () => {
  document.body.innerHTML = '<select id="city"><option value="K">Kiel</option><option value="M" selected>Malmö</option></select>';
  const context = contextOf(document.querySelector('select') as HTMLSelectElement);
  expect([context.val(), context.attr('id'), $(context).val(), $(context)[0].id]).toEqual(['M', 'city', 'M', 'city']);
  expect([context.id, context.value, context.options[context.selectedIndex].text, context.getAttribute('id')]).toEqual([
    'city',
    'M',
    'Malmö',
    'city',
  ]);
  context.value = 'K';
  expect(context.find(':selected').text()).toBe('Kiel');
});
