// The console's own page and the pages of its dialogs, from server/pages/design.
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { markup } from '../documents/table.ts';
import type { Handler } from '../handlers/call.ts';
import { deliveredPage, finished, themeOf } from '../handlers/pages.ts';
import { publicKey } from '../passwords.ts';
import { Refusal } from '../refusal.ts';
import { administrationPage } from './admin/pages.ts';
import { consoleInfo, developerOf } from './choices.ts';
import { pageNamed } from './definitions.ts';
import { runningPage } from './running.ts';

const folder = join(import.meta.dirname, '../pages/design');

/** "{clientInfo}", "{publicKey}" and "{theme}" in the markup; nobody is named whom the console does not let in. */
export const consolePage =
  (www?: string): Handler =>
  (call) => {
    const session = developerOf(call);
    const values: Record<string, string> = {
      clientInfo: session ? JSON.stringify(consoleInfo(call.world, session)) : '',
      publicKey: publicKey(call.world),
      theme: themeOf(call.request, 'theme'),
    };
    const page = readFileSync(join(folder, 'index.html'), 'utf8').replace(/\{(\w+)\}/g, (all, name) =>
      values[name] === undefined ? all : markup(values[name]),
    );
    return call.response
      .type('html')
      .set('Cache-Control', 'no-store')
      .send(finished(page, www, values.theme));
  };

/** A line of a dialog page that holds nothing but "{name}" stands for the part of that name: several places show it. */
const withParts = (page: string): string =>
  page.replace(/^ *\{(\w+)\}$/gm, (_line, name) => readFileSync(join(folder, 'parts', `${name}.html`), 'utf8'));

/** A dialog page; one that can't be shown holds the reason in its element "error". */
export const dialogPage: Handler = (call) => {
  const name = String(call.request.params.page);
  const file = join(folder, `${name}.html`);
  if (!developerOf(call)) return call.response.type('html').send('<input type="hidden" id="error" value="Timeout">');
  const administration = administrationPage(call, name);
  if (administration) return call.response.type('html').send(administration);
  if (!/^\w+$/.test(name) || !existsSync(file)) throw new Refusal(`This server has no ${call.request.path}.`, 404);
  return call.response.type('html').send(withParts(readFileSync(file, 'utf8')));
};

/** A page that developers have made, as it runs. It opens without a session, too: the page itself renews one that has ended. */
export function dataPage(www?: string): Handler {
  const own = deliveredPage(www);
  return (call) => {
    const { world, request, response, solution } = call;
    const [, kind, name] = /^\/(\w+)\/(.+)\.html$/.exec(decodeURIComponent(request.path)) ?? [];
    const page = pageNamed(world, solution, kind, name);
    if (!page) return own(call);
    const html = runningPage(world, name, JSON.parse(page.CONTENT), call.query.has('XomlName'));
    return response.type('html').set('Cache-Control', 'no-store').send(finished(html, www));
  };
}
