// The members of the helper table that belong to the control model.
import $ from 'jquery';
import { createObj, readElement } from '../kit/control/registry';
import { getPageParameters } from '../platform/address';
import { markerOf } from './family';

/** Calls the page script's global function of that name, if the page has one. */
function callFunction(name: string, argument?: unknown, receiver?: unknown): unknown {
  const found = (window as unknown as Record<string, unknown>)[name];
  return typeof found === 'function' ? found.call(receiver, argument) : undefined;
}

/** The parameters that the opening page stored for this one. Nothing is enciphered; the name is what page scripts call. */
const getEncryptParameters = getPageParameters;

const getEncryptParameter = (name: string): unknown => {
  const parameters = $.getEncryptParameters();
  return parameters ? parameters[name] : '';
};

type FormulaField = (operation: 'options' | 'trigger', field?: string) => { bindingObject?: string } | undefined;

/** Tells the formula fields of a form or grid (of all, when `control` is empty) that a field changed. */
function triggerValueChanged(control: string | null | undefined, field: string): void {
  for (const element of $(markerOf('fieldonblur')).get()) {
    const formula = $(element) as unknown as { fieldonblur?: FormulaField };
    if (!control || formula.fieldonblur?.('options')?.bindingObject === control) formula.fieldonblur?.('trigger', field);
  }
}

const helpers = { createObj, parseOptions: readElement, callFunction, getEncryptParameters, getEncryptParameter, triggerValueChanged };
Object.assign($, helpers);
type ModelHelpers = typeof helpers;

declare global {
  interface JQueryStatic extends ModelHelpers {}
}
