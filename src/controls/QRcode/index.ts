// The QR code of a row's value.
import $ from 'jquery';
import { drawQrCode } from '../../kit/codes';
import { begin, type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';

export interface QRcodeOptions {
  /** The side of the code in pixels; 120 without it. */
  height?: number;
  /** Nothing reads it: the code shows the field's value. */
  text?: string;
}

interface State {
  options: QRcodeOptions;
  value?: unknown;
}

const USUAL = 120;

const methods = {
  options: (set: JQuery): QRcodeOptions => optionsOf<QRcodeOptions>(set, 'QRcode'),
  init(set: JQuery, given?: QRcodeOptions): void {
    for (const element of set.get()) {
      begin<QRcodeOptions>(element, 'QRcode', given);
      $(element).hide();
    }
  },
  getValue: (set: JQuery): unknown => stateOf<State>(set.get(0), 'QRcode')?.value,
  setValue(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      Object.assign(stateOf<State>(element, 'QRcode') ?? {}, { value });
      $(element).next('.QRcode').remove();
      const label = element.getAttribute('aria-labelledby');
      const picture = $('<div class="QRcode" role="group"></div>').attr('aria-labelledby', label).insertAfter(element)[0];
      void drawQrCode(picture, { value: `${value ?? ''}`, height: $(element).QRcode('options').height || USUAL });
    }
  },
  readonly: (_: JQuery, _locked?: boolean): void => undefined,
};

$.fn.QRcode = createObj('QRcode', { methods });
type QRcodeMethods = typeof methods;

declare global {
  interface QRcodeOps extends QRcodeMethods {}
  interface JQuery {
    QRcode: Control<QRcodeOps, QRcodeOptions>;
  }
}
