// The question before pages or tables take the place of others.
import $ from 'jquery';
import { text } from '../../data/texts';
import { pagesLost, together } from '../../designer/support/losses';
import type { DesignFields } from '../../designer/support/request';
import { mayOverwrite as ask } from '../../designer/support/unsaved';
import { listed, ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { confirm } from '../../kit/desktop/messages';
import { tabs, workspace } from '../page/workspace';

/** An answer may begin with a word and name what it means, a line for each. */
const namesAfter = (word: string, answer = ''): string[] | undefined => {
  const [first, ...names] = answer.split('\n');
  return first === word ? names : undefined;
};

/** What is there already, when the server has refused for that reason. */
export const namesTaken = (answer?: string): string[] | undefined => namesAfter('fileExist', answer);

/** What the pages read that have just been copied, and their solution does not have yet. */
export const namesMissing = (answer?: string): string[] => namesAfter('missing', answer) ?? [];

export const lacking = (names: readonly string[]): string =>
  names.length ? ownWords('These pages will only work when the solution also has: {0}').replace('{0}', () => listed(names)) : '';

/** The tabs of what has these ids in the menu tree; "table_" stands for all that is in that folder. */
const tabsOf = (ids: readonly string[]): HTMLElement[] =>
  call('tabs', tabs(), 'panels')
    .get()
    .filter((panel) => {
      const own = `${$(panel).data('node')}`.replace(/^schema_/, '');
      return ids.some((id) => (id.endsWith('_') ? own.startsWith(id) : own === id));
    });

/** What goes out is what the server has. Whoever has unsaved changes of it in a tab is asked whether they may stay behind. */
export async function mayGoAsSaved(nodes: readonly string[]): Promise<boolean> {
  const changed = tabsOf(nodes).filter((panel) => $(panel).data('changed'));
  if (!changed.length) return true;
  const names = listed(changed.map((panel) => `${$(panel).data('text')}`));
  return confirm(`${names}: ${ownWords('The copy holds what was saved last, without the changes since then.')}`, { icon: 'warning' });
}

/**
 * Goes on when the user agrees, who reads which pages would be without their rows: `fields` are those of the refused request. `nodes` are
 * the menu tree's ids of what gets lost: their tabs have to be closed then, since a save there would bring it back.
 */
export async function mayOverwrite(
  fields: DesignFields,
  names: readonly string[],
  nodes: readonly string[],
  goOn: (closeTabs: () => void) => void,
): Promise<void> {
  const replacesRows = !!fields.includeData && !fields.table; // a sheet for one table leaves the others in it
  const lost = replacesRows ? ownWords('Rows that come take the place of all that are there now.') : '';
  const told = await together(Promise.resolve(lost), pagesLost(fields));
  if (told === undefined || !(await ask(`${listed(names)} ${text('fileExist')}`.trim(), told))) return;
  const panels = $(tabsOf(nodes));
  void workspace.mayLeave(panels, () => goOn(() => workspace.closeTabs(panels)));
}
