// Controls find each other by options that name an element's id: `editForm`, `queryObj`, `parentObject`, `targetDataGrid`.
import $ from 'jquery';
import type { Options } from '../data/options';
import { guard, stateOf } from '../kit/control/registry';
import { markerOf } from './family';

/** The options of a control, also before it has started: forms start before the grids that name them. */
export const optionsNow = (element: HTMLElement, type: string): Options =>
  (stateOf(element, type)?.options as Options | undefined) ?? guard(type, element, () => $.parseOptions(element), {});

/** The elements of a control type whose option holds this id, in page order. */
export function linkedTo(id: string | undefined, type: string, option: string): JQuery {
  if (!id) return $();
  return $(markerOf(type)).filter((_, element) => optionsNow(element, type)[option] === id);
}
