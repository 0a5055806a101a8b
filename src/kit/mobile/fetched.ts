// Pages of the same site that are fetched into the document.
import $ from 'jquery';

export const PAGES = '[data-role="page"], [data-role="dialog"]';

export interface FetchedPage {
  page: HTMLElement;
  /** Where it really came from: the server may have led elsewhere. */
  address: string;
}

const isFetched = new WeakSet<Element>();

/** Runs a script by its address, and ends when it has run or can't be had. */
const hasRun = (script: HTMLScriptElement): Promise<boolean> =>
  new Promise((done) => Object.assign(script, { onload: () => done(true), onerror: () => done(false) }));

const OWN = /^(.*\/scripts\/)base\.js/;

/** The app's own scripts that a fetched page's document has and this one lacks. */
function missingScripts(parsed: Document, address: string): string[] {
  const here = [...document.scripts].map(({ src }) => src);
  const folder = here.map((src) => OWN.exec(src)?.[1]).find(Boolean);
  const there = [...parsed.querySelectorAll('script[src]')].map((script) => new URL(`${script.getAttribute('src')}`, address).href);
  return folder ? there.filter((src) => src.startsWith(folder) && !here.includes(src)) : [];
}

/** Nothing when the address holds something else than a page of this kind; fails when there is no answer at all. */
export async function fetchPage(address: string): Promise<FetchedPage | undefined> {
  const answer = await fetch(address, { credentials: 'same-origin' });
  if (!answer.ok || !/html/.test(answer.headers.get('content-type') ?? '')) return undefined;
  const parsed = new DOMParser().parseFromString(await answer.text(), 'text/html');
  const page = parsed.querySelector<HTMLElement>(PAGES);
  if (!page) return undefined;
  const missing = missingScripts(parsed, answer.url);
  // Scripts of two releases don't go together: the page then loads in full.
  if (missing.some((src) => OWN.test(src))) return undefined;
  for (const src of missing) {
    const script = Object.assign(document.createElement('script'), { src });
    document.head.append(script);
    if (await hasRun(script)) continue;
    script.remove();
    throw new Error(`${src} can't be had`);
  }
  if (parsed.title) page.dataset.title = parsed.title;
  isFetched.add(page);
  return { page, address: answer.redirected ? answer.url : address };
}

/** Runs the page's scripts in their order, as when a whole document loads: scripts that come as markup don't run by themselves. */
export async function runScripts(page: HTMLElement): Promise<void> {
  for (const idle of page.querySelectorAll('script')) {
    const script = document.createElement('script');
    for (const { name, value } of idle.attributes) script.setAttribute(name, value);
    script.text = idle.text;
    const ended = hasRun(script);
    idle.replaceWith(script);
    if (script.src) await ended;
  }
}

/** A fetched page goes when it is left, with all that its controls keep: the next visit, and the next user, get a new one. */
export function removeFetched(page: HTMLElement): void {
  if (isFetched.has(page)) $(page).remove();
}

export const cameByAddress = (page?: HTMLElement): boolean => !!page && isFetched.has(page);
