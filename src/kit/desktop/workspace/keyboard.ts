// Where the keyboard is in each tab. A page keeps its size while another tab shows, so it is only out of sight: what its scripts do there must
// not take the keyboard along.
import { goTo, pathTo } from '../layers';

const PANEL = '#tabMain > .tab-panel';

/** The last place in each tab, from the inside out. */
const places = new WeakMap<Element, HTMLElement[]>();
/** Where the user is now, be it in a page in a frame. */
let here: HTMLElement | undefined;

document.addEventListener('focusin', ({ target }) => {
  here = target as HTMLElement;
  const path = pathTo(here);
  const panel = path.find((part) => part.matches(PANEL));
  if (panel && !here.matches('iframe')) places.set(panel, path);
});

function giveBack(): void {
  here?.ownerDocument.defaultView?.focus();
  here?.focus({ preventScroll: true });
}

/** Pages of another site keep to themselves. */
function watchPage(panel: HTMLElement, page: Document | null): void {
  page?.addEventListener('focusin', ({ target }) => {
    places.set(panel, [target as HTMLElement]);
    if (!panel.hidden) here = target as HTMLElement;
    else window.setTimeout(() => panel.hidden && giveBack()); // at once, the browser would go on with what it is doing
  });
}

document.addEventListener(
  'load',
  ({ target }) => {
    const panel = (target as Element).closest<HTMLElement>(PANEL);
    if (panel && target instanceof HTMLIFrameElement) watchPage(panel, target.contentDocument);
  },
  true,
);

/** Takes the keyboard into the page that a tab shows, to where it was there. */
export function enter(panel: HTMLElement | undefined): void {
  const [frame] = panel?.querySelectorAll<HTMLIFrameElement>(':scope > iframe') ?? [];
  const [place] = (panel && places.get(panel)) ?? [];
  const page = frame?.contentDocument;
  frame?.focus();
  if (page && page.activeElement === page.body && place?.ownerDocument === page) place.focus({ preventScroll: true });
}

/** Whoever has opened an item from a list goes on in that list, at the same place. */
export function enterAgain(panel: HTMLElement | undefined): void {
  enter(panel);
  const now = document.activeElement as HTMLElement;
  if (now.matches('iframe')) return;
  now.blur();
  goTo([...((panel && places.get(panel)) ?? []), now]);
}

/** Whoever presses a tab wants its page; by keys he goes through the tabs. */
document.addEventListener('click', ({ target, detail }) => {
  const tab = (target as Element).closest('#tabMain > .tabs-bar [role=tab]');
  const panel = detail && tab?.isConnected ? document.getElementById(`${tab.getAttribute('aria-controls')}`) : null;
  if (panel && !panel.hidden) enter(panel);
});
