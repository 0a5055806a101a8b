// Controls name each other by their IDs, and so does the script. Who changes an ID, or takes it away, hears what no longer fits.
import $ from 'jquery';
import { editorOf, type PropertyRow } from '../../data/properties/rows';
import { alert } from '../../kit/desktop/messages';
import { editorOptions } from '../support/control';
import { designerName, run } from '../support/designers';
import { pagesLost, together } from '../support/losses';
import { caption, ownWords } from '../support/words';
import { idOf } from './panel';
import { designerOf } from './state';

const countOf = (set: JQuery, id: string): number => (run(set, 'getControlByID', id) as JQuery).length;

const usesIn = (control: Element, id: string): string[] =>
  ($(control).data('properties') as PropertyRow[])
    .filter((row) => editorOf(row).type === 'control' && row.value === id)
    .map(({ name }) => `${idOf(control) || $(control).data('type')}: ${name} = ${id}`);

/** A longer name that has the ID in it is another one. */
const isIn = (script: string, id: string): boolean =>
  new RegExp(`(?<![\\p{ID_Continue}$-])${id.replace(/[\^$\\.*+?()[\]{}|/]/g, '\\$&')}(?![\\p{ID_Continue}$-])`, 'u').test(script);

/** Where IDs are still used that no control has any more. */
function lostIn(set: JQuery, ids: readonly string[]): string[] {
  const { canvas, script } = designerOf(set);
  const uses = ids
    .filter((id) => id && !countOf(set, id))
    .flatMap((id) => [
      ...canvas
        .controls()
        .get()
        .flatMap((control) => usesIn(control, id)),
      ...(isIn(script.getValue(), id) ? [`${caption('script')}: ${id}`] : []),
    ]);
  return uses.length ? [ownWords('No control has this ID any more, but it is still used here:'), ...uses] : [];
}

/** Pages name the commands of a module by its name and theirs. */
function lostElsewhere(set: JQuery, ids: readonly string[]): Promise<string | undefined> | undefined {
  const { id, type } = editorOptions(set, designerName(set));
  const commands = ids.filter((one) => one && !countOf(set, one));
  return type === 'server' && commands.length ? together(pagesLost({ type: 'menu', id, commands })) : undefined;
}

/** The controls with the IDs `gone` have others now, or are no longer there; `given` is a new one. */
export async function tellIDs(set: JQuery, gone: readonly string[], given = ''): Promise<void> {
  const isTwice = given && countOf(set, given) > 1;
  const lines = [...(isTwice ? [`${ownWords('Another control has this ID, too:')} ${given}`] : []), ...lostIn(set, gone)];
  const pages = await lostElsewhere(set, gone);
  if (pages) lines.push(pages);
  if (lines.length) void alert(lines.join('\n'), { icon: 'warning' });
}
