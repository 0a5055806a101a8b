// The main page of desktop pages, with what the session's user may open.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { MenuItem } from '../data/menus.ts';
import { solutions } from '../data/places.ts';
import { menusOf } from '../design/newPages.ts';
import { markup } from '../documents/table.ts';
import { languageOf } from '../languages.ts';
import type { Handler } from './call.ts';
import { finished, themeOf } from './pages.ts';
import { clientInfo, ownCaption } from './shell.ts';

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

/** Folders that come first, and open: pages for people at a desk, and those that have just been made. */
const isFirst = ({ MENUID, MODULETYPE }: MenuItem): boolean => MODULETYPE === 'J' || MENUID === 'NEWPAGES';

function nodeOf(item: MenuItem, language: string): MenuNode {
  const pairs = item.ITEMPARAM.split('&');
  const sign = item.IMAGEURL || signs[/glyphicon-(\S+)/.exec(item.ITEMPARAM)?.[1] ?? ''] || 'page';
  const node = { id: item.MENUID, text: ownCaption(item, language) };
  // The app's own work lists stand on this page in another form.
  const children = item.MENUTABLE1?.filter(({ MENUID }) => MENUID !== 'WORKLIST').map((child) => nodeOf(child, language));
  if (children) return { ...node, children, ...(!isFirst(item) && { state: 'closed' }) };
  const param = pairs.filter((pair) => !pair.startsWith('class=')).join('&');
  return { ...node, iconCls: `icon-menu-${sign}`, attributes: { form: formOf(item), type: item.MODULETYPE, param } };
}

/** Folders with pages for tabs, and entries beside them that lead to pages of this server. The links lead out of the app. */
function menuTree(menus: MenuItem[], language: string): MenuNode[] {
  const folders = menus.filter(({ MENUID, MENUTABLE1, FORM }) => (MENUTABLE1 && MENUID !== 'LINKS') || FORM.startsWith('{server}/'));
  return folders.sort((one, other) => Number(isFirst(other)) - Number(isFirst(one))).map((item) => nodeOf(item, language));
}

export const desktopMain =
  (www?: string): Handler =>
  (call) => {
    const { world, request, response, solution } = call;
    if (!world.sessions.has(call.sessionId ?? '')) return response.redirect('/logon?desktop=true');
    const session = call.session();
    const theme = themeOf(request);
    const values: Record<string, string> = {
      clientInfo: JSON.stringify({ ...clientInfo(world, session), user: session.user, userName: session.name }),
      menu: JSON.stringify(menuTree(menusOf(world, session), languageOf(request))),
      theme,
      solution: solutions.find(({ ID }) => ID === solution)?.Name ?? '',
    };
    const page = readFileSync(join(import.meta.dirname, '../pages/main.html'), 'utf8');
    const filled = page.replace(/\{(clientInfo|menu|theme|solution)\}/g, (_, name: string) => markup(values[name]));
    return response
      .type('html')
      .set('Cache-Control', 'no-store')
      .send(finished(filled, www, theme));
  };
