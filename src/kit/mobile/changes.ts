// From page to page: within the document, by an address whose page is fetched into it, or with a whole new document.
import $ from 'jquery';
import { leaveFreely } from '../waysOut';
import { cameByAddress, type FetchedPage, fetchPage, PAGES, runScripts } from './fetched';
import { showLoading } from './loading';
import { activePage, createPage, isShown, type PageChange, pageBeneath, showPage, wayHere } from './pages';
import { leavePopup } from './popups';
import { follow, isAtStart, startTrail, type TrailPlace, travelTo } from './trail';

export interface Start {
  /** Pages wait for it before they are created, 3 seconds at most: for texts in the user's language. */
  ready?(page: HTMLElement): Promise<unknown>;
  /** Brings what the page itself needs. It waits for that, however long it takes. */
  equip?(page: HTMLElement, address: string): Promise<unknown> | undefined;
  /** Tells the user that a page could not be had. Without it the browser does. */
  unanswered?(address: string): void;
  /** Asks the user whether these pages may be left with all that he has entered there; nothing when nothing would be lost. */
  mayLeave?(pages: readonly HTMLElement[]): Promise<boolean> | undefined;
}

const LONGEST_WAIT = 3000;
let start: Start = {};
/** The document's own page and address. */
let first: TrailPlace | undefined;
/** Only the newest change counts. */
let changes = 0;

const addresses = new WeakMap<Element, string>();
const addressOf = (page: HTMLElement): string =>
  addresses.get(page) ?? (page.id ? new URL(`#${encodeURIComponent(page.id)}`, window.location.href).href : window.location.href);

const pathOf = (address: string): string => new URL(address).pathname;
const isOwn = (address: string): boolean => !!first && pathOf(address) === pathOf(first.address);

/** The page of this document that "#id" names, as a script or an address writes it. */
const named = (hash: string): HTMLElement | undefined =>
  $<HTMLElement>(PAGES)
    .get()
    .find(({ id }) => id && [`#${id}`, `#${encodeURIComponent(id)}`].includes(hash));

/** What the user answers where he would lose something with these pages, or with the whole document; else nothing. */
export const askToLeave = (left = wayHere()): Promise<boolean> | undefined => start.mayLeave?.(left);

function leave(left: HTMLElement[], goOn: () => void): void {
  const asked = askToLeave(left);
  if (asked) void asked.then((agreed) => agreed && goOn());
  else goOn();
}

/** What is left on the way back to a page. One that has to be fetched again lay before the present one. */
function leftFor(to?: HTMLElement): HTMLElement[] {
  const way = wayHere();
  const at = way.indexOf(to as HTMLElement);
  return way.slice(0, at < 0 ? 1 : at);
}

async function waitUntilReady(page: HTMLElement, address = window.location.href): Promise<void> {
  const enough = new Promise((done) => window.setTimeout(done, LONGEST_WAIT));
  const equipped = start.equip?.(page, address);
  await Promise.race([Promise.resolve(start.ready?.(page)).catch(() => undefined), enough]);
  await equipped;
}

/** Puts a fetched page in place of the one that is left. Its address counts before it stands there, for its pictures and scripts. */
async function bringIn({ page, address }: FetchedPage, change: PageChange, isLatest: () => boolean, place?: TrailPlace): Promise<void> {
  await waitUntilReady(page, address);
  if (!isLatest()) return;
  const now = place ?? { address, role: change.role };
  if (!place) await follow(now);
  if (!isLatest()) return;
  now.page = page;
  addresses.set(page, address);
  document.body.append(page);
  showPage(page, change);
  await runScripts(page);
  if (isShown(page)) createPage(page);
}

/** Answers false when the address gave no answer. `place` is where the browser has gone already. */
async function visit(address: string, change: PageChange, place?: TrailPlace): Promise<boolean> {
  changes += 1;
  const own = changes;
  const isLatest = (): boolean => own === changes;
  const end = showLoading();
  try {
    const found = await fetchPage(address).catch(() => null);
    if (!isLatest()) return true;
    if (found) await bringIn(found, change, isLatest, place);
    else if (found === null && start.unanswered) start.unanswered(address);
    else if (place) window.location.reload();
    else openDocument(address);
    return found !== null || !start.unanswered;
  } finally {
    end();
  }
}

function open(page: HTMLElement, change: PageChange): void {
  changes += 1;
  if (page === activePage()) return;
  void follow({ address: addressOf(page), page, role: change.role });
  showPage(page, change);
  createPage(page);
}

/** Without a question. Without a network only what the browser has kept can open: in the place of any other page it would show one of its own. */
export async function leaveFor(address: string): Promise<void> {
  const end = showLoading();
  const isThere = navigator.onLine || !start.unanswered || (await fetch(address).catch(() => undefined));
  if (isThere) leaveFreely(() => window.location.assign(address));
  else {
    end();
    start.unanswered?.(address);
  }
}

/** Asks before whoever would lose something with this document. */
export const openDocument = (address: string): void => leave(wayHere(), () => void leaveFor(address));

/**
 * Changes to a page: an element, "#id", or an address. A page of the same site is fetched into the document; the document's own address loads
 * in full, since that makes its page anew, and so does all else.
 */
export function changePage(to: string | HTMLElement, change: PageChange = {}): void {
  if (typeof to !== 'string') {
    open(to, change);
    return;
  }
  const { href, hash, origin } = new URL(to, window.location.href);
  const page = to.startsWith('#') ? named(to) : isOwn(href) ? named(hash) : undefined;
  if (page) open(page, change);
  else if (to.startsWith('#')) console.error(`There is no page ${to} in this document.`);
  else if (origin !== window.location.origin) openDocument(href);
  else if (isOwn(href)) openDocument(href.replace(/#.*/, ''));
  else void visit(href, change);
}

/** Closes the dialog that is shown; the page beneath it is as it was. */
export function closeDialog(): void {
  const beneath = pageBeneath();
  if (beneath) open(beneath, {});
}

/** Where the back key leads: out of a pop-up, out of a dialog, else to the page before. */
export function goBack(): void {
  if (leavePopup()) return;
  if (pageBeneath()) leave(leftFor(pageBeneath()), closeDialog);
  else if (isAtStart()) leave(wayHere(), () => leaveFreely(() => window.history.back()));
  else window.history.back();
}

/** Where the user may go back to with all that he loses by it. */
let agreed: TrailPlace | undefined;

async function returned(place: TrailPlace, isBack: boolean): Promise<boolean> {
  if (leavePopup()) return false;
  const { hash } = new URL(place.address);
  const own = place.page?.isConnected ? place.page : (named(hash) ?? (isOwn(place.address) ? first?.page : undefined));
  const change = { role: place.role, transition: 'slide', isReverse: true };
  // What stood here before somebody went elsewhere, and perhaps logged off, is not shown again.
  const isAnew = !!own && own === first?.page && !isShown(own) && cameByAddress(activePage());
  const left = leftFor(own);
  const asked = isBack && place !== agreed ? askToLeave(isAnew ? [...left, own] : left) : undefined;
  agreed = undefined;
  if (asked) {
    // The page comes back to its place first: the next press on the back key would lead out of it while the question waits.
    void asked.then((isMeant) => {
      if (!isMeant) return;
      agreed = place;
      travelTo(place);
    });
    return false;
  }
  if (!own) return visit(place.address, change, place);
  if (isAnew) {
    leaveFreely(() => window.location.reload());
    return true;
  }
  changes += 1;
  place.page = own;
  showPage(own, change);
  createPage(own);
  return true;
}

/** Begins with the document's first page, also after a reload: the pages after it need what was done on the way there. */
export function startPages(settings: Start = {}): void {
  start = settings;
  $(async () => {
    const [page] = $<HTMLElement>(PAGES).each((_, { dataset }) => {
      dataset.title ??= document.title;
    });
    if (!page) return;
    first = { address: window.location.href.replace(/#.*/, ''), page };
    addresses.set(page, first.address);
    startTrail(first, returned);
    const end = showLoading();
    showPage(page);
    await waitUntilReady(page);
    end();
    createPage(page);
  });
}
