// A new page of the solution: it is stored in the menu folder of its kind, and opened.
import type { PageDefinition } from './definition';
import { claimName, freeTab } from './naming';
import { design } from './page/design';
import { pageNode, reloadFolder } from './page/nodes';

export interface NewPage {
  name: string;
  /** The kind of page, which is also the id of its folder. */
  kind: string;
  definition: PageDefinition;
  /** What the user reads meanwhile: the key of a text. */
  progress: string;
  /** How long the folder has to read itself anew, in milliseconds. */
  delay: number;
  opened?(): void;
  givenUp?(): void;
}

/** Asks before it overwrites a page of the same name. */
export function storePage({ name, kind, definition, progress, delay, opened, givenUp }: NewPage): void {
  const open = (id: string): void => {
    const node = pageNode(kind, name, id);
    reloadFolder(kind);
    window.setTimeout(() => {
      freeTab(node.id);
      design.onMenuTreeClick(node);
      opened?.();
    }, delay);
  };
  claimName({ type: 'menu', mode: 'add', text: name, menuType: kind, datas: definition }, { progress, done: open, givenUp });
}
