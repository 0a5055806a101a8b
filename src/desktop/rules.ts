// Default values by rule texts, and the checks that the family adds to those of the kit.
import $ from 'jquery';
import { countedRows } from '../core/counted';
import { context, installDefaults, rulePage } from '../core/ruleTables';
import type { Row } from '../data/records';
import { leadingNumber, within } from '../data/rules/compare';
import { DATE_WORDS, nextNumber, sharedDefaults } from '../data/rules/defaults';
import { sharedValidation } from '../data/rules/validation';
import { createObj } from '../kit/control/registry';
import { call } from '../kit/desktop/control';
import { rules as checks } from '../kit/desktop/fields/rules';
import { writeStored } from '../kit/desktop/fields/storedDates';
import { page } from './page';

const { firstday, lastday, firstdaylm: firstdayLM, lastdaylm: lastdayLM } = DATE_WORDS;
const days = { firstday, lastday, firstdayLM, lastdayLM };

/** The first or last day of this month, or of the one before. */
function getDate(word: string): Date | undefined {
  const now = new Date();
  return Object.prototype.hasOwnProperty.call(days, word) ? days[word as keyof typeof days](now.getFullYear(), now.getMonth()) : undefined;
}

const defaults = {
  ...sharedDefaults(rulePage),
  /**
   * `varaible['today']`, spelt so. "firstday" and "lastday" are those of this month, "firstdayLM" and "lastdayLM" those of the last one. Any other word is
   * looked up in what the log-on tells of the user, such as `varaible['UserID']`.
   */
  varaible([word]: unknown[]): unknown {
    const day = word === 'today' ? new Date() : getDate(`${word}`);
    return day ? writeStored(day) : rulePage.client(`${word}`);
  },
  /** The number after the highest in a field of the grid's rows, with its digits, its first number and its step: `autoseq['LINE_NO',3,1,1]`. */
  autoseq(args: unknown[]): unknown {
    const grid = $((context().datagrid ?? []) as JQuery);
    if (!grid.length) return undefined;
    return nextNumber(countedRows(call('datagrid', grid, 'getRows'), call('datagrid', grid, 'options'), `${args[0]}`), args);
  },
};
installDefaults(defaults);
export type PageDefaults = typeof defaults;
Object.assign(context(), { getDate });

const { range } = Object.assign(
  checks,
  sharedValidation((name, value) => page.callFunction(name, value)),
);
/** Page scripts add their own where they do so on the app's pages. */
$.fn.validatebox = createObj('validatebox', { methods: {}, defaults: { rules: checks } });
/** From 0 on means no lower bound for what is no number. */
if (range)
  range.validator = (value, [low, high]) =>
    (low === 0 && [value, high].some((one) => leadingNumber(one) === undefined)) || within(value, low, high);

/** For the rules that look at a row, such as the conditions of a lookup. */
export function inRow<T>(row: Row, work: () => T): T {
  const former = context().row;
  context().row = row;
  try {
    return work();
  } finally {
    context().row = former;
  }
}
