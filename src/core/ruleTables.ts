// Default values and validation by rule texts, over tables that a family brings and later scripts extend.
import $ from 'jquery';
import type { Row } from '../data/records';
import { type DefaultRules, defaultValue } from '../data/rules/defaults';
import { sharedValidation, type Validation, type ValidationRules, validate as validateBy } from '../data/rules/validation';
import { certainClientInfo } from '../data/user';
import { type Control, createObj } from '../kit/control/registry';

interface Context {
  rules: DefaultRules;
  /** The grid for which defaults were last computed; the rules `autoseq` and `parent` read it. */
  datagrid?: JQuery | Element | null;
  /** While a number is counted anew: the rows that count, whatever that grid shows. */
  counted?: readonly Row[];
  /** The row in which a lookup was last opened; the rule `row` reads it. */
  row?: Row | null;
}

export const context = (): Context => $.fn.defaultValue.defaults;

function client(member: string): unknown {
  const known = certainClientInfo();
  return known ? known[member] : '';
}

/** What the shared rules ask of the page. Functions are called by name, so that a page's later scripts may replace them. */
export const rulePage = {
  callFunction: (name: string, argument: unknown): unknown => $.callFunction(name, argument),
  row: (): Row | null | undefined => context().row,
  client,
};

/** The value that a rule text such as constant['0'] gives; undefined or null for none. */
function getDefaultValue(text?: string | null): unknown {
  try {
    return defaultValue(context().rules, text);
  } catch (error) {
    console.error(`default value ${text}: ${error instanceof Error ? error.message : error}`, error);
    return undefined;
  }
}

export function installDefaults(rules: DefaultRules): void {
  $.fn.defaultValue = createObj('defaultValue', { methods: {}, defaults: { rules } });
  $.getDefaultValue = getDefaultValue;
}

/** Puts the rules of a family into force. `onEmpty` names the checks that empty values go through, too. */
export function installRules(rules: DefaultRules, onEmpty: Validation['onEmpty']): void {
  installDefaults(rules);
  $.fn.validatebox = createObj('validatebox', { methods: {}, defaults: { rules: sharedValidation(rulePage.callFunction) } });
  Object.assign($, {
    validate(text: string | null | undefined, value: unknown): string {
      const report = (error: unknown): void =>
        console.error(`validation ${text}: ${error instanceof Error ? error.message : error}`, error);
      return validateBy({ rules: $.fn.validatebox.defaults.rules, onEmpty, report }, text, value);
    },
  });
}

declare global {
  interface JQueryStatic {
    /** What a rule for default values gives: `$.getDefaultValue("varaible['today']")`. */
    getDefaultValue(text?: string | null): unknown;
    /** What a rule for checks says of a value, or "" when it passes: `$.validate('length[2,10]',value)`. */
    validate(text: string | null | undefined, value: unknown): string;
  }
  interface JQuery {
    defaultValue: Control<object, object, Context>;
    validatebox: Control<object, object, { rules: ValidationRules }>;
  }
}
