// How cells show what is no text: a sign for yes and none for no, with a word for those who can't see it.
import { escapeText } from '../../data/markup';
import { text } from '../../data/texts';
import type { GridColumn } from '../../kit/desktop/grid';

/** A box with a tick where the value is the one that means yes. */
export const tickedFor =
  (yes: unknown): GridColumn['formatter'] =>
  (value) => {
    const isTicked = `${value}` === `${yes}`;
    return `<span class="icon-${isTicked ? 'checked' : 'unchecked'} cell-sign" role="checkbox" aria-checked="${isTicked}" aria-disabled="true"></span>`;
  };

export const keySign: GridColumn['formatter'] = (value) =>
  value ? `<span class="icon-key cell-sign" role="img" aria-label="${escapeText(text('key').trim())}"></span>` : '';

/** Nothing at all reads otherwise than an empty text. */
export const nullOr: GridColumn['formatter'] = function (value, row) {
  return row[this.field] === null ? '<span class="cell-null">NULL</span>' : escapeText(value);
};
