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

/**
 * What shows a value under a format word, as markup in which every value stands as text.
 * Without a word it is the value itself, which the caller places as text. `title` is the column's, for those who do not see it.
 */
function getFormatValue(value: unknown, _row?: Row, word?: string | null, title?: string): unknown {
  return word ? toMarkup(formats.show(list, value, word, title)) : value;
}

const helpers = { getFormatValue };
Object.assign($, helpers);
type FormatHelpers = typeof helpers;

declare global {
  interface JQueryStatic extends FormatHelpers {}
}
