import type { Row } from '../../data/records';
import { call } from './control';

/** The `loadFilter` of a list that can be searched: the rows that are ticked stay in it, before what has been found. `id` tells them apart. */
export const keepTicked = (grid: JQuery, id: string) => (found: unknown) => {
  const ticked = call('datagrid', grid, 'getChecked');
  return [...ticked, ...(found as Row[]).filter((row) => !ticked.some((one) => one[id] === row[id]))];
};
