// What framed pages load, fetched while the main page rests: the first one then opens without waiting for it.
import { phone } from '../../platform/phone';

/** Safari knows no fetching for other pages, but what it loads for this one serves them too. */
const fetchFile = (link: HTMLLinkElement): Promise<unknown> =>
  new Promise((done) => {
    if (!link.relList.supports('prefetch')) link.rel = 'preload';
    link.onload = done;
    link.onerror = done;
    document.head.append(link);
  });

async function fetchAll(): Promise<void> {
  const list = document.querySelector<HTMLTemplateElement>('#ahead')?.content;
  if (list) await Promise.all([...document.importNode(list, true).querySelectorAll('link')].map(fetchFile));
}

let fetched: Promise<void> | undefined;

/** Ends when all is there. An installed app has its files already. */
export function fetchAhead(): Promise<void> {
  fetched ??= phone().device.platform === 'browser' ? fetchAll() : Promise.resolve();
  return fetched;
}
