// What grid cells show for a column's format word.
import $ from 'jquery';
import { storedFiles as files } from '../core/formatted';
import { toMarkup } from '../data/formats/pieces';
import * as formats from '../data/formats/words';
import { escapeText } from '../data/markup';
import type { Row } from '../data/records';
import { controlNamed } from '../kit/desktop/control';
import type { GridColumn } from '../kit/desktop/grid/types';
import { marked } from '../kit/desktop/names';
import { install } from './page';

/** These show an empty value too. */
const always = [formats.checkbox, formats.logic];
const others = [formats.mask, formats.number, formats.fileLink(['file'], files), formats.image(files), formats.date];

/** A link that leads on from the row, made by the first control that the selector finds; a press asks for it again by that selector. */
function linkFor(word: string, row: Row | undefined): string {
  const selector = word.split(/[;,]/)[1] ?? marked('drilldown');
  const link = controlNamed('drilldown')?.call($(selector).first(), 'createLink', row ?? {});
  return link ? `<span data-drilldown="${escapeText(selector)}">${link}</span>` : '';
}

/**
 * What shows a value under a format word, as markup in which every value stands as text. Without a word it is the value itself, which the
 * caller places as text. The column is the receiver.
 */
function getFormatValue(this: Partial<GridColumn> | undefined, value: unknown, word?: string | null, row?: Row): unknown {
  if (!word) return value;
  if (word.startsWith('drilldown')) return linkFor(word, row);
  const title = this?.title;
  const early = always.find((format) => format.fits(word));
  const shown = early ? early.show(`${value ?? ''}`, word, title) : formats.show(others, value, word, title);
  const height = formats.pictureHeight(word, Number(this?.width));
  if (height && typeof shown === 'object') Object.assign(shown.attributes ?? {}, { class: 'format-image', height });
  return toMarkup(shown);
}

install({ getFormatValue });

declare module './page' {
  interface Page {
    getFormatValue: typeof getFormatValue;
  }
}
