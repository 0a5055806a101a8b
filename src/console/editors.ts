// The editors that open in the console's tabs. Whatever the console does with one goes through this list.
import { editorMarker } from '../designer/support/control';

export interface EditorEntry {
  /** Its plug-in, which marks the element. */
  name: string;
  /** The script that brings it: a part of the page kind `console` in scripts/pages.mjs. */
  script: string;
  /** The types of the menu tree's nodes that it opens; one without is opened by an action of its own. */
  types?: readonly string[];
  /** Its `save` with true stores, and shows what came of it. */
  previews?: boolean;
}

/** In the order in which an element's marker is looked for. */
export const EDITORS: readonly EditorEntry[] = [
  { name: 'table', script: 'consoletables', types: ['table', 'coldef'] },
  { name: 'schema', script: 'consoletables' },
  { name: 'spview', script: 'consoleviews' },
  { name: 'systable', script: 'consoleviews' },
];

/** Opens every type that no other one names. */
export const PAGES: EditorEntry = { name: 'definition', script: 'consolepages' };

export const editorNamed = (name: string): EditorEntry | undefined => [...EDITORS, PAGES].find((entry) => entry.name === name);
export const editorFor = (type: string): EditorEntry => EDITORS.find(({ types }) => types?.includes(type)) ?? PAGES;

/** The editor that stands in a tab, with its element. */
export function editorIn(panel: JQuery): { entry: EditorEntry; element: JQuery } | undefined {
  for (const entry of [...EDITORS, PAGES]) {
    const element = panel.children(`.${editorMarker(entry.name)}`).first();
    if (element.length) return { entry, element };
  }
  return undefined;
}

export const scriptAddress = ({ script }: EditorEntry): string => `scripts/${script}.js`;
