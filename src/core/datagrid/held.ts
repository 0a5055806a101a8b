// The conditions that the rows of a grid meet, for whatever else tells of them: files, documents and reports.
import { whereItemsOf } from '../../data/wire/dialect';
import type { Grid } from './model';
import type { GridOptions } from './types';

/** What the page's handler has added to the last read holds there, too; it isn't asked again, since it may do more than that. */
export function conditionsOf({ options, set }: Grid): Pick<GridOptions, 'whereStr' | 'whereItems'> {
  const { whereStr, whereItems, onBeforeLoad } = options;
  const { asked } = set;
  if (!onBeforeLoad || !asked) return { whereStr, whereItems };
  const items = whereItemsOf(asked);
  return { whereStr: asked.whereStr, whereItems: items.length ? items : null };
}
