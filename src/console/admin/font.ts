// The fonts that the designers offer.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { askServer } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { caption, listed } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { confirm, mayDelete } from '../../kit/desktop/messages';
import { optionsFor, questionOf } from './grid';
import { ifRowsRead, readAnew, readRows } from './whole';

const grid = (): JQuery => $('#gridFont');
const available = (): JQuery => $('#gridSystemFont');
const chooser = (): JQuery => $('#dialogSystemFont');

/**
 * Fonts are the same when their `value` is; a different title or source doesn't make a second
 * font.
 */
const isAmong = (fonts: readonly Row[], { value }: Row): boolean => fonts.some((font) => font.value === value);

/** Saves what the server's list becomes by a change. */
const change = (changed: (fonts: Row[]) => Row[]): void =>
  ifRowsRead(grid(), () => readAnew<Row[]>(optionsFor(grid()), (fonts) => font.save(changed(fonts))));

export const font = {
  openSystemFontDialog(): void {
    // Ticks from the last time would otherwise be added along with the new ones.
    call('datagrid', available(), 'uncheckAll');
    call('dialog', chooser(), 'open');
  },

  formatFont(shown: unknown, { value, text: title }: Row): string {
    // Built as an element and not as a string, so that signs like "<" in a name come out escaped
    // in the markup that the cell gets.
    const sample = $('<span></span>')
      .text(`${shown ?? ''}`)
      .attr('title', `${title ?? ''}`);
    return sample.css({ fontSize: 14, fontFamily: `${value ?? ''}` })[0].outerHTML;
  },
  // With src "a.ttf" and family "A" the cell reads "a.ttf (A)"; without a family, just the source.
  formatSrc: (_shown: unknown, { src, family }: Row): string => escapeText(family ? `${src} (${family})` : src),

  async resetFont(): Promise<void> {
    const answers = { yes: caption('reset') };
    const agrees = await confirm(`${questionOf('confirm', 'reset', 'all', 'font')}?`, { title: text('reset'), answers, loses: true });
    const done = (): void => readRows(grid());
    if (agrees) askServer({ type: 'font', mode: 'reset' }, { progress: 'processing', done, failed: tellUnsaved });
  },

  async removeFont(): Promise<void> {
    const ticked = call('datagrid', grid(), 'getChecked');
    if (!ticked.length) return;
    // Filters the list that the server has by then, so fonts that others have added meanwhile are
    // kept.
    if (await mayDelete(`${text('font')}: ${listed(ticked.map((row) => `${row.text}`))}`))
      change((fonts) => fonts.filter((row) => !isAmong(ticked, row)));
  },

  addFont(): void {
    ifRowsRead(grid(), () => {
      const listed = call('datagrid', grid(), 'getRows');
      // Compared with the shown rows first, to see whether there is anything to add at all; if
      // not, the dialog just closes without a request.
      const added = call('datagrid', available(), 'getChecked').filter((row) => !isAmong(listed, row));
      // Compared a second time with the list just read, since somebody else may have added the
      // same font in the meantime.
      if (added.length) change((fonts) => [...fonts, ...added.filter((row) => !isAmong(fonts, row))]);
      else call('dialog', chooser(), 'close');
    });
  },

  /** The list takes the place of the one that the server has. */
  save(datas: Row[]): void {
    // Serves adding and removing alike. The rows are read again instead of patched, so the grid
    // shows what the server has stored.
    const done = (): void => {
      readRows(grid());
      call('dialog', chooser(), 'close');
    };
    ifRowsRead(grid(), () => askServer({ type: 'font', mode: 'save', datas }, { progress: 'saving', done, failed: tellUnsaved }));
  },
};
