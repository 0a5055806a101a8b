// The QR code of a row's value.
import { clearCode, drawQrCode } from '../../kit/codes';
import { createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { page } from '../pages/helpers';

export interface QrOptions {
  /** The side of the code in pixels; 120 without it. */
  width?: number;
  /** The same; it holds over `width`. */
  height?: number;
  /** Nothing reads it. */
  render?: string;
  /** Nothing reads it. */
  text?: string;
}

const USUAL = 120;

const control = createControl('tarnqrcode', {
  marker: 'tarn-qrcode',
  methods: {
    initialize: (element, options) => void keepOptions(element, readMarkup(element[0]), options),
    options: (set) => optionsOf<QrOptions>(set),
    setValue(set, value?: unknown) {
      if (!set.length) return;
      const { width, height = width ?? (Number(set.attr('size')) || USUAL) } = readMarkup(set[0]) as QrOptions;
      const text = `${value ?? ''}`;
      for (const element of set.css('display', 'inline-block').get()) {
        if (text) void drawQrCode(element, { value: page.utf16to8(text), bytesOf: text, height });
        else clearCode(element);
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    tarnqrcode: typeof control;
  }
}
