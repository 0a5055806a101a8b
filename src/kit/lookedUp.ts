// Places in rows for texts that are still being looked up.
import { escapeText } from '../data/markup';

interface Lookup {
  /** Undefined while the answer is on its way. */
  text?: string;
  waiting: string[];
}

/** Equal lookups share one request, until rows are read anew. */
let lookups = new Map<string, Lookup>();
export const forgetLookups = (): void => {
  lookups = new Map();
};

function lookUp(key: string, ask: (found: (text: string) => void) => void): Lookup {
  const known = lookups.get(key);
  if (known) return known;
  const lookup: Lookup = { waiting: [] };
  lookups.set(key, lookup);
  ask((text) => {
    lookup.text = text;
    for (const id of lookup.waiting) {
      const place = document.getElementById(id);
      if (place) place.textContent = text;
    }
  });
  return lookup;
}

let made = 0;

/** The markup of a place that gets its text as soon as it is known; `what` tells equal lookups. */
export function placeFor(what?: unknown, ask?: (found: (text: string) => void) => void): string {
  const id = `looked-up-${++made}`;
  if (!ask) return `<span id="${id}"></span>`;
  const lookup = lookUp(JSON.stringify(what), ask);
  if (lookup.text === undefined) lookup.waiting.push(id);
  return `<span id="${id}">${escapeText(lookup.text)}</span>`;
}
