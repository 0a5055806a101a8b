// A new page of the solution: it is stored in the menu folder of its kind, and opened.
import type { PageDefinition } from './definition';
import { claimName } from './naming';
import { design } from './page/design';
import { pageNode, reloadFolder, tabOf } from './page/nodes';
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
