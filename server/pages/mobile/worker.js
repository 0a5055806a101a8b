// Lets these pages open without a network: the server's answer, else its last one. What handlers answer is never kept here.
const KEPT = 'pages';

/** Documents, scripts, sheets, pictures and text tables, each under one name whatever keeps it from caches; no settings, which have secrets. */
function nameOf(address) {
  const url = new URL(address);
  const isPage = url.origin === location.origin && /\.(html|js|css|svg|png|jpg|gif|ico|woff2?|xml)$/i.test(url.pathname);
  if (!isPage || /^\/(handler|test|files)\/|orvoApp\.xml$/i.test(url.pathname)) return undefined;
  return url.origin + url.pathname;
}

async function keep(name, answer) {
  const kept = await caches.open(KEPT);
  await kept.put(name, answer);
}

async function answerTo(request, name) {
  try {
    const answer = await fetch(request);
    if (answer.ok) await keep(name, answer.clone()).catch(() => undefined); // a full disk stops nothing
    return answer;
  } catch (fault) {
    const kept = await caches.match(name);
    if (kept) return kept;
    throw fault;
  }
}

addEventListener('install', () => skipWaiting());
addEventListener('activate', (event) => event.waitUntil(clients.claim()));
addEventListener('fetch', (event) => {
  const { request } = event;
  const name = request.method === 'GET' ? nameOf(request.url) : undefined;
  if (name) event.respondWith(answerTo(request, name));
});
addEventListener('message', (event) => {
  const names = event.data.map((address) => [nameOf(address), address]).filter(([name]) => name);
  const load = async ([name, address]) => {
    const answer = await fetch(address);
    if (answer.ok) await keep(name, answer);
  };
  event.waitUntil(Promise.allSettled(names.map(load)));
});
