// The menu of a solution: the sample's, and a folder with the pages that developers have made.
import { folder, icon, item, type MenuItem, menus } from '../data/menus.ts';
import type { World } from '../world.ts';
import { type Page, pagesOf } from './definitions.ts';

/** They open from this server, also on phones. Pages of one name are told apart by their kinds. */
function entry({ ID, KIND, NAME }: Page, _at: number, all: Page[]): MenuItem {
  const caption = all.some((one) => one.NAME === NAME && one.ID !== ID) ? `${NAME} (${KIND})` : NAME;
  return item(ID, [caption, caption, caption], {
    FORM: `{server}/${KIND}/${encodeURIComponent(NAME)}.html`,
    ITEMPARAM: icon('list-alt'),
  });
}

export function menusOf(world: World, solution: string): MenuItem[] {
  const pages = ['client', 'bootstrap', 'semantic'].flatMap((kind) => pagesOf(world, solution, kind));
  return pages.length ? [...menus, folder('NEWPAGES', ['New pages', '新頁面', '新页面'], 'star', pages.map(entry))] : menus;
}
