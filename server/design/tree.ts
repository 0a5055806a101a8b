// The console's tree: a folder for each kind of thing that a solution and its database hold.
import type { Captions } from '../data/menus.ts';
import { hiddenTables, systemTables } from '../data/places.ts';
import type { Database } from '../database.ts';
import { inLanguage, languageOf } from '../languages.ts';
import type { DesignCall } from './call.ts';
import { pageKinds, pagesOf } from './definitions.ts';

export interface Node {
  id: string;
  text: string;
  iconCls: string;
  state?: 'open' | 'closed';
  attributes: { type: string; id: string; updateTime?: string };
}

const names = (data: Database, text: string): string[] => data.all(text).map(({ name }) => String(name));

/** The tables that developers work with. */
export function ownTables(data: Database): string[] {
  const hidden = [...systemTables, ...hiddenTables];
  const all = names(data, "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite_%' ORDER BY UPPER(name)");
  return all.filter((name) => !hidden.includes(name));
}

/** The tables that have column definitions. */
export function definedTables(data: Database): string[] {
  return data.columns('COLDEF').size ? names(data, 'SELECT DISTINCT TABLE_NAME AS name FROM COLDEF ORDER BY UPPER(TABLE_NAME)') : [];
}

/** The console makes nodes with the same ids itself: by them it knows what is open. */
const leaf = (type: string, text: string, id = text, more = {}): Node => ({
  id: `${type}_${text}`,
  text,
  iconCls: `icon-${type}`,
  attributes: { type, id, ...more },
});

// Others find the folders by their places, too.
const folders: [id: string, captions: Captions, icon?: string][] = [
  ['table', ['Tables', '資料表', '数据表'], 'icon-table-folder'],
  ['coldef', ['Column definitions', '資料字典', '数据字典']],
  ['server', ['Server modules', '伺服器模組', '服务器模块']],
  ['client', ['Desktop pages', '桌面頁面', '桌面页面']],
  ['bootstrap', ['Responsive pages', '響應式頁面', '响应式页面']],
  ['semantic', ['Alternate pages', '另一種樣式的頁面', '另一种样式的页面']],
  ['report', ['Reports', '報表', '报表']],
];

export const tableNodes = (names: readonly string[]): Node[] => names.map((name) => leaf('table', name));

/** The folders, or what is in one of them. */
export function treeNodes({ world, solution, data, request }: DesignCall, folder: string): Node[] {
  if (folder === 'table') return tableNodes(ownTables(data));
  if (folder === 'coldef') return definedTables(data).map((name) => leaf('coldef', name));
  if (pageKinds.includes(folder))
    return pagesOf(world, solution, folder).map((page) => leaf(folder, page.NAME, page.ID, { updateTime: page.CHANGED }));
  return folders.map(([id, captions, iconCls = `icon-${id}`]) => {
    const text = inLanguage(captions, languageOf(request));
    return { id, text, iconCls, state: 'closed', attributes: { type: 'folder', id } };
  });
}
