// Who belongs to whom on a phone page. A page may hold several grids, so nothing goes by what stands beside it or comes first.
import type { Row } from '../../data/records';

/** How a grid has opened a form: with which of its records, none for a new row. */
export interface Opening {
  grid: HTMLElement;
  record?: Row;
}

const openings = new WeakMap<Element, Opening>();
const masters = new WeakMap<Element, HTMLElement>();

/** Whoever opens a form or hands a detail its master's row says so each time. */
export const noteOpening = (form: Element, opening: Opening): void => void openings.set(form, opening);
export const noteMaster = (detail: Element, master: HTMLElement): void => void masters.set(detail, master);

/** Nothing where a page script opened it. */
export const openingOf = (form: Element): Opening | undefined => openings.get(form);
export const masterOf = (detail: Element): HTMLElement | undefined => masters.get(detail);
