// Rows that somebody else may have changed since they were read.
import type { RowSet } from '../../data/rowset';
import { renewAll } from '../../data/rowset/outdated';
import { call } from '../../kit/desktop/control';
import { inRow } from '../../kit/desktop/grid/current';
import { refreshEditors } from '../../kit/desktop/grid/editing';
import { redraw } from '../../kit/desktop/grid/reading';
import type { FailedRequest } from '../../platform/requests';
import { isUnsaved } from '../form/closing';
import { formsOf } from '../form/form';
import { page } from '../page';
import { isMiscounted, tellWaiting } from './following';
import { formOf, type Grid, isBelowNew, masterOf, withDetails } from './grid';

/** Whether something has been entered in the form that the rows belong to, of which the page may make more. */
export const isEntered = (grid: Grid): boolean => formsOf(masterOf(grid)).some(isUnsaved);

/** Rows whose master was new when they were asked for belong to a stored one by now. */
function askByMaster({ set: { asked }, options: { parentRow } }: Grid): void {
  if (asked) asked.parentRow = JSON.stringify(parentRow ?? {});
}

/** Ends when the rows are as they stand on the server, with false when they could not be read. */
function renew(outdated: readonly Grid[]): Promise<boolean> {
  for (const grid of outdated) if (grid.set.asked?.parentRow === '{}' && !isBelowNew(grid)) askByMaster(grid);
  const failed = (request: FailedRequest): void => page.showError(request);
  return renewAll(
    outdated.map((grid) => ({
      set: grid.set as RowSet,
      draw(changed) {
        redraw(grid);
        tellWaiting(grid, isEntered(grid) ? [...changed, ...grid.set.rows] : []);
        for (const edit of grid.edits) if (changed.includes(edit.row)) inRow(grid, edit, () => refreshEditors(grid));
        call('datagrid', grid.element, 'createPageTotal');
        call('form', formOf(grid), 'takeNews', changed);
      },
    })),
    failed,
  );
}

/**
 * The same for those of these grids, and of their details, in which changes wait; nothing when they are so already. With `isOpen` anybody may change
 * them, with `isCounted` what their form saves may be made of them.
 */
export function renewed(grids: readonly Grid[], isOpen = false, isCounted = false): Promise<boolean> | undefined {
  const mayCount = (grid: Grid): boolean => grid.footer.length > 0 || formsOf(masterOf(grid)).some(({ options }) => options.onApply);
  const all = grids.flatMap(withDetails);
  const coming = all.flatMap((grid) => (isMiscounted(grid) && grid.set.coming) || []);
  if (coming.length) return Promise.all(coming).then(() => true);
  const sent = all.filter((grid) => grid.set.waits || (isCounted && mayCount(grid)));
  if (isOpen) for (const { set } of sent) set.news += 1;
  const outdated = sent.filter(({ set }) => set.isOutdated);
  return outdated.length ? renew(outdated) : undefined;
}

/** Somebody else may have changed them: they are read again while the user goes on. */
export function outdate(grids: readonly Grid[]): void {
  const all = grids.flatMap(withDetails);
  for (const { set } of all) set.news += 1;
  if (all.length) void renew(all);
}
