// Controls name each other by their IDs, and so does the script. Who takes an ID away hears where it is still used.
import $ from 'jquery';
import { editorOf, type PropertyRow } from '../../data/properties/rows';
import { text } from '../../data/texts';
import { alert } from '../../kit/desktop/messages';
import { ownWords } from '../support/words';
import { idOf } from './panel';
import { designerOf, run } from './state';

const usesIn = (control: Element, id: string): string[] =>
  ($(control).data('properties') as PropertyRow[])
    .filter((row) => editorOf(row).type === 'control' && row.value === id)
    .map(({ name }) => `${idOf(control) || $(control).data('type')}: ${name} = ${id}`);

/** A longer name that has the ID in it is another one. */
const isIn = (script: string, id: string): boolean =>
  new RegExp(`(?<![\\p{ID_Continue}$-])${id.replace(/[\^$\\.*+?()[\]{}|/]/g, '\\$&')}(?![\\p{ID_Continue}$-])`, 'u').test(script);

/** These controls had their IDs until now. */
export function tellLostIDs(set: JQuery, ids: readonly string[]): void {
  const { canvas, script } = designerOf(set);
  const lost = ids.filter((id) => id && !(run(set, 'getControlByID', id) as JQuery).length);
  const uses = lost.flatMap((id) => [
    ...canvas
      .controls()
      .get()
      .flatMap((control) => usesIn(control, id)),
    ...(isIn(script.getValue(), id) ? [`${text('script').trim()}: ${id}`] : []),
  ]);
  const words = ownWords('No control has this ID any more, but it is still used here:');
  if (uses.length) void alert([words, ...uses].join('\n'), { icon: 'warning' });
}
