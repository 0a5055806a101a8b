/*
 * Checks how handler names are built, how a new function is appended to a script, and how the
 * start of its work is found again. The lookup cases carry the expected position inside the script
 * text itself, so no offsets have to be counted by hand.
 */
import { expect, test } from 'vitest';
import { addHandler, findHandler, handlerName, handlerStyles } from './handlers';

const { event, script } = handlerStyles;

// Empty parts drop out before the joining, so they leave no doubled "_"; a leading digit gets one
// in front, as no name may begin with it.
test.each([
  [['grid1', 'onLoad'], 'grid1_onLoad'],
  [['grid 1', '', 'on-load'], 'grid_1_on_load'],
  [['客戶', undefined, 'onLoad'], '客戶_onLoad'],
  [['1st'], '_1st'],
  [[undefined], ''],
])('%j is named %s', (parts, name) => expect(handlerName(...parts)).toBe(name));

test('a new function stands at the end of the script', () => {
  const handler = { name: 'a', arguments: ['row', 'index'], content: 'return true;' };
  expect(addHandler('', handler, event)).toBe('exports.a = function(row, index)\r\n{\r\n\treturn true;\r\n};\r\n');
  // A script that has text gets a line break before the function, and missing content leaves a
  // blank line as the body.
  expect(addHandler('var b;', { name: 'a' }, script)).toBe('var b;\r\nfunction a()\r\n{\r\n\r\n}\r\n');
});

/** The sign ^ tells where the work begins; without it the function is not there. */
test.each([
  [script, 'function a()\r\n{\r\n^\r\n}\r\n'],
  [script, 'function  a (row, { b = (1) } = {}) { ^return 1; }'],
  [script, 'var a = function (row) {\n\t^run();\n};'],
  [script, 'window.a = async row => {^}'],
  [script, 'const a = (row) => ^row + 1;'],
  [script, '// function a()\nfunction b() { a(); }\nfunction a(){^}'],
  [script, '/* function a() {} */ "function a() {}"; x.a = function () {}; function aa() {} var a = 1; a(function () {});'],
  [script, 'b.replace(/[/`"]/g, 1 / 2);\nfunction a(c = /[)]/) { ^return `c`; }'],
  [event, 'exports.a=function(row){^}'],
  [event, 'exports.a = ^known;\nrun();'],
  [event, 'function a() {}'],
])('%#: %s', (style, marked) => {
  // Everything before the sign stays in place when it is removed, so its index is also the offset
  // in the bare script: 25 for 'window.a = async row => {^}'.
  const position = marked.indexOf('^');
  const at = findHandler(marked.replace('^', ''), 'a', style);
  expect(at).toBe(position < 0 ? undefined : position);
});
