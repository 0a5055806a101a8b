// The family of controls that a document belongs to: no page mixes two. Its bundle sets this record before any control starts.
import type { LoadParams } from '../data/records';
import type { Skin } from '../kit/skin';

export interface Family {
  /** What the reference calls pages that the application server delivers in a format of its own. */
  edition?: string;
  /** What the marker classes of its controls begin with. */
  marker: string;
  /** The control types that a page starts, in this order. */
  started: readonly string[];
  /** How the page kit draws what grids and forms need. */
  skin: Skin;
  /** Writes into a list's read what the page's handler finds there, too; what it answers runs after the handler. */
  spellOut?(params: LoadParams): () => void;
}

let current: Family | undefined;

export const setFamily = (family: Family): void => {
  current = family;
};

export function family(): Family {
  if (!current) throw new Error('No family of controls has been set: its bundle comes before everything else');
  return current;
}

/** The marked elements of a control type. */
export const markerOf = (type: string): string => `.${family().marker}${type}`;
