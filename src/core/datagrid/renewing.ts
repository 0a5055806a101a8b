// Rows that somebody else may have changed since they were read.
import $ from 'jquery';
import type { RowSet } from '../../data/rowset';
import { renewAll } from '../../data/rowset/outdated';
import type { FailedRequest } from '../../platform/requests';
import { formOf } from '../form/form';
import { byId, withDetails } from './grid';
import type { Grid } from './model';
import { followNews, redrawAll } from './rows';

/** Ends when the rows are as they stand on the server, with false when they could not be read. */
function renew(outdated: readonly Grid[]): Promise<boolean> {
  const failed = (request: FailedRequest): void => $.showError(request);
  return renewAll(
    outdated.map((grid) => ({
      set: grid.set as RowSet,
      mayDraw: () => !grid.edit,
      draw(changed) {
        followNews(grid);
        redrawAll(grid);
        byId(grid.options.editForm).form?.('takeNews', changed);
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
  const mayCount = ({ footer, options }: Grid): boolean => footer.length > 0 || !!formOf(byId(options.parentObject)[0])?.options.onApply;
  const all = grids.flatMap(withDetails).filter((grid) => grid.set.waits || (isCounted && mayCount(grid)));
  if (isOpen) for (const { set } of all) set.news += 1;
  const outdated = all.filter(({ set, edit }) => set.isOutdated && !edit);
  return outdated.length ? renew(outdated) : undefined;
}

/** Somebody else may have changed them. They are read again at once, or before a save where somebody is at work in them. */
export function outdate(grids: readonly Grid[]): void {
  const all = grids.flatMap(withDetails);
  for (const { set } of all) set.news += 1;
  if (all.length) void renew(all);
}
