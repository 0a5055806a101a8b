// The question before pages or tables take the place of others.
import $ from 'jquery';
import { text } from '../../data/texts';
import { mayOverwrite as ask } from '../../designer/support/unsaved';
import { listed } from '../../designer/support/words';
import { workspace } from '../page/workspace';

/** What is there already, when the server has refused for that reason: its answer names it, a line for each. */
export function namesTaken(answer = ''): string[] | undefined {
  const [word, ...names] = answer.split('\n');
  return word === 'fileExist' ? names : undefined;
}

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
