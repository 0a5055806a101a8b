// The page of rows that a link has led away from: who comes back finds it again.
import { local, readRecord } from '../../platform/storage';
import { pageAround } from '../control/surroundings';
import { owner } from '../offline/owner';
import { type GridOptions, optionsOfGrid } from './model';

export const KEY = 'gridOpt';

/** Many pages have the same id, and a page may have several grids. */
export const placeOf = (grid: HTMLElement) => {
  const { remoteName, tableName } = optionsOfGrid(grid);
  return { id: pageAround(grid)?.id, address: window.location.pathname, remoteName, tableName, owner: owner() };
};

export type KeptPlace = ReturnType<typeof placeOf> & Pick<GridOptions, 'pageNumber' | 'whereString' | 'isSearched'>;

/** By the browser's own way, or by a link of the page that was opened from here. Whoever comes from a menu starts anew. */
function isComingBack(): boolean {
  const [way] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return way?.type === 'back_forward' || /[?&]DRILLDOWN=true/.test(document.referrer);
}

export function takePlace(grid: HTMLElement): void {
  const left = readRecord<Partial<KeptPlace>>(local, KEY);
  const isHere = left && Object.entries(placeOf(grid)).every(([name, value]) => left[name as keyof KeptPlace] === value);
  if (!isHere) return;
  local.remove(KEY);
  if (!isComingBack()) return;
  const options = optionsOfGrid(grid);
  options.pageNumber = left.pageNumber ?? options.pageNumber;
  const { whereString, isSearched } = left;
  Object.assign(options, { whereString, isSearched, sought: isSearched ? whereString : undefined });
}
