// The menu of a solution: the sample's, and a folder with the pages that developers have made.
import { folder, icon, item, type MenuItem, menus } from '../data/menus.ts';
import type { World } from '../world.ts';
import { type Page, pagesOf } from './definitions.ts';

/** They open from this server, also on phones. */
const entry = ({ ID, KIND, NAME }: Page): MenuItem =>
  item(ID, [NAME, NAME, NAME], { FORM: `{server}/${KIND}/${encodeURIComponent(NAME)}.html`, ITEMPARAM: icon('list-alt') });

export function menusOf(world: World, solution: string): MenuItem[] {
  const pages = ['client', 'bootstrap', 'semantic'].flatMap((kind) => pagesOf(world, solution, kind));
  return pages.length ? [...menus, folder('NEWPAGES', ['New pages', '新頁面', '新页面'], 'star', pages.map(entry))] : menus;
}
