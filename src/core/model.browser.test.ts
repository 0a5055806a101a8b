import $ from 'jquery';
import { afterEach, expect, it, vi } from 'vitest';
import { guard } from '../kit/control/registry';
import './model';

afterEach(() => {
  window.history.replaceState(null, '', window.location.pathname);
  document.body.innerHTML = '';
});

it('gives a control type all that its record holds', () => {
  const record = { methods: { count: (set: JQuery) => set.length }, defaults: { a: 1 }, name: 'Stars', length: 5, version: 2 };
  const type = $.createObj('stars', record) as unknown as typeof record & ((operation: string) => unknown);
  Object.assign($.fn, { stars: type });
  expect({ ...type }).toEqual(record);
  type.name = 'Moons'; // later scripts may change it
  expect([type.name, type.call($('<a><b>') as never, 'count')]).toEqual(['Moons', 1]);
});

it("hands on the opening page's parameters", () => {
  expect([$.getEncryptParameters(), $.getEncryptParameter('REPORT_ID')]).toEqual([undefined, '']);
  sessionStorage.setItem('0a1b2c3d', '{"REPORT_ID":"7"}');
  window.history.replaceState(null, '', '?P=0a1b2c3d');
  expect([$.getEncryptParameter('REPORT_ID'), $.getEncryptParameter('other')]).toEqual(['7', undefined]);
  sessionStorage.removeItem('0a1b2c3d');
  expect($.getEncryptParameter('REPORT_ID')).toBe('');
});

it("calls the page's functions by name, with one argument and a receiver", () => {
  const greet = vi.fn(function (this: unknown, name: string) {
    return [this, name];
  });
  Object.assign(window, { greet });
  expect([$.callFunction('greet', 'Ann', 'form'), $.callFunction('nobody', 1)]).toEqual([['form', 'Ann'], undefined]);
});

it.each<[string | null, string[]]>([
  [null, ['f1 Qty', 'f2 Qty']],
  ['dfMaster', ['f1 Qty']],
])('tells the formula fields of %s of a change', (control, expected) => {
  const told: string[] = [];
  const bindings: Record<string, string> = { f1: 'dfMaster', f2: 'dgDetail' };
  const fieldonblur = function (this: JQuery, operation: string, field: string): unknown {
    if (operation === 'options') return { bindingObject: bindings[`${this.attr('id')}`] };
    told.push(`${this.attr('id')} ${field}`);
    return undefined;
  };
  Object.assign($.fn, { fieldonblur });
  document.body.innerHTML = '<i id="f1" class="bootstrap-fieldonblur"></i><i id="f2" class="bootstrap-fieldonblur"></i>';
  $.triggerValueChanged(control, 'Qty');
  expect(told).toEqual(expected);
});

it('options that cannot be read are told once, with their element', () => {
  const error = vi.spyOn(console, 'error').mockReturnValue();
  const element = $<HTMLElement>(`<table id="dg" data-options="sort:'Name,order:'asc'"></table>` as never)[0];
  for (const who of ['datagrid', 'form']) expect(guard(who, element, () => $.parseOptions(element), {})).toEqual({});
  expect(error.mock.calls).toEqual([[`datagrid #dg: its data-options cannot be read: sort: "," or "}" expected at "asc'}"`]]);
});
