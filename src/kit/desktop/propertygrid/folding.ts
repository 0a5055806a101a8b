// Groups of properties that are folded up to their names: by a press there, or by the arrow keys.
import $ from 'jquery';
import { call } from '../control';
import { focusCell } from '../grid/focus';
import { grids, indexAt } from '../grid/grid';
import { choose } from '../grid/selection';

/**
 * Folds and opens groups of rows, and leads the focus in and out of them. `letFold` binds both
 * ways on the grid's element: a click goes straight to `fold`, a key through `press`, which may
 * also call `enter` to reach a neighbouring group. The names of folded groups are kept here by
 * grid element and not in the rows, so that they outlast the rows; the view of the grid asks for
 * them with `isFolded`.
 */
const folded = new WeakMap<Element, Set<string>>();

/** Groups stay folded whichever properties are shown next. */
export const isFolded = (element: Element, group: string): boolean => !!folded.get(element)?.has(group);

function fold(element: HTMLElement, group: HTMLElement, isWanted = !group.classList.contains('is-folded')): void {
  // The change is handed to `endEdit` as what follows it, so that no editor stays open in a group
  // that folds.
  call('datagrid', element, 'endEdit', () => {
    const names = folded.get(element) ?? new Set();
    folded.set(element, names);
    if (isWanted) names.add(`${group.dataset.group}`);
    else names.delete(`${group.dataset.group}`);
    // Only a folded group can take the focus: `null` removes the attribute again once its rows can
    // be reached.
    $(group)
      .toggleClass('is-folded', isWanted)
      .attr('tabindex', isWanted ? 0 : null);
  });
}

const beside = (group: HTMLElement, step: number): HTMLElement | undefined =>
  $(step > 0 ? (group.nextElementSibling ?? []) : (group.previousElementSibling ?? []))
    .filter('[data-group]')
    .get(0) as HTMLElement | undefined;

/** Enters a group from one of its sides: a folded one by its name, an open one by its first or last row. */
function enter(element: HTMLElement, group: HTMLElement | undefined, step: number): void {
  const grid = grids.get(element);
  if (!group || !grid) return;
  if (group.classList.contains('is-folded')) {
    group.focus();
    return;
  }
  const line = step > 0 ? group.firstElementChild : group.lastElementChild;
  const index = line ? indexAt(grid, line) : -1;
  // The focus moves only if the row could be chosen; -1 stands for a group without rows.
  if (index >= 0 && choose(grid, index)) focusCell(grid, { index, field: 'name' });
}

/** True when the key has led somewhere. */
function press(element: HTMLElement, target: HTMLElement, key: string): boolean {
  const group = target.closest<HTMLElement>('[data-group]');
  const line = target.closest('tr');
  const step = { ArrowDown: 1, ArrowUp: -1 }[key] ?? 0;
  // Keys in a cell that is being edited belong to its editor.
  if (!group || target.closest('.is-edited')) return false;
  if (line) {
    // Only the outermost row of a group has a neighbour here. If that neighbour is open, the
    // answer is false and the key is not used up.
    const next = step && !(step > 0 ? line.nextElementSibling : line.previousElementSibling) ? beside(group, step) : undefined;
    if (next?.classList.contains('is-folded')) next.focus();
    else if (key === 'ArrowLeft' && target.matches(':first-child')) {
      fold(element, group, true);
      group.focus();
    } else return false;
  } else if (step) enter(element, beside(group, step), step);
  else if (key === 'ArrowRight' || key === 'Enter' || key === ' ') {
    fold(element, group, false);
    enter(element, group, 1);
  } else return false;
  return true;
}

export function letFold(element: HTMLElement): void {
  $(element)
    .on('click', '[data-group]', ({ target, currentTarget }) => {
      // Rows lie within the group, so their clicks arrive here too; only one on the group itself
      // folds it.
      if (target === currentTarget) fold(element, currentTarget);
    })
    .on('keydown', (event) => {
      const { key, ctrlKey, metaKey, altKey, shiftKey } = event;
      if (ctrlKey || metaKey || altKey || shiftKey || event.isDefaultPrevented()) return;
      if (press(element, event.target as unknown as HTMLElement, key)) event.preventDefault();
    });
}
