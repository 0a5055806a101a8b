// What every field control promises to forms, grids and page scripts, whichever type it is.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { tell } from '../../test/support/tell';
import '../core/model';
import '../core/dialogs';
import '../core/files';
import '../core/rules';
import '../core/formats';
import '../core/form';
import '../core/datagrid';
import '../core/adapter/handlers';
import './combobox';
import './datebox';
import './dateselect';
import './fileupload';
import './multiinput';
import './QRcode';
import './refval';
import './selectoptions';
import './signature';
import './slider';
import './switch';
import './timebox';
import { fieldPort } from '../core/form/fields';
import { startControls } from '../core/startup';
import { fill, valueToSave } from '../data/recordform/filled';

const ITEMS = `items:[{value:'1',text:'One'},{value:'2',text:'Two <b>&</b>'}]`;
const CUSTOMERS = `remoteName:'sBasic.Customers',valueField:'CustomerID',textField:'CompanyName'`;

interface Case {
  type: string;
  markup?: string;
  options: string;
  /** What is set, and what is read back when that is written otherwise. */
  values: [set: unknown, read?: unknown][];
  /** What an emptied field answers. */
  empty: unknown;
}

const CASES: Case[] = [
  { type: 'combobox', markup: '<select></select>', options: ITEMS, values: [['2'], [1, '1'], ['9']], empty: '' },
  { type: 'datebox', options: '', values: [['2024-05-03'], ['2024-05-03T00:00:00', '2024-05-03'], ['soon']], empty: '' },
  {
    type: 'datebox',
    options: `dataType:'varchar8',format:'yyyy/MM/dd'`,
    values: [['20240503'], ['2024053'], ['n/a'], ['unknown!']],
    empty: '',
  },
  { type: 'datebox', options: `format:'YYY/mm/dd'`, values: [['113/05/03'], ['99/12/31'], ['2009-12-31', '98/12/31']], empty: '' },
  { type: 'timebox', options: 'minuteStep:15', values: [['09:05'], ['9:05', '09:05'], ['noon']], empty: '' },
  { type: 'refval', options: CUSTOMERS, values: [['OAKHI'], ['nobody']], empty: '' },
  {
    type: 'switch',
    markup: '<input type="checkbox">',
    options: `onValue:'true',offValue:'false'`,
    values: [[true, 'true'], ['1', 'false'], ['true']],
    empty: 'false',
  },
  { type: 'selectoptions', options: ITEMS, values: [['2'], ['9'], [1, '1']], empty: '' },
  { type: 'selectoptions', options: `mode:'button',multiple:true,separator:';',${ITEMS}`, values: [['1;2'], ['2']], empty: '' },
  { type: 'selectoptions', options: `mode:'dialog',multiple:true,${ITEMS}`, values: [['1,2'], ['9']], empty: '' },
  { type: 'selectoptions', options: `showTextbox:true,${ITEMS}`, values: [['2'], ['my own']], empty: '' },
  {
    type: 'dateselect',
    options: `format:'yyyy-mm-dd',year:2024,month:5,day:3`,
    values: [['1931-12-31'], ['2023-02-28T00:00:00', '2023-02-28'], ['unknown']],
    empty: '2024-05-03',
  },
  {
    type: 'dateselect',
    options: `format:'YYY/mm/dd',year:2024,month:2,day:1`,
    values: [['99/12/31'], ['098/02/28'], ['5/01/01']],
    empty: '113/02/01',
  },
  { type: 'slider', options: 'min:2,max:8', values: [[5], ['7', 7], [2.5]], empty: 2 },
  { type: 'multiinput', options: `count:3,separator:'-'`, values: [['x-y-z'], ['x-y', 'x-y-'], ['x-y-z-w', 'x-y-z']], empty: '--' },
  {
    type: 'multiinput',
    options: `separator:'#',items:[{text:'('},{text:')',showTextbox:true},{text:'ext'}]`,
    values: [['02#1234']],
    empty: '#',
  },
  { type: 'fileupload', options: `folder:'orders'`, values: [['a b & c.png']], empty: '' },
  { type: 'signature', options: 'height:120', values: [['PHN2Zy8%2B'], ['no picture %']], empty: '' },
  { type: 'QRcode', options: 'height:90', values: [['A1'], [7]], empty: '' },
];

/** Fields that show something for an empty value: a stored empty value stays, until somebody enters or sets what they show already. */
const SHOWS_SOMETHING: [given: Pick<Case, 'type' | 'markup' | 'options'>, shown: unknown, enter: (field: JQuery) => void][] = [
  [
    { type: 'dateselect', options: `format:'yyyy',year:2024` },
    '2024',
    (field) => field.siblings('select').val('2023').trigger('change').val('2024').trigger('change'),
  ],
  [{ type: 'slider', options: '' }, 0, (field) => field.get(0)?.dispatchEvent(new PointerEvent('pointerup'))],
  [
    { type: 'switch', markup: '<input type="checkbox">', options: `onValue:'Y',offValue:'N'` },
    'N',
    (field) => [field, field].forEach((box) => void box.get(0)?.click()),
  ],
];

type AnyControl = (operation: string, argument?: unknown) => unknown;

/** A form with one field, started as pages start it. */
function start({ type, markup = '<input type="text">', options }: Pick<Case, 'type' | 'markup' | 'options'>): {
  form: JQuery;
  field: JQuery;
  run: AnyControl;
} {
  const field = $(markup).addClass(`form-control bootstrap-${type}`).attr({ name: 'F', 'data-options': options });
  const form = $(
    '<div id="df" class="bootstrap-form"><div><label class="form-field" data-options="field:\'F\'">Field</label></div><div class="form-editor"></div></div>',
  );
  form.find('.form-editor').append(field);
  form.appendTo(document.body);
  startControls(['form', type]);
  const control = (field as unknown as Record<string, AnyControl>)[type];
  return { form, field, run: control.bind(field) };
}

beforeEach(async () => {
  await tell('reset', { user: 'demo' });
});
afterEach(() => {
  vi.restoreAllMocks();
  $('.modal').modal('hide');
  document.body.textContent = '';
});

describe.each(CASES)('$type {$options}', (given) => {
  it('starts from markup, keeps what a row holds, locks and clears', () => {
    const { form, field, run } = start(given);
    expect(run('options')).toMatchObject({});
    for (const [value, read = value] of given.values) {
      form.form('loadRow', { F: value });
      expect(form.form('getRow')).toEqual({ F: read });
    }
    const open = (): number => field.closest('.form-editor').find('input, select, button').filter(':visible:enabled').length;
    const before = open();
    form.form('status', 'view');
    expect(open()).toBe(0);
    form.form('status', 'inserted');
    expect(open()).toBe(before);
    form.form('loadRow', {});
    expect(form.form('getRow')).toEqual({ F: given.empty });
    form.form('clear');
    expect(form.form('getRow')).toEqual({ F: given.empty });
    expect(run('unknown')).toBeUndefined();
  });

  it('starts twice without a second set of parts', () => {
    const { field, run } = start(given);
    const parts = field.closest('.form-editor').find('*').length;
    run('init');
    expect(field.closest('.form-editor').find('*').length).toBe(parts);
  });
});

describe.each(SHOWS_SOMETHING)('$type: an empty value that shows as something', (given, shown, enter) => {
  it.each<[string, (field: JQuery) => unknown, unknown]>([
    ['stays empty when nobody touches it', () => undefined, null],
    ['gives way to what is shown when the user enters that', enter, shown],
    ['gives way to what is shown when a script sets that', (field) => field.setValue(shown), shown],
  ])('%s', (_, touch, saved) => {
    const { field } = start(given);
    const port = fieldPort(field[0]);
    for (const value of [shown, null]) fill(field[0], port, value);
    expect(port.read()).toBe(shown);
    touch(field);
    expect(valueToSave(field[0], port)).toBe(saved);
  });
});
