// Controls name each other by their IDs, and so does the script. Who changes an ID, or takes it away, hears what no longer fits.
import $ from 'jquery';
import { editorOf, type PropertyRow } from '../../data/properties/rows';
import { alert } from '../../kit/desktop/messages';
import { editorOptions } from '../support/control';
import { designerName, run } from '../support/designers';
import { pagesLost, type Told, together } from '../support/losses';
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

/** Where IDs are used that none of these controls has, under `words`. */
function lostIn(set: JQuery, ids: readonly string[], controls: readonly Element[], words: string): string[] {
  const { script } = designerOf(set);
  const uses = ids
    .filter((id) => id && !controls.some((control) => idOf(control) === id))
    .flatMap((id) => [
      ...controls.flatMap((control) => usesIn(control, id)),
      ...(isIn(script.getValue(), id) ? [`${caption('script')}: ${id}`] : []),
    ]);
  return uses.length ? [ownWords(words), ...uses] : [];
}

/** Pages name the commands of a module by its name and theirs. */
function lostElsewhere(set: JQuery, ids: readonly string[], isThere = (id: string) => !!countOf(set, id)): Promise<Told> {
  const { id, type } = editorOptions(set, designerName(set));
  const commands = ids.filter((one) => one && !isThere(one));
  return type === 'server' && commands.length ? together(pagesLost({ type: 'menu', id, commands })) : Promise.resolve('');
}

/** What the question before these controls go says of all that needs them; undefined when its user has given that up. */
export async function lostWithout(set: JQuery, going: JQuery): Promise<Told> {
  const ids = going.get().map(idOf);
  const left = designerOf(set).canvas.controls().not(going).get();
  const pages = await lostElsewhere(set, ids, (id) => left.some((control) => idOf(control) === id));
  return pages === undefined ? undefined : [...lostIn(set, ids, left, 'It is still used here:'), pages].filter(Boolean).join('\n');
}

/** The controls with the IDs `gone` have others now; `given` is a new one. */
export async function tellIDs(set: JQuery, gone: readonly string[], given = ''): Promise<void> {
  const isTwice = given && countOf(set, given) > 1;
  const lost = lostIn(set, gone, designerOf(set).canvas.controls().get(), 'No control has this ID any more, but it is still used here:');
  const lines = [...(isTwice ? [`${ownWords('Another control has this ID, too:')} ${given}`] : []), ...lost];
  const pages = await lostElsewhere(set, gone);
  if (pages) lines.push(pages);
  if (lines.length) void alert(lines.join('\n'), { icon: 'warning' });
}
