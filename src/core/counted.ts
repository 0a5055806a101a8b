// The rows over which the numbers of new ones are counted.
import $ from 'jquery';
import type { LoadParams, Row } from '../data/records';
import type { RowSetState } from '../data/rowset';

interface Source extends RowSetState {
  onBeforeLoad?: unknown;
}

/** The rows of a grid, and the one with the highest number: that may stand on another page, or was not looked for. */
export function countedRows(
  shown: readonly Row[],
  { remoteName, pageCount = 1, whereStr, whereItems, onBeforeLoad, parentTable, parentRow }: Source,
  field: string,
  membersOf = (params: LoadParams): LoadParams => params,
): readonly Row[] {
  if (pageCount <= 1 && !whereStr && !whereItems?.length && !onBeforeLoad) return shown;
  const params = membersOf(parentTable ? { parentTable, parentRow: JSON.stringify(parentRow ?? {}) } : {});
  return [...shown, $.findHighest(remoteName, field, params) ?? []].flat();
}
