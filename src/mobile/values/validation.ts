// The rules that a form's fields may ask for. A rule is called on the field's options, which carry its caption, and writes its message there.

import { isUnanswered } from '../../data/answers';
import { leadingNumber } from '../../data/rules/compare';
import { guard } from '../../kit/control/faults';
import type { FailedRequest } from '../../platform/requests';
import { createControl } from '../control/registry';
import { noteSilence } from '../offline/flag';
import { hasNetwork } from '../server/network';
import { askCheck } from '../server/requests';
import { messageOf } from '../texts/messages';
import { CheckEmailFormat, CheckURLFormat, IDCheck } from './patterns';

/** What a field's options say of its checks. */
export interface CheckedField {
  caption?: string;
  validate?: Check;
}

export interface Check {
  /** An empty field can't be saved. */
  required?: boolean;
  /** One of the checks below. An empty field passes them all. */
  type?: string;
  /** What the check needs, as a list. */
  value?: unknown[];
  /** What the user reads when a "client" or "remote" check fails; the others have words of their own. */
  message?: string;
}

const defaults = {
  valueNotNullMessage: ' can not be empty',
  valueNotLessThanMessage: ' should be less than ',
  valueNotGreaterThanMessage: ' should be greater than ',
  valueNotInRangeMessage: ' is not in range',
  valueDuplicateMessage: 'record already exist in database',
  valueNotidCardMessage: 'input idCard is not valid.',
  valueNotUrlMessage: 'input url is not valid.',
  valueNotemailMessage: 'input email is not valid.',
};

const fieldOf = (set: JQuery): CheckedField => (set.get(0) ?? {}) as CheckedField;

function write(set: JQuery, key: keyof typeof defaults, more = ''): void {
  const { caption = '', validate } = fieldOf(set);
  if (validate) validate.message = `${caption}${defaults[key]}${more}`;
}

type Value = string | number;

/** Numbers at the beginning of all of them, or none. */
function numbers(...values: Value[]): number[] | undefined {
  const read = values.map(leadingNumber);
  return read.includes(undefined) ? undefined : (read as number[]);
}

/** Texts by their letters; a text beside a number counts as a whole, and one that is no number is on neither side of it. */
const isBelow = (a: Value, b: Value): boolean => a < b;

function within(value: Value, low: Value, high: Value): boolean {
  const [a, b, c] = numbers(value, low, high) ?? [];
  if (a !== undefined) return b <= a && a <= c;
  const isBound = (bound: Value): boolean => bound !== '' && bound !== 0;
  return !(isBound(low) && isBelow(value, low)) && !(isBound(high) && isBelow(high, value));
}

function atLeast(value: Value, bound: Value): boolean {
  const [a, b] = numbers(value, bound) ?? [];
  return a === undefined ? !isBelow(value, bound) : a >= b;
}

/** For texts that have a form; an empty one passes. */
const ofForm =
  (key: keyof typeof defaults, fits: (text: string) => boolean) =>
  (set: JQuery, value: unknown): boolean => {
    write(set, key);
    const text = `${value ?? ''}`;
    return !text || fits(text);
  };

/** A function of the page's own. */
export const pageFunction = (name: unknown): ((...given: unknown[]) => unknown) | undefined => {
  const found = (globalThis as Record<string, unknown>)[`${name}`];
  return typeof found === 'function' ? (found as (...given: unknown[]) => unknown) : undefined;
};

const control = createControl('validate', {
  marker: 'tarn-validate',
  defaults,
  methods: {
    /** A function of the page, which is named in quotes, answers `true` or 1 when the value is in order: `{type:'client',value:['isFree']}`. */
    client: (_set, value: unknown, [name]: unknown[] = []): boolean =>
      guard(`validate client ${name}`, undefined, () => Number(pageFunction(name)?.(value)) === 1, false),
    /** The server checks the value under this name, as soon as it can be reached: `{type:'remote',value:['checkCity']}`. */
    remote(set, value: unknown, [method]: unknown[] = []): boolean {
      const { validate } = fieldOf(set);
      // Where the server could not say whether the value is right, the user reads that, and not that it is wrong.
      const failed = (request: FailedRequest): void => {
        if (isUnanswered(request)) noteSilence();
        if (validate) validate.message = messageOf(request);
      };
      return !hasNetwork() || askCheck(method, value, failed);
    },
    /** The limit or more: `{type:'greater',value:[1]}`. */
    greater(set, value: Value, [bound]: Value[] = []): boolean {
      write(set, 'valueNotGreaterThanMessage', `${bound}`);
      return atLeast(value, bound);
    },
    /** The limit or less: `{type:'less',value:[100]}`. */
    less(set, value: Value, [bound]: Value[] = []): boolean {
      write(set, 'valueNotLessThanMessage', `${bound}`);
      return atLeast(bound, value);
    },
    /** From the first to the second limit: `{type:'range',value:[1,100]}`. */
    range(set, value: Value, [low, high]: Value[] = []): boolean {
      write(set, 'valueNotInRangeMessage', `(${low}-${high})`);
      return within(value, low, high);
    },
    /** An identity number of Taiwan. */
    idCard: ofForm('valueNotidCardMessage', IDCheck),
    /** A web address in small letters, with or without its "http://". */
    url: ofForm('valueNotUrlMessage', CheckURLFormat),
    /** An e-mail address that ends in two or three letters: one that ends in ".info" fails. */
    email: ofForm('valueNotemailMessage', CheckEmailFormat),
  },
});

declare module '../control/registry' {
  interface Controls {
    validate: typeof control;
  }
}

Object.assign(window, { IDCheck, CheckURLFormat, CheckEmailFormat });
