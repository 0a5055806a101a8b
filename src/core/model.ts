// The members of the helper table that belong to the control model.
import $ from 'jquery';
import type { Beside } from '../data/formulas';
import { createObj, readElement } from '../kit/control/registry';
import { getPageParameters } from '../platform/address';
import { markerOf } from './family';

/** @internal Calls the page script's global function of that name, if the page has one. */
function callFunction(name: string, argument?: unknown, receiver?: unknown): unknown {
  const found = (window as unknown as Record<string, unknown>)[name];
  return typeof found === 'function' ? found.call(receiver, argument) : undefined;
}

/** What the menu, or the page that opened this one, has handed over, as a record. Nothing of it is enciphered. */
const getEncryptParameters = getPageParameters;

/** One of them. */
const getEncryptParameter = (name: string): unknown => {
  const parameters = $.getEncryptParameters();
  return parameters ? parameters[name] : '';
};

type FormulaField = (operation: 'options' | 'trigger', field?: string, beside?: Beside) => { bindingObject?: string } | undefined;

/** Has formulas follow a field that a script has changed: `$.triggerValueChanged('dfOrder','PRICE')`, with the id of the form or grid. */
function triggerValueChanged(control: string | null | undefined, field: string, beside?: Beside): void {
  for (const element of $(markerOf('fieldonblur')).get()) {
    const formula = $(element) as unknown as { fieldonblur?: FormulaField };
    if (!control || formula.fieldonblur?.('options')?.bindingObject === control) formula.fieldonblur?.('trigger', field, beside);
  }
}

const helpers = {
  /**
   * Makes a control of the page's own, whose operations are then called by name:
   * `$.fn.stars=$.createObj('stars',{methods:{init:function(set,options){…},getValue:function(set){…}}})`.
   */
  createObj,
  /** The options in the markup of an element, as a record: `$.parseOptions($('#dgOrders'))`. */
  parseOptions: readElement,
  callFunction,
  getEncryptParameters,
  getEncryptParameter,
  triggerValueChanged,
};
Object.assign($, helpers);
type ModelHelpers = typeof helpers;

declare global {
  interface JQueryStatic extends ModelHelpers {}
}
