// The main page of desktop pages, with what the session's user may open.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type MenuItem, menus } from '../data/menus.ts';
import { markup } from '../documents/table.ts';
import type { Handler } from './call.ts';
import { finished, themeOf } from './pages.ts';
import { clientInfo, languageOf, ownCaption } from './shell.ts';

interface MenuNode {
  id: string;
  text: string;
  iconCls?: string;
  state?: 'closed';
  attributes?: { form: string; type: string; param: string };
  children?: MenuNode[];
}

/** Signs of the app's menu that desktop pages have under other names. */
const signs: Record<string, string> = {
  'shopping-cart': 'cart',
  user: 'user',
  briefcase: 'users',
  tags: 'package',
  transfer: 'truck',
  search: 'search',
  plane: 'calendar',
  calendar: 'calendar',
  dashboard: 'chart',
  file: 'report',
  'list-alt': 'table',
  'th-list': 'table',
};

/** Pages of the app lie beside this page; those for people at a desk in "client/", where the page looks by itself. */
const formOf = ({ PACKAGE, FORM, MODULETYPE }: MenuItem): string => {
  if (FORM.startsWith('{server}/')) return FORM.replace('{server}', '..');
  return MODULETYPE === 'J' ? `${FORM}.html` : `../${PACKAGE}/${FORM}.html`;
};

function nodeOf(item: MenuItem, language: string): MenuNode {
  const pairs = item.ITEMPARAM.split('&');
  const sign = /glyphicon-(\S+)/.exec(item.ITEMPARAM)?.[1] ?? '';
  const node = { id: item.MENUID, text: ownCaption(item, language) };
  // The app's own work lists stand on this page in another form.
  const children = item.MENUTABLE1?.filter(({ MENUID }) => MENUID !== 'WORKLIST').map((child) => nodeOf(child, language));
  if (children) return { ...node, children, ...(item.MODULETYPE !== 'J' && { state: 'closed' }) };
  const param = pairs.filter((pair) => !pair.startsWith('class=')).join('&');
  return { ...node, iconCls: `icon-menu-${signs[sign] ?? 'page'}`, attributes: { form: formOf(item), type: item.MODULETYPE, param } };
}

/** Folders with pages for tabs, those for people at a desk first. The links lead out of the app. */
function menuTree(language: string): MenuNode[] {
  const folders = menus.filter(({ MENUID, MENUTABLE1 }) => MENUTABLE1 && MENUID !== 'LINKS');
  const rank = ({ MODULETYPE }: MenuItem): number => (MODULETYPE === 'J' ? 0 : 1);
  return folders.sort((one, other) => rank(one) - rank(other)).map((item) => nodeOf(item, language));
}

export const desktopMain =
  (www?: string): Handler =>
  ({ world, request, response, sessionId }) => {
    const session = world.sessions.get(sessionId ?? '');
    if (!session) return response.redirect('/logon?desktop=true');
    const theme = themeOf(request);
    const values: Record<string, string> = {
      clientInfo: JSON.stringify({ ...clientInfo(world, session), user: session.user, userName: session.name }),
      menu: JSON.stringify(menuTree(languageOf(request))),
      theme,
    };
    const page = readFileSync(join(import.meta.dirname, '../pages/main.html'), 'utf8');
    const filled = page.replace(/\{(clientInfo|menu|theme)\}/g, (_, name: string) => markup(values[name]));
    return response
      .type('html')
      .set('Cache-Control', 'no-store')
      .send(finished(filled, www, theme));
  };
