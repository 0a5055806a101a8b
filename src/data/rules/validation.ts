// Validation by rule texts: the message for a value that a rule refuses.
import { fillText } from '../formats/texts';
import { text as textOf } from '../texts';
import { isEmpty } from '../values';
import { isEmail, isUrl } from './addresses';
import { atLeast, atMost, within } from './compare';
import { findRule } from './text';

export interface ValidationRule {
  /** May write into its arguments, which then fill the message. */
  validator(value: unknown, args: unknown[]): unknown;
  message: string;
}
export type ValidationRules = Record<string, ValidationRule | undefined>;

const length = (value: unknown): number => `${value}`.length;
const trimmed = (value: unknown): number => `${value}`.trim().length;

/** The rules that need nothing of the page, with the keys of their messages. */
const PLAIN_RULES = {
  /** An e-mail address. */
  email: [(value) => isEmail(`${value}`), 'validateEmail'],
  /** A web address, from "http://" on. */
  url: [(value) => isUrl(`${value}`), 'validateUrl'],
  /** From so many to so many characters, blanks around them left out: `length[2,10]`. */
  length: [(value, [least, most]) => trimmed(value) >= Number(least) && trimmed(value) <= Number(most), 'validateLength'],
  /** At least so many characters: `minLength[3]`. */
  minLength: [(value, [least]) => length(value) >= Number(least), 'validateMinLength'],
  /** At most so many characters: `maxLength[200]`. */
  maxLength: [(value, [most]) => length(value) <= Number(most), 'validateMaxLength'],
  /** The limit or more: `greater[1]`. */
  greater: [(value, [limit]) => atLeast(value, limit), 'validateGreater'],
  /** The limit or less: `less[100]`. */
  less: [(value, [limit]) => atMost(value, limit), 'validateLess'],
  /** From the first to the second limit: `range[0,100]`. */
  range: [(value, [low, high]) => within(value, low, high), 'validateRange'],
} satisfies Record<string, readonly [ValidationRule['validator'], message: string]>;

const pageRules = (callFunction: (name: string, value: unknown) => unknown) =>
  ({
    /** A function of the page answers `true` when the value is in order; else the text is shown: `function['isFree','This code is taken.']`. */
    function: { validator: (value, [name]) => callFunction(`${name}`, value), message: '{1}' },
  }) satisfies ValidationRules;

/** What the table of every family has. */
export type SharedRules = typeof PLAIN_RULES & ReturnType<typeof pageRules>;

/** The table that all families start with; its messages are in the page's language when they are shown. */
export function sharedValidation(callFunction: (name: string, value: unknown) => unknown): ValidationRules {
  const rules: ValidationRules = pageRules(callFunction);
  for (const [name, [validator, key]] of Object.entries(PLAIN_RULES)) {
    rules[name] = {
      validator,
      get message() {
        return textOf(key);
      },
    };
  }
  return rules;
}

/** How a family of controls applies its table. */
export interface Validation {
  rules: ValidationRules;
  /** The rules that also run on an empty value. */
  onEmpty: readonly string[] | 'all';
  /** Told when a rule throws; the value is then refused, so that nothing unchecked is saved. */
  report(error: unknown): void;
}

/** The message when the value does not pass, else "". A rule that the table lacks passes every value. */
export function validate({ rules, onEmpty, report }: Validation, text: string | null | undefined, value: unknown): string {
  let message = (): string => `${text}`;
  try {
    const found = findRule(rules, text);
    if (!found) return '';
    const { name, rule, args } = found;
    if (isEmpty(value) && onEmpty !== 'all' && !onEmpty.includes(name)) return '';
    message = () => fillText(rule.message, ...args);
    return rule.validator(value, args) ? '' : message();
  } catch (error) {
    report(error);
    return message();
  }
}
