// How cells show what is no text: a sign, with a word for those who can't see it.
import { escapeText } from '../../data/markup';
import { caption } from '../../designer/support/words';
import type { GridColumn } from '../../kit/desktop/grid';

const sign = (icon: string, word: string): string =>
  `<span class="icon-${icon} cell-sign" role="img" aria-label="${escapeText(caption(word))}"></span>`;

/** A box with a tick where the value is the one that means yes. */
export const tickedFor =
  (yes: unknown): GridColumn['formatter'] =>
  (value) =>
    `${value}` === `${yes}` ? sign('checked', 'Yes') : sign('unchecked', 'No');

export const keySign: GridColumn['formatter'] = (value) => (value ? sign('key', 'key') : '');

/** Nothing at all reads otherwise than an empty text. */
export const nullOr: GridColumn['formatter'] = function (value, row) {
  return row[this.field] === null ? '<span class="cell-null">NULL</span>' : escapeText(value);
};
