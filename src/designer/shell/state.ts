// What belongs to each designer on the page.
import type { OwnedCodeText } from '../support/codeText';
import type { Versions } from '../support/versions';
import type { Canvas, PageDocument } from './types';

export interface Designer {
  canvas: Canvas;
  script: OwnedCodeText;
  /** The list of all controls, and the grid with the properties of the selected one. */
  list: JQuery;
  grid: JQuery;
  /** Narrows the grid down to the properties whose names begin so. */
  search: JQuery;
  toolbox: JQuery;
  /** The document as it was read; nothing is saved before that. */
  document?: PageDocument;
  versions: Versions;
  /** Only the newest read is shown. */
  read?: object;
}

const designers = new WeakMap<Element, Designer>();

export const keep = (set: JQuery, designer: Designer): void => void designers.set(set[0], designer);
export const designerOf = (set: JQuery): Designer => designers.get(set[0]) as Designer;
