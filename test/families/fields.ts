// What every field control promises to forms, grids and page scripts, whichever family it belongs to.
import $ from 'jquery';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { fieldPort } from '../../src/core/form/fields';
import { startControls } from '../../src/core/startup';
import { fill, valueToSave } from '../../src/data/recordform/filled';
import { tell } from '../support/tell';

export const ITEMS = `items:[{value:'1',text:'One'},{value:'2',text:'Two <b>&</b>'}]`;
export const CUSTOMERS = `remoteName:'sBasic.Customers',valueField:'CustomerID',textField:'CompanyName'`;

export interface Case {
  type: string;
  markup?: string;
  options: string;
  /** What is set, and what is read back when that is written otherwise. */
  values: [set: unknown, read?: unknown][];
  /** What an emptied field answers. */
  empty: unknown;
}

/** Fields that show something for an empty value: a stored empty value stays, until somebody enters or sets what they show already. */
export type Showing = [given: Given, shown: unknown, enter: (field: JQuery) => void];

type AnyControl = (operation: string, argument?: unknown) => unknown;

type Given = Pick<Case, 'type' | 'markup' | 'options'>;

/** A form with one field, in a part of the class "form-editor". */
interface Started {
  form: JQuery;
  field: JQuery;
  run: AnyControl;
}

/** Started as pages start it. */
function startHere({ type, markup = '<input type="text">', options }: Given): Started {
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

/** `start` is for pages of another kit than those that the responsive markup is written for. */
export function runFields(cases: Case[], showing: Showing[], start: (given: Given) => Started = startHere): void {
  beforeEach(async () => {
    await tell('reset', { user: 'demo' });
  });
  afterEach(() => {
    vi.restoreAllMocks();
    $('.modal').modal?.('hide');
    document.body.textContent = '';
  });

  describe.each(cases)('$type {$options}', (given) => {
    it('starts from markup, keeps what a row holds, locks and clears', () => {
      const { form, field, run } = start(given);
      expect(run('options')).toMatchObject({});
      for (const [value, read = value] of given.values) {
        form.form('loadRow', { F: value });
        expect(form.form('getRow')).toEqual({ F: read });
      }
      const open = (): number =>
        field.closest('.form-editor').find('input, select, button').filter(':visible:enabled:not([readonly], [aria-readonly])').length;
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

  describe.each(showing)('$type: an empty value that shows as something', (given, shown, enter) => {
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
}
