// Default values and validation by rule texts, over tables that later scripts extend.
import $ from 'jquery';
import type { Row } from '../data/records';
import { type DefaultRules, defaultValue, nextNumber, sharedDefaults } from '../data/rules/defaults';
import { sharedValidation, type ValidationRules, validate as validateBy } from '../data/rules/validation';
import { clientInfo } from '../data/user';
import { type Control, createObj } from './registry';

interface Context {
  rules: DefaultRules;
  /** The grid for which defaults were last computed; the rules `autoseq` and `parent` read it. */
  datagrid?: JQuery | Element | null;
  /** The row in which a lookup was last opened; the rule `row` reads it. */
  row?: Row | null;
}

/** What the rules ask of a grid and a form. */
type Ask = (operation: string) => unknown;
const ask = (set: JQuery, type: 'datagrid' | 'form', operation: string): unknown =>
  ((set as unknown as Record<string, Ask | undefined>)[type] as Ask | undefined)?.call(set, operation);

const context = (): Context => $.fn.defaultValue.defaults;
const currentGrid = (): JQuery | undefined => {
  const grid = $((context().datagrid ?? []) as JQuery);
  return grid.length ? grid : undefined;
};

function clientInformation(member: string): unknown {
  const client = clientInfo();
  return client ? client[member] : '';
}

function parentMember(field: string): unknown {
  const parentObject = (ask(currentGrid() ?? $(), 'datagrid', 'options') as { parentObject?: string } | undefined)?.parentObject;
  const parent = $(document.getElementById(parentObject ?? '') ?? []);
  return parent.hasClass('bootstrap-form') ? (ask(parent, 'form', 'getRow') as Row | undefined)?.[field] : undefined;
}

// Called by name, so that a page's later scripts may replace it.
const callFunction = (name: string, argument: unknown): unknown => $.callFunction(name, argument);

const defaultRules: DefaultRules = {
  ...sharedDefaults({ callFunction, row: () => context().row, client: clientInformation }),
  autoseq(args) {
    const grid = currentGrid();
    return grid && nextNumber((ask(grid, 'datagrid', 'getRows') as Row[] | undefined) ?? [], args);
  },
  parent: ([field]) => parentMember(`${field}`),
};

$.fn.defaultValue = createObj('defaultValue', { methods: {}, defaults: { rules: defaultRules } });
$.fn.validatebox = createObj('validatebox', { methods: {}, defaults: { rules: sharedValidation(callFunction) } });

/** The value that a rule text such as constant['0'] gives; undefined or null for none. */
function getDefaultValue(text?: string | null): unknown {
  try {
    return defaultValue(context().rules, text);
  } catch (error) {
    console.error(`default value ${text}: ${error instanceof Error ? error.message : error}`, error);
    return undefined;
  }
}

/** The message of a validation rule text such as length[2,10] for a value, or "" when it passes. */
function validate(text: string | null | undefined, value: unknown): string {
  const report = (error: unknown): void => console.error(`validation ${text}: ${error instanceof Error ? error.message : error}`, error);
  return validateBy({ rules: $.fn.validatebox.defaults.rules, onEmpty: ['function'], report }, text, value);
}

const helpers = { getDefaultValue, validate };
Object.assign($, helpers);
type RuleHelpers = typeof helpers;

declare global {
  interface JQueryStatic extends RuleHelpers {}
  interface JQuery {
    defaultValue: Control<object, object, Context>;
    validatebox: Control<object, object, { rules: ValidationRules }>;
  }
}
