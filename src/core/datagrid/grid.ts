// One grid on the page: its table, its options, its rows, and how its parts reach each other.
import $ from 'jquery';
import { RowSet, rowSets } from '../../data/rowset';
import { text } from '../../data/texts';
import { contextOf, guard, run, typeNamed } from '../../kit/control/registry';
import { stopPresses } from '../../kit/press';
import { family, markerOf } from '../family';
import type { Grid, GridProfile } from './model';
import type { CoreGridOps, GridOptions } from './types';

const grids = new WeakMap<Element, Grid>();

/** Begins a grid anew on its element; whatever the former one was still reading is dropped, and its rows leave the screen. */
export function createGrid(element: HTMLTableElement, options: GridOptions, profile: GridProfile): Grid {
  const former = grids.get(element);
  former?.set.forget();
  former?.pending?.stop();
  if (former) for (const part of [element.tBodies[0], element.tFoot]) if (part) part.textContent = '';
  const grid: Grid = { element, options, set: new RowSet(options, profile.source()), profile, columns: [], footer: [] };
  if (options.changes) grid.set.expect(options.changes);
  grids.set(element, grid);
  rowSets.set(element, grid.set);
  $(element).data(profile.type, { options });
  return grid;
}

/** The grids of a set; elements that were never initialised are left out. */
export const gridsOf = (set: JQuery): Grid[] =>
  set.get().flatMap((element) => {
    const grid = grids.get(element);
    return grid ? [grid] : [];
  });

export const gridOf = (set: JQuery): Grid | undefined => gridsOf(set)[0];

/** A grid with those of its details, and of theirs. */
export const withDetails = (grid: Grid): Grid[] => [grid, ...gridsOf(call(grid, 'getDetailGrid') ?? $()).flatMap(withDetails)];

/** Whether the grid is still the one on its element: it may have been started anew while the server was at work. */
export const isCurrent = (grid: Grid): boolean => grids.get(grid.element) === grid;

type Given<F> = F extends (grid: JQuery, ...given: infer G) => unknown ? G : never;

/** Runs an operation by its name. A family may lack it. */
export const call = <K extends keyof CoreGridOps>(
  { element, profile }: Grid,
  name: K,
  ...given: Given<CoreGridOps[K]>
): ReturnType<CoreGridOps[K]> => run(profile.type, $(element), name, given) as ReturnType<CoreGridOps[K]>;

/** The table of operations in force. */
export const methodsOf = ({ profile }: Grid): Record<string, unknown> => typeNamed(profile.type).methods;

/** Runs a handler of the page with the grid as its context; one that throws is reported and gives nothing. */
export function handle(grid: Grid, name: string, ...given: unknown[]): unknown {
  const handler = grid.options[name];
  if (typeof handler !== 'function') return undefined;
  return guard(`${grid.profile.type} ${name}`, grid.element, () => handler.apply(contextOf(grid.element), given), undefined);
}

const covered = new WeakMap<Element, number>();

/** Masks the block around the table until the answer is called; masks that overlap end with the last one. */
export function mask(grid: Grid): () => void {
  const block = grid.element.closest('div');
  if (!block) return () => undefined;
  const count = (more: number): number => {
    const now = (covered.get(block) ?? 0) + more;
    covered.set(block, now);
    return now;
  };
  if (count(1) === 1) {
    // The sign must not cover what follows a table without rows.
    block.classList.toggle('is-awaited', !grid.set.rows.length);
    $.loading(block, text('loading'));
  }
  let ended = false;
  return () => {
    if (!ended && count(-1) === 0) {
      $.loaded(block);
      block.classList.remove('is-awaited');
    }
    ended = true;
  };
}

/** The same while a record's lock is on its way. A mask stops presses alone, and only within a block: rows and tools take no keys either. */
export function hold(grid: Grid): () => void {
  const unmask = mask(grid);
  const release = stopPresses(family().skin.grid.toolbar(grid.element).add(grid.element).get());
  return () => {
    release();
    unmask();
  };
}

/** The element that an option names by its id. */
export const byId = (id: string | undefined): JQuery => $((id ? document.getElementById(id) : null) ?? []);

/** Whether the form around has the say over the grid's changes, also below its details: its record is not stored yet, or is being saved. */
export function collects({ options }: Grid): boolean {
  const master = byId(options.parentObject);
  const above = gridOf(master);
  if (above) return collects(above);
  return master.is(markerOf('form')) && !!master.form?.('options')?.collects;
}

/** Whether changes go to the server at once. */
export const applies = (grid: Grid): boolean => !!grid.options.autoApply && !collects(grid);

/** The body row at a position, also of a long table that is still filling. */
export function rowAt(grid: Grid, index: number): HTMLTableRowElement | undefined {
  grid.pending?.upTo(index + 1);
  return grid.element.tBodies[0]?.rows[index];
}
