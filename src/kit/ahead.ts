// What the next page loads, fetched while this one rests: it then opens without waiting for its files.
import { reachPhone } from '../platform/phone/reach';
import { afterPaint } from './painted';

/** Safari knows no fetching for other pages, but what it loads for this one serves them too. */
const fetchFile = (link: HTMLLinkElement): Promise<unknown> =>
  new Promise((done) => {
    const isPage = link.getAttribute('as') === 'document';
    if (isPage) link.href += window.location.search; // handed on to that page
    if (!link.relList.supports('prefetch')) {
      if (isPage) return done(undefined);
      link.rel = 'preload';
    }
    link.onload = done;
    link.onerror = done;
    document.head.append(link);
  });

async function fetchAll(): Promise<void> {
  await new Promise<void>(afterPaint); // what this page has just been given comes first
  const list = document.querySelector<HTMLTemplateElement>('#ahead')?.content;
  if (list) await Promise.all([...document.importNode(list, true).querySelectorAll('link')].map(fetchFile));
}

let fetched: Promise<void> | undefined;

/** Ends when all is there. An installed app has its files already. */
export function fetchAhead(): Promise<void> {
  const { platform = 'browser' } = reachPhone()?.device ?? {};
  fetched ??= platform === 'browser' ? fetchAll() : Promise.resolve();
  return fetched;
}
