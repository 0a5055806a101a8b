// Lets these pages open without a network: the server's answer, else its last one. What handlers answer is never kept here.
const KEPT = 'pages';
/** So many milliseconds a weak line may take for what is here already. */
const PATIENCE = 5000;

/**
 * Documents, scripts, sheets, pictures and text tables, each under one name whatever keeps it from caches. Only the number of a release stays
 * in it: the files of two releases don't work together. Settings with secrets are not kept.
 */
function nameOf(address) {
  const { origin, pathname, searchParams } = new URL(address);
  const isPage = origin === location.origin && /\.(html|js|css|svg|png|jpg|gif|ico|woff2?|xml)$/i.test(pathname);
  if (!isPage || /^\/(handler|test|files)\/|orvoApp\.xml$/i.test(pathname)) return undefined;
  return origin + pathname + (searchParams.has('v') ? `?v=${searchParams.get('v')}` : '');
}

const releaseIn = (text) => /\?v=\w+/.exec(text)?.[0];

/** A new page takes the place of the old one when all files of its release are here. Those that no page needs any more go. */
async function keepPage(kept, name, answer) {
  const text = await answer.clone().text();
  const files = [...text.matchAll(/(?:src|href)="([^"]+\?v=\w+)"/g)].map(([, file]) => new URL(file, name).href);
  await Promise.all(files.map(async (file) => (await kept.match(file)) ?? kept.add(file)));
  await kept.put(name, answer);
  const all = (await kept.keys()).map(({ url }) => url);
  const pages = all.filter((url) => url.endsWith('.html'));
  const needed = await Promise.all(pages.map(async (url) => releaseIn(await (await kept.match(url)).text())));
  for (const url of all) if (releaseIn(url) && !needed.includes(releaseIn(url))) await kept.delete(url);
}

async function keep(name, answer) {
  const kept = await caches.open(KEPT);
  await (name.endsWith('.html') ? keepPage(kept, name, answer) : kept.put(name, answer));
}

/** The server's answer; a gateway that speaks in its place is none. While a new release comes only in part, the old page goes on. */
async function ask(event, name) {
  const answer = await fetch(event.request);
  if (answer.status >= 502 && answer.status <= 504) throw new TypeError(`HTTP ${answer.status}`);
  if (!answer.ok) return answer;
  const keeping = keep(name, answer.clone()).catch((fault) => {
    if (fault instanceof TypeError) throw fault; // a full disk stops nothing
  });
  event.waitUntil(keeping.catch(() => undefined));
  if (name.endsWith('.html') && (await caches.match(name))) await keeping;
  return answer;
}

async function answerTo(event, name) {
  const asked = ask(event, name);
  event.waitUntil(asked.catch(() => undefined));
  const late = new Promise((done) => setTimeout(done, PATIENCE));
  const first = await Promise.race([asked, late]).catch(() => undefined);
  return first ?? (await caches.match(name)) ?? asked;
}

addEventListener('install', () => skipWaiting());
addEventListener('activate', (event) => event.waitUntil(clients.claim()));
addEventListener('fetch', (event) => {
  const name = event.request.method === 'GET' ? nameOf(event.request.url) : undefined;
  if (name) event.respondWith(answerTo(event, name));
});
addEventListener('message', (event) => {
  const load = async (address) => {
    const name = nameOf(address);
    if (!name || (await caches.match(name))) return;
    const answer = await fetch(address);
    if (answer.ok) await keep(name, answer);
  };
  event.waitUntil(Promise.allSettled(event.data.map(load)));
});
