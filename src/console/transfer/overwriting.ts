// The question before pages or tables take the place of others.
import $ from 'jquery';
import { text } from '../../data/texts';
import { mayOverwrite as ask } from '../../designer/support/unsaved';
import { listed, ownWords } from '../../designer/support/words';
import { workspace } from '../page/workspace';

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

const tabsOf = (id: string): HTMLElement[] => [id, `schema_${id}`].flatMap((one) => workspace.findTab(one).get());

/**
 * Goes on when the user agrees. `nodes` are the menu tree's ids of what gets lost: their tabs have to be closed then, since a save there
 * would bring it back.
 */
export async function mayOverwrite(
  names: readonly string[],
  nodes: readonly string[],
  goOn: (closeTabs: () => void) => void,
): Promise<void> {
  if (!(await ask(`${listed(names)} ${text('fileExist')}`.trim()))) return;
  const panels = $(nodes.flatMap(tabsOf));
  void workspace.mayLeave(panels, () => goOn(() => workspace.closeTabs(panels)));
}
