// The form of the edition: a dialog in which a row is shown, entered or changed; also the query form of grids and reports.
import $ from 'jquery';
import { countedRows, noteCounted } from '../../core/counted';
import { markerOf } from '../../core/family';
import { formDefaults, formOperations, viewOperations } from '../../core/form/engine';
import { fieldType, formPort } from '../../core/form/fields';
import { closeTab } from '../../core/form/item';
import type { FormProfile, Step } from '../../core/form/model';
import { conditionsOf } from '../../core/form/query';
import { bindForm } from '../../core/form/start';
import { lockFields, showCloser } from '../../core/form/status';
import { buttonOf } from '../../core/inputButton';
import type { FieldPort } from '../../data/recordform/filled';
import type { FieldOptions } from '../../data/recordform/record';
import type { Row } from '../../data/records';
import { createObj, parseOptions } from '../../kit/control/registry';
import { postFile } from '../../kit/filePost';
import { formCommon } from '../shared/forms';
import { askIfStored } from './duplicates';
import { members } from './transport';

/** The workflow client's buttons, on a page that was opened for an item. */
const showFlowTools: Step = ({ set, options }) => {
  if ($.getParameter('p') && options.isShowFlowIcon) $.showFlowIcons?.(set, options);
};

const { awaitFields, awaitDetails, endDetails, ask, validate, leaveView, keepInGrid, ...others } = formCommon.steps;

/** A field that only the phone may fill is read-only by its own option, and its button still works. */
function port(control: HTMLElement): FieldPort {
  const { lock, ...others } = formPort(control);
  const isFilled = ['scan', 'capture', 'place'].includes(`${fieldType(control)}`);
  return {
    ...others,
    lock(locked, forGood) {
      lock(locked);
      if (isFilled && !forGood) buttonOf(control).prop('disabled', false);
    },
  };
}

const profile: FormProfile = {
  ...formCommon,
  type: 'form',
  fieldTypes: [
    'combobox',
    'datebox',
    'refval',
    'selectoptions',
    'fileupload',
    'switch',
    'slider',
    'scan',
    'capture',
    'place',
    'geomap',
    'multiinput',
    'signature',
    'tarnqrcode',
  ],
  source: () => $,
  fields: '.form-control, .bootstrap-signature, .bootstrap-tarnqrcode',
  /** A QR code shows what another field may be changing. */
  member: (name, _label, control) => (control.matches(markerOf('tarnqrcode')) ? '' : name),
  port,
  start: [showFlowTools, bindForm],
  status: [lockFields, showCloser],
  conditions: conditionsOf,
  left: [closeTab],
  applied: (saved) => saved.slice(0, 1).flatMap(({ inserted, updated }) => [...inserted, ...updated]),
  steps: { awaitFields, awaitDetails, endDetails, ask, validate, leaveView, keepInGrid, askIfStored, ...others },
};

/** Fields with a number of their own get the one after the highest. */
function getAutoSeq(set: JQuery, values: Row = {}): Row {
  for (const label of set.find('.form-field').get()) {
    const { field = '', numDig, startValue = 1, step = 1 } = parseOptions(label) as FieldOptions;
    if (!numDig) continue;
    const rows = set
      .form('getViewGrid')
      .get()
      .flatMap((grid) => {
        const { tableName, ...options } = $(grid).datagrid('options');
        return countedRows($(grid).datagrid('getRows'), options, field, (params) => members({ tableName, ...params }));
      });
    const numbers = rows.map((row) => Number.parseInt(`${row[field] ?? ''}`, 10)).filter((number) => !Number.isNaN(number));
    const next = Math.max(Number(startValue) - Number(step), ...numbers) + Number(step);
    values[field] = `${next}`.padStart(numDig, '0');
    noteCounted(values, field, () => set.form('getAutoSeq')[field]);
  }
  return values;
}

const methods = {
  ...formOperations(profile),
  ...viewOperations,
  getAutoSeq,
  ajaxSubmit: postFile((answer) => answer !== false),
};

$.fn.form = createObj('form', { methods, defaults: formDefaults(profile) });

// Older page scripts call this one: forms number their rows themselves.
Object.assign(window, { getAutoSeq: (_grid: unknown, row: Row) => row });

declare module '../../data/recordform/record' {
  interface FieldOptions {
    /** Numbers new records: the field gets the number after the highest one, with so many digits. */
    numDig?: number;
    /** The first number; 1 without it. */
    startValue?: number | string;
    /** From one number to the next; 1 without it. */
    step?: number | string;
  }
}
declare global {
  interface FormOps {
    /** Only where the family's forms number their rows. */
    getAutoSeq(form: JQuery, values?: Row): Row;
  }
}
