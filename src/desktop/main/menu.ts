// The menu beside the tabs, and what the tabs say of their pages.
import $ from 'jquery';
import { call, start } from '../../kit/desktop/control';
import { marked } from '../../kit/desktop/names';
import type { TabsOptions } from '../../kit/desktop/tabStrip';
import type {} from '../../kit/desktop/tree';
import type { TreeNode } from '../../kit/desktop/tree/nodes';
import { holdsUnsaved } from '../../kit/desktop/workspace';
import { lookAfter } from '../../kit/moments';
import { main } from './functions';

export function onTreeNodeClick({ id, text = '', iconCls = '', attributes }: TreeNode): void {
  if (attributes?.form) main.openForm(`${id}`, text, iconCls, attributes);
}

/** Marks the entry whose page shows; work items and what links have opened are none. */
function markShown(): void {
  const menu = $('#layoutMain').find(marked('tree')).not('#tabMain *');
  const id: unknown = call('tabs', $('#tabMain'), 'selected').data('id');
  call('tree', menu, 'select', id === undefined ? undefined : call('tree', menu, 'find', id));
}

/** The page may have a handler of its own. */
export function followTabs(): void {
  const tabs = $('#tabMain');
  const { onSelect } = call('tabs', tabs, 'options');
  start('tabs', tabs, {
    onSelect(...given) {
      onSelect?.apply(this, given);
      queueMicrotask(markShown); // a new tab gets its marks once it shows
    },
  } satisfies TabsOptions);
}

/** The tab of a page in which something is not saved has a dot. */
export function watchPages(): void {
  const follow = ({ target: frame }: Event): void => {
    const [panel] = $(frame as Element).closest('#tabMain > .tab-panel');
    if (!panel || !(frame instanceof HTMLIFrameElement)) return;
    const look = (): void => void $(`[aria-controls="${panel.id}"]`).toggleClass('is-unsaved', holdsUnsaved(panel));
    lookAfter(frame.contentWindow, look);
    look();
  };
  document.addEventListener('load', follow, true);
}
