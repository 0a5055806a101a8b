// Validation by rule texts: the message for a value that a rule refuses.
import { fillText } from '../formats/texts';
import { text as textOf } from '../texts';
import { isEmail, isUrl } from './addresses';
import { atLeast, atMost, within } from './compare';
import { findRule } from './text';

export interface ValidationRule {
  /** May write into its arguments, which then fill the message. */
  validator(value: unknown, args: unknown[]): unknown;
  message: string;
}
export type ValidationRules = Record<string, ValidationRule | undefined>;

export const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === '';

const length = (value: unknown): number => `${value}`.length;
const trimmed = (value: unknown): number => `${value}`.trim().length;

/** The rules that need nothing of the page, with the keys of their messages. */
const PLAIN_RULES: Record<string, readonly [ValidationRule['validator'], message: string]> = {
  email: [(value) => isEmail(`${value}`), 'validateEmail'],
  url: [(value) => isUrl(`${value}`), 'validateUrl'],
  length: [(value, [least, most]) => trimmed(value) >= Number(least) && trimmed(value) <= Number(most), 'validateLength'],
  minLength: [(value, [least]) => length(value) >= Number(least), 'validateMinLength'],
  maxLength: [(value, [most]) => length(value) <= Number(most), 'validateMaxLength'],
  greater: [(value, [limit]) => atLeast(value, limit), 'validateGreater'],
  less: [(value, [limit]) => atMost(value, limit), 'validateLess'],
  range: [(value, [low, high]) => within(value, low, high), 'validateRange'],
};

/** The table that all families start with; its messages are in the page's language when they are shown. */
export function sharedValidation(callFunction: (name: string, value: unknown) => unknown): ValidationRules {
  const rules: ValidationRules = {
    function: { validator: (value, [name]) => callFunction(`${name}`, value), message: '{1}' },
  };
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
