// The editors that open in the console's tabs. Whatever the console does with one goes through this list.
import { type EditorName, editorMarker } from '../designer/support/control';

export interface EditorEntry {
  /** Its plug-in, which marks the element. */
  name: EditorName;
  /** The script that brings it: a part of the page kind `console` in scripts/pages.mjs. */
  script: string;
  /** The types of the menu tree's nodes that it opens; one without is opened by an action of its own. */
  types?: readonly string[];
  /** Its `save` with true stores, and shows what came of it. */
  previews?: boolean;
  /** What it edits belongs to the chosen database, and is gone when another one is chosen. */
  ofDatabase?: boolean;
}

const EDITORS: readonly EditorEntry[] = [
  { name: 'table', script: 'consoletables', types: ['table', 'coldef'], ofDatabase: true },
  { name: 'schema', script: 'consoletables', ofDatabase: true },
  { name: 'spview', script: 'consoleviews', ofDatabase: true },
  { name: 'systable', script: 'consoletables', ofDatabase: true },
  { name: 'template', script: 'consolepages' },
  { name: 'report', script: 'consolereport', types: ['report'], previews: true },
];

/** Opens the nodes of all other types. */
const PAGES: EditorEntry = { name: 'designer', script: 'consolepages', previews: true };

export const editorNamed = (name: EditorName): EditorEntry => EDITORS.find((entry) => entry.name === name) as EditorEntry;
export const editorFor = (type = ''): EditorEntry => EDITORS.find(({ types }) => types?.includes(type)) ?? PAGES;

/** A tab keeps the entry of its editor from the moment that it stands; the editor itself may still be on its way. */
export const entryOf = (panel: JQuery): EditorEntry | undefined => panel.data('entry') as EditorEntry | undefined;

export function editorIn(panel: JQuery): { entry: EditorEntry; element: JQuery } | undefined {
  const entry = entryOf(panel);
  if (!entry) return undefined;
  const element = panel.children(`.${editorMarker(entry.name)}`);
  return element.length ? { entry, element } : undefined;
}

export const scriptAddress = (part: string): string => `scripts/${part}.js`;
