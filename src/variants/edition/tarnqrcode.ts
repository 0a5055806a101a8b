// The QR code of a row's value.
import $ from 'jquery';
import { toBytes } from '../../data/fields/bytes';
import { drawQrCode } from '../../kit/codes';
import { type Control, createObj, optionsOf, parseOptions, stateOf } from '../../kit/control/registry';

export interface Options {
  /** The side of the code in pixels; 120 without it. */
  width?: number;
  /** The same; it holds over `width`. */
  height?: number;
  /** Nothing reads it: the code shows the field's value. */
  text?: string;
}

interface State {
  options: Options;
  value?: unknown;
}

const USUAL = 120;

const methods = {
  init(set: JQuery, given?: Options): void {
    for (const element of set.get()) {
      const options: Options = { ...parseOptions(element), ...given };
      $(element).data({ options, tarnqrcode: { options } satisfies State });
    }
  },
  options: (set: JQuery): Options => optionsOf<Options>(set, 'tarnqrcode'),
  getValue: (set: JQuery): unknown => stateOf<State>(set.get(0), 'tarnqrcode')?.value,
  setValue(set: JQuery, value?: unknown): void {
    const { width, height = width ?? USUAL } = set.tarnqrcode('options');
    const text = `${value ?? ''}`;
    for (const element of set.css('display', 'inline-block').get()) {
      Object.assign(stateOf<State>(element, 'tarnqrcode') ?? {}, { value });
      void drawQrCode(element, { value: toBytes(text), bytesOf: text, height });
    }
  },
  readonly: (_set: JQuery, _locked?: boolean): void => undefined,
};

$.fn.tarnqrcode = createObj('tarnqrcode', { methods }) as JQuery['tarnqrcode'];
type Operations = typeof methods;

declare global {
  interface JQuery {
    tarnqrcode: Control<Operations, Options>;
  }
}
