// The control that moves rows of another table into a grid; its dialog comes with the first press.
import $ from 'jquery';
import { begin, type Control, createObj, optionsOf, parseOptions } from '../../kit/control/registry';
import { late } from '../../kit/late';
import { byId, gridOf, mask } from './grid';
import type { MoveOptions } from './moveDialog';

/**
 * The module is otherwise imported for its type alone, which leaves no import at run time, so a
 * page does not load the dialog until it is used.
 */
const dialog = late(() => import('./moveDialog'));

function openMove(element: Element): void {
  // Masks the target grid and hands back what undoes it. Without a target grid the answer is a
  // function that does nothing, so the caller can call it either way.
  const wait = (): (() => void) => {
    const target = gridOf(byId((parseOptions(element) as MoveOptions).targetDataGrid));
    return target ? mask(target) : () => undefined;
  };
  dialog.use([element], wait, (part) => part.openMove(element));
}

const methods = {
  options: (set: JQuery): MoveOptions => optionsOf(set, 'clientmove'),
  // Only registers the options.
  init(set: JQuery, given?: MoveOptions): void {
    for (const element of set.get()) begin(element, 'clientmove', given);
  },
  openMove(set: JQuery): void {
    for (const element of set.get()) openMove(element);
  },
};

$.fn.clientmove = createObj('clientmove', { methods });

type CoreMove = typeof methods;
declare global {
  interface MoveOps extends CoreMove {}
  interface JQuery {
    clientmove: Control<MoveOps, MoveOptions>;
  }
}
