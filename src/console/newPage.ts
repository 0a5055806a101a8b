// A new page of the solution: it is stored in the menu folder of its kind, and opened.
import { text } from '../data/texts';
import { ownWords } from '../designer/support/words';
import { confirm } from '../kit/desktop/messages';
import type { PageDefinition } from './definition';
import { claimName } from './naming';
import { design } from './page/design';
import { isGone, type MenuNode, pageNode, reloadFolder, tabOf } from './page/nodes';
import { workspace } from './page/workspace';

export interface NewPage {
  name: string;
  /** The kind of page, which is also the id of its folder. */
  kind: string;
  definition: PageDefinition;
  /** What the user reads meanwhile: the key of a text. */
  progress: string;
  /** How long the folder has to read itself anew, in milliseconds. */
  delay: number;
  opened?(tab: JQuery): void;
  givenUp?(): void;
}

/** The page of a tab is gone, which holds the only copy of what has been made there. Any other refusal is `told`. */
export async function saveAnew(node: MenuNode, definition: PageDefinition, told: () => void): Promise<void> {
  const question = ownWords('Somebody else has deleted this page, or put it in the place of another. Save yours as a new page?');
  if (!(await isGone(node))) told();
  else if (await confirm(question, { icon: 'warning', answers: { yes: text('save').trim() } })) {
    const tab = workspace.findTab(tabOf(node));
    const opened = (): void => workspace.closeTabs(tab);
    storePage({ name: `${tab.data('text')}`, kind: `${node.attributes?.type}`, definition, progress: 'saving', delay: 100, opened });
  }
}

/** Asks before it overwrites a page of the same name. */
export function storePage({ name, kind, definition, progress, delay, opened, givenUp }: NewPage): void {
  const open = (id: string): void => {
    const node = pageNode(kind, name, id);
    reloadFolder(kind);
    window.setTimeout(() => {
      design.onMenuTreeClick(node);
      opened?.(workspace.findTab(tabOf(node)));
    }, delay);
  };
  claimName({ type: 'menu', mode: 'add', text: name, menuType: kind, datas: definition }, { progress, done: open, givenUp });
}
