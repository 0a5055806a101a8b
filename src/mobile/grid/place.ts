// The page of rows that a link has led away from: who comes back finds it again.
import { local, readRecord } from '../../platform/storage';
import { pageAround } from '../control/surroundings';
import { type GridOptions, optionsOfGrid } from './model';

export const KEY = 'gridOpt';

/** Many pages have the same id, and a page may have several grids. */
export const placeOf = (grid: HTMLElement) => {
  const { remoteName, tableName } = optionsOfGrid(grid);
  return { id: pageAround(grid)?.id, address: window.location.pathname, remoteName, tableName };
};

export type KeptPlace = ReturnType<typeof placeOf> & Pick<GridOptions, 'pageNumber' | 'whereString' | 'isSearched'>;

export function takePlace(grid: HTMLElement): void {
  const left = readRecord<Partial<KeptPlace>>(local, KEY);
  const isHere = left && Object.entries(placeOf(grid)).every(([name, value]) => left[name as keyof KeptPlace] === value);
  if (!isHere) return;
  const options = optionsOfGrid(grid);
  options.pageNumber = left.pageNumber ?? options.pageNumber;
  Object.assign(options, { whereString: left.whereString, isSearched: left.isSearched });
  local.remove(KEY);
}
