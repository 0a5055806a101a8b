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

/** The first two show an empty value, too. */
export const cellFormats = [
  formats.checkbox,
  formats.logic,
  formats.mask,
  formats.number,
  formats.fileLink(['file'], files),
  formats.image(files),
  formats.date,
];
const [always, others] = [cellFormats.slice(0, 2), cellFormats.slice(2)];

/** A link that leads on from the row, made by the first control that the selector finds; a press asks for it again by that selector. */
function linkFor(word: string, row: Row | undefined): string {
  const selector = word.split(/[;,]/)[1] ?? marked('drilldown');
  const link = controlNamed('drilldown')?.call($(selector).first(), 'createLink', row ?? {});
  return link ? `<span data-drilldown="${escapeText(selector)}">${link}</span>` : '';
}

/** As markup in which every value stands as text. The column is the receiver. */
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
    /** A value as a format writes it, as markup: `$.getFormatValue(1234.5,'N2')`. Without a format it is the value itself, which is no markup. */
    getFormatValue: typeof getFormatValue;
  }
}
