// The tab strip of the main page, and what framed pages may ask of it.
import $ from 'jquery';

/** Removes a tab with its pane and shows the one before it. */
function close(link: JQuery): void {
  const item = link.closest('li');
  const before = item.prev().find('a').first();
  const pane = link.attr('data-target') ?? link.attr('href') ?? '';
  if (/^#./.test(pane)) document.getElementById(pane.slice(1))?.remove();
  item.remove();
  before.tab('show');
}

/** Closes the active tab when it can be closed: then its link holds the closing mark; a fixed tab holds nothing but its text. */
export function closeCurrentTab(): void {
  const active = $('#tab .nav-tabs a[aria-expanded="true"]').first();
  if (active.children().length) close(active);
}

/** Shows a message and closes the tab of the password change. */
export function changePasswordCallback(message: string): void {
  window.alert(message);
  const tab = $('#tab .nav-tabs a[href="#changeP"]').first();
  if (tab.length) close(tab);
}

type WorkList = JQuery & { flowgrid?: (operation: 'load') => void };

/** Reads work lists again, in the order given. */
export function reloadFlowGrid(selectors: string[]): void {
  for (const selector of selectors) {
    const list = $(selector) as WorkList;
    if (list.length) list.flowgrid?.('load');
  }
}
