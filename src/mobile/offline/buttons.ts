// The buttons that send what waits: whether there is a network, and how many changes wait.
import $ from 'jquery';
import { isOnline } from './flag';
import { COUNT, readWaiting, waiting } from './store';

const LOOK = 'grid-offlineSend';

/** Those of all tool bars, and those that a page has in its header. */
export function refreshButtons(): void {
  const count = waiting().length;
  const badge = count ? `<span class="ui-li-count1">${count}</span>` : '';
  const inside = `<span class="ui-btn-inner">&nbsp;&nbsp;&nbsp;${badge}</span>`;
  const state = isOnline() ? 'online' : 'offline';
  for (const button of $(`a.${LOOK}[data-role="button"]`).not('[id$="_toolitem"] *').get())
    $(button).removeClass('ui-icon-online ui-icon-offline').addClass(`ui-icon-${state}`).html(inside);
  $(`a.${LOOK}.is-added`).toggle(count > 0);
  for (const button of $(`[id$="_toolitem"] .${LOOK}`).get()) $(button).attr({ 'data-iconpos': 'left', 'data-icon': state }).html(inside);
}

/** Another window may have kept or sent changes meanwhile, also while the phone had laid this one to rest. */
const lookAgain = (): void => void readWaiting().then(refreshButtons);
window.addEventListener('storage', ({ key }) => key?.endsWith(COUNT) && lookAgain());
window.addEventListener('pageshow', lookAgain);
document.addEventListener('visibilitychange', () => document.hidden || lookAgain());
