// Keeps the page of rows that a link leads away from.
import { local } from '../../platform/storage';
import { optionsOfGrid, stateOf } from '../grid/model';
import { KEY, type KeptPlace, placeOf } from '../grid/place';

/** The grid whose rows the element stands in, as a table or as a list. */
export const gridAround = (element: Element): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('.tarn-datagrid')].find(
    (grid) => grid.contains(element) || stateOf(grid).list?.contains(element),
  );

export function keepPlace(grid: HTMLElement): void {
  const { pageNumber, whereString, isSearched } = optionsOfGrid(grid);
  local.set(KEY, JSON.stringify({ ...placeOf(grid), pageNumber, whereString, isSearched } satisfies KeptPlace));
}

// The browser may show the page as it was left: then nothing has to be found again.
window.addEventListener('pageshow', ({ persisted }) => {
  if (persisted) local.remove(KEY);
});
