// Forms on pages that were opened for a workflow item.
import { workflowItem } from '../datagrid/reading';
import { leaveItem } from '../workItems';
import type { Step } from './model';
import type { FormOptions } from './types';

/** The page of a workflow item ends with its form; a tab in which a new flow was started stays for the next one. */
export const closeTab: Step = ({ options }) => {
  const item = workflowItem();
  if (!options.isShowFlowIcon || !item) return;
  const mode = item.NAVIGATOR_MODE;
  leaveItem(mode !== undefined && Number(mode) === 0);
};

declare global {
  interface JQueryStatic {
    /** @internal The workflow client's toolbar of a work item; missing until that client is loaded. */
    showFlowIcons?(form: JQuery, options: FormOptions): void;
  }
}
