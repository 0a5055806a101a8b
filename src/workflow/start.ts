// What the workflow client does on a page: where an item was opened or work lists stand, the controls wait for its second part.
import $ from 'jquery';
import { endPage } from '../core/workItems';
import { hasActions } from '../data/workflow/item';
import { tellMissing } from '../kit/late';
import { getPageParameters } from '../platform/address';
import { flow } from './flow';
import { loadDialogs, loadLists } from './parts';

const opensItem = (): boolean => hasActions(getPageParameters() ?? {});

/** The dialogs come once the rows stand: with the first form that opens, or the first list that has been read. */
function loadDialogsLater(): void {
  const load = (): void => void loadDialogs().catch(console.error);
  $(document).one('shown.bs.modal', load);
  $(document).one('flowlist', load);
}

/** Whoever shows a message may mark it with `isAutoPageClose`: the item's page ends with it. */
function closeWithMessage({ currentTarget }: JQuery.TriggeredEvent): void {
  const { isAutoPageClose, form } = $(currentTarget as HTMLElement).data() as { isAutoPageClose?: boolean; form?: JQuery };
  if (isAutoPageClose) endPage(form);
}

export function startWorkflow(): void {
  $(document).on('hidden.bs.modal', '#alertModal', closeWithMessage);
  const hasLists = !!document.querySelector('.flowgrid');
  $.showFlowIcons = (form) => {
    if (opensItem()) flow.showFlowIcons(form);
  };
  $.flowOpened = (grid, to) => flow.flowOpened(grid, to);
  if (!hasLists && !opensItem()) return;
  $.holdReady(true);
  loadDialogsLater();
  loadLists()
    .catch(tellMissing)
    .finally(() => $.holdReady(false));
}
