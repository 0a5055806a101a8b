/*
 * Checks the reader of options texts and of button actions against small made-up scopes instead of
 * the page's globals. Options are compared as records or by the message of their refusal. Actions
 * go through two stages, reading and pressing, and the cases tell apart which of them throws.
 */
import { describe, expect, it } from 'vitest';
import { readAction, readOptions } from './options';

const onLoad = () => 'loaded';
const formatValue = () => 'formatted';
const scope = { onLoad, limits: { top: 5 }, $: { fn: { datagrid: { methods: { formatValue } } } } };

describe('readOptions', () => {
  // Functions are equal only when they are the same one, so onLoad and formatValue must come back
  // as they are, not called.
  it.each<[string, unknown]>([
    ['', {}],
    ["remoteName:'sBasic.Customers',duplicateCheck:true", { remoteName: 'sBasic.Customers', duplicateCheck: true }],
    ["{format:'yyyy-mm-dd',readonly:false}", { format: 'yyyy-mm-dd', readonly: false }],
    ["items:[{value:'1',text:\"It's\"},],'a-b':-1.5e2, n:null", { items: [{ value: '1', text: "It's" }], 'a-b': -150, n: null }],
    [String.raw`defaultValue:'constant[\'0\']', t:'a\u0041\n', path:'C:\\x'`, { defaultValue: "constant['0']", t: 'aA\n', path: 'C:\\x' }],
    ['onLoad:onLoad,top:limits.top,gone:limits.none', { onLoad, top: 5, gone: undefined }],
    ['formatter:$.fn.datagrid.methods.formatValue', { formatter: formatValue }],
    ["title:'{a:1, b:[2]}' /* a remark */", { title: '{a:1, b:[2]}' }],
  ])('reads %s', (text, record) => expect(readOptions(text, scope)).toEqual(record));

  // The last text is wrapped in braces first and becomes "{a:1}, b:{}": the record closes after 1,
  // and what is left over is refused.
  it.each([
    ["a:'open", /closing '/],
    ['a:1 b:2', /^a: "," or "}" expected at "b:2/],
    ['onLoad:missing', /^onLoad: missing is not a global/],
    ['a:onLoad()', /expected at "\(/],
    ['a:function(){ return 1 }', /function is not a global/],
    ['a:1}, b:{', /the end expected/],
  ])('refuses %s and says where', (text, message) => expect(() => readOptions(text, scope)).toThrow(message));
});

describe('readAction', () => {
  const calls: unknown[] = [];
  const page = {
    save: (...given: unknown[]) => calls.push(given),
    // The selector is recorded ahead of the arguments, so one list shows both where the call went
    // and what it was given.
    $: (selector: string) => ({ datagrid: (...given: unknown[]) => calls.push([selector, ...given]) }),
  };
  it.each<[string, unknown[]]>([
    ['save', []],
    ["save(1,'a;b');", [1, 'a;b']],
    ["$('#dg').datagrid('edit_row',3)", ['#dg', 'edit_row', 3]],
  ])('runs %s', (text, given) => {
    // Emptied in place, because the page's functions push into this very list and the cases share
    // it.
    calls.length = 0;
    readAction(text, page)();
    expect(calls).toEqual([given]);
  });

  // The returned function is never called here, so the refusal must come from the reading.
  // Arguments are read with an empty scope, which is why `document` is unknown there.
  it.each([
    "save();alert('x')",
    'save(document.cookie)',
    'a=1',
    "eval('alert(1)')",
    "save('').constructor('alert(1)')",
    "save.constructor('alert(1)')",
    "$('<img src=x onerror=alert(1)>').datagrid('load')",
  ])('refuses %s when it is read', (text) => expect(() => readAction(text, page)).toThrow());
  // `expect` gets the action itself: reading it succeeds, and the name is looked up only when it
  // is called.
  it('names a missing function when it is pressed', () => expect(readAction('gone(1)', page)).toThrow(/gone is not a function/));
});
