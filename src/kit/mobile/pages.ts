// The pages of a document: one is shown, and lies over others when it is a dialog.
import $ from 'jquery';
import { giveBackFocus } from '../focus';
import { keepStill } from '../still';
import { removeFetched } from './fetched';
import { closePopupsIn } from './popups';
import { enhance } from './widgets';
import { words } from './words';

export interface PageChange {
  transition?: string;
  isReverse?: boolean;
  role?: string;
}

/** The active page last; those before it lie beneath it. */
let shown: HTMLElement[] = [];
const focusIn = new WeakMap<Element, Element | null>();
/** From which page each was opened: whoever goes back there finds the keyboard where it was. */
const openers = new WeakMap<Element, HTMLElement>();
const created = new WeakSet<Element>();

export const activePage = (): HTMLElement | undefined => shown[shown.length - 1];
export const pageBeneath = (): HTMLElement | undefined => shown[shown.length - 2];
export const isShown = (page: HTMLElement): boolean => shown.includes(page);

/** The page that is shown and those from which it was opened, the nearest first: back leads to them. */
export function wayHere(): HTMLElement[] {
  const way = new Set<HTMLElement>();
  for (let page = activePage(); page?.isConnected && !way.has(page); page = openers.get(page)) way.add(page);
  return [...way];
}

/** Read afresh at each call: keyboards and turned phones change it. */
export const screenHeight = (): number => window.innerHeight;

const tell = (page: HTMLElement, event: string): boolean => page.dispatchEvent(new CustomEvent(event, { bubbles: true }));

/** A dialog that brings no way out gets one. */
function addClose(dialog: HTMLElement): void {
  const header = $(dialog).children('[data-role="header"]');
  if (header.find('a, button').length || $(dialog).find('.form-cancel').length) return;
  const link = $('<a href="#" class="ui-btn-right" data-rel="back" data-role="button" data-icon="delete" data-iconpos="notext"></a>');
  header.append(link.text(words.close).attr('title', words.close));
  for (const made of link) enhance(made);
}

/** Each page is created once, when it is first shown and has its size. */
export function createPage(page: HTMLElement): void {
  if (!created.has(page)) {
    created.add(page);
    enhance(page);
    page.classList.add('ui-page');
    tell(page, 'pagecreated');
    // Unseen until now, it could not take the keyboard. What its controls ask of the server is on its way before it is laid out for that.
    if (activePage() === page && !page.contains(document.activeElement)) page.focus({ preventScroll: true });
  }
  if (activePage() === page) tell(page, 'pageshown');
}

function play(page: HTMLElement, { transition, isReverse }: PageChange): void {
  page.classList.remove('is-reverse');
  delete page.dataset.coming;
  if (!transition) return;
  void page.offsetWidth; // begins anew when it is the same as before
  page.classList.toggle('is-reverse', !!isReverse);
  page.dataset.coming = transition;
}

/** Shows the page at once, whatever the transition: it moves in with its full size. */
export function showPage(page: HTMLElement, change: PageChange = {}): void {
  const before = activePage();
  if (before === page) return;
  const isDialog = change.role === 'dialog' || page.dataset.role === 'dialog';
  const at = shown.indexOf(page);
  const kept = at >= 0 ? shown.slice(0, at) : isDialog ? shown : [];
  const left = shown.filter((other) => other !== page && !kept.includes(other));
  const isReturn = at >= 0 || (!!before && openers.get(before) === page);
  if (before) {
    if (!isReturn) openers.set(page, before);
    closePopupsIn(before);
    focusIn.set(before, document.activeElement);
    before.classList.remove('ui-page-active');
  }
  shown = [...kept, page];
  for (const other of left) removeFetched(other);
  if (at < 0) page.classList.toggle('ui-dialog', isDialog);
  if (isDialog) addClose(page);
  page.classList.add('ui-page-active');
  play(page, change);
  if (before) keepStill(page);
  if (page.dataset.title) document.title = page.dataset.title;
  page.tabIndex = -1;
  if (created.has(page)) page.focus({ preventScroll: true });
  if (isReturn) giveBackFocus(focusIn.get(page));
}
