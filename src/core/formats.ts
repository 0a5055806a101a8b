// What grid cells show for a column's format word.
import $ from 'jquery';
import { toMarkup } from '../data/formats/pieces';
import * as formats from '../data/formats/words';
import type { Row } from '../data/records';
import { text as textOf } from '../data/texts';
import { storedFiles as files } from './formatted';
import './patterns';

const list = [
  formats.checkbox,
  formats.logic,
  formats.mask,
  formats.number,
  formats.fileLink(['file'], files),
  formats.image(files),
  formats.barcode,
  formats.qrcode(),
  formats.map,
  formats.signature,
  formats.flowflag(textOf),
  formats.date,
];

/** A value as a format writes it, as markup: `$.getFormatValue(1234.5,null,'N2')`. Without a format it is the value itself, which is no markup. */
function getFormatValue(value: unknown, _row?: Row, word?: string | null, title?: string): unknown {
  return word ? toMarkup(formats.show(list, value, word, title)) : value;
}

const helpers = { getFormatValue };
Object.assign($, helpers);
type FormatHelpers = typeof helpers;

declare global {
  interface JQueryStatic extends FormatHelpers {}
}
