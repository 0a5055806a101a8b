// The field controls of the app's own pages.
import { type Case, CUSTOMERS, ITEMS, runFields, type Showing } from '../../test/families/fields';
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

/**
 * Lists the controls with their options and the values that they must take and give back. A pair
 * is what is set and what is then read; a single entry comes back as it was, even where it is no
 * date, such as 'soon'. `empty` is the value of a control that was given none: the slider's is its
 * minimum 2, and three joined inputs give '--'. With the format `YYY` years count from 1911, so
 * '2009-12-31' is read as '98/12/31', because 2009 - 1911 = 98.
 */
const CASES: Case[] = [
  { type: 'combobox', markup: '<select></select>', options: ITEMS, values: [['2'], [1, '1'], ['9']], empty: '' },
  { type: 'datebox', options: '', values: [['2024-05-03'], ['2024-05-03T00:00:00', '2024-05-03'], ['soon']], empty: '' },
  {
    type: 'datebox',
    options: `dataType:'varchar8',format:'yyyy/MM/dd'`,
    values: [['20240503'], ['2024053'], ['n/a'], ['unknown!']],
    empty: '',
  },
  ...['dd/mm/yyyy', 'YYY/mm/dd', 'yyyy.mm.dd'].map((format) => ({
    type: 'datebox',
    options: `dataType:'varchar8',format:'${format}'`,
    values: [['20240503']] as [string][],
    empty: '',
  })),
  {
    type: 'datebox',
    options: `format:'dd/mm/yyyy'`,
    values: [['05/03/2024'], ['2024-03-05T00:00:00', '05/03/2024'], ['28/03/2024']],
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
  { type: 'dateselect', options: `format:'yyyy-mm-dd',yearRangeTo:-15`, values: [['1950-12-31'], ['2026-02-28']], empty: '' },
  { type: 'slider', options: 'min:2,max:8', values: [[5], ['7', 7], [2.5]], empty: 2 },
  { type: 'multiinput', options: `count:3,separator:'-'`, values: [['x-y-z'], ['x-y', 'x-y-'], ['x-y-z-w']], empty: '--' },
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

/**
 * Controls that show a value before anybody has chosen one. Each entry has the control, the value
 * it shows and something a user does that ends on that same value: the year goes to 2023 and back
 * to 2024, the pointer is released on a slider that stays at 0, the switch is clicked twice and is
 * at 'N' again. Comparing the value before and after therefore can't tell that somebody has been
 * there.
 */
const SHOWS_SOMETHING: Showing[] = [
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

// Stands last because both tables are constants, which cannot be read before their own lines have
// run. The imports above have by then put the controls on `$.fn`, where they are found by name.
runFields(CASES, SHOWS_SOMETHING);
