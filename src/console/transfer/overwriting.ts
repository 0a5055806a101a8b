// The question before pages or tables take the place of others.
import $ from 'jquery';
import { text } from '../../data/texts';
import { confirm } from '../../kit/desktop/messages';
import { frame } from '../page/frame';

/** What is there already, when the server has refused for that reason: its answer names it, a line for each. */
export function namesTaken(answer = ''): string[] | undefined {
  const [word, ...names] = answer.split('\n');
  return word === 'fileExist' ? names : undefined;
}

/** So many names can be read at a glance; of more the user reads the number. */
const MOST = 10;
const listed = (names: readonly string[]): string =>
  names.length > MOST ? `${names.slice(0, MOST).join(', ')}, … (${names.length})` : names.join(', ');

const tabsOf = (id: string): HTMLElement[] => [id, `schema_${id}`].flatMap((one) => frame.findTab(one).get());

/**
 * Goes on when the user agrees. `nodes` are the menu tree's ids of what gets lost: their tabs have to be closed then, since a save there
 * would bring it back.
 */
export async function mayOverwrite(
  names: readonly string[],
  nodes: readonly string[],
  goOn: (closeTabs: () => void) => void,
): Promise<void> {
  if (!(await confirm(`${listed(names)} ${text('fileExist')}`.trim(), { icon: 'warning' }))) return;
  const panels = $(nodes.flatMap(tabsOf));
  void frame.mayLeave(panels, () => goOn(() => frame.closeTabs(panels)));
}
