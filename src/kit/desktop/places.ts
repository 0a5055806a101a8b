// Where the keyboard can go.

const PLACES = 'input, select, textarea, button, a[href], [tabindex]';
const takesKeys = (place: HTMLElement): boolean => place.tabIndex >= 0 && !place.matches(':disabled') && place.getClientRects().length > 0;

/** Where the tab key leads to within a part of the page. */
export const placesIn = (part: Element): HTMLElement[] => [...part.querySelectorAll<HTMLElement>(PLACES)].filter(takesKeys);

/** Brings the keyboard to a place as the tab key does: what is typed next replaces the text. */
export function enter(place: HTMLElement | undefined): void {
  place?.focus();
  if (place instanceof HTMLInputElement) place.select();
}
