// The server's menu as the main page shows it: two levels, captions in the user's language.

import { hasOwnAddress, type MenuRow, ownAddress, pageAddress } from '../../data/menu';

export interface MenuItem extends MenuRow {
  CAPTION0?: string | null;
  CAPTION1?: string | null;
  CAPTION2?: string | null;
  MODULETYPE?: string | null;
  MENUTABLE1?: MenuItem[] | null;
}

export interface Entry {
  id: string;
  caption: string;
  /** Class words that choose the icon; empty for the usual one. */
  icon: string;
  address: string;
}

export interface Folder {
  id: string;
  caption: string;
  icon: string;
  entries: Entry[];
}

const CAPTIONS = [
  ['CAPTION0', /^en/],
  ['CAPTION2', /^zh-(cn|hans|cmn-hans)/],
  ['CAPTION1', /^zh-(tw|hant|cmn-hant)/],
] as const;

export function captionOf(item: MenuItem, language: string): string {
  const member = CAPTIONS.find(([, codes]) => codes.test(language))?.[0];
  return (member && item[member]) || item.CAPTION || '';
}

/** The value of the last pair "class=..." among an item's parameters, in any letter case. */
export function iconOf({ ITEMPARAM }: MenuItem): string {
  const pairs = (ITEMPARAM ?? '').split('&').map((pair) => pair.split('='));
  const values = pairs.filter(([name]) => name.toLowerCase() === 'class').map(([, value = '']) => value);
  return values[values.length - 1] ?? '';
}

export const addressOf = (item: MenuItem): string => (hasOwnAddress(item) ? ownAddress(item) : pageAddress(item));

const read = (item: MenuItem, language: string) => ({
  id: `${item.MENUID ?? ''}`,
  caption: captionOf(item, language),
  icon: iconOf(item),
});

const readEntry = (item: MenuItem, language: string): Entry => ({ ...read(item, language), address: addressOf(item) });

/** Folders and entries in the server's order. Items of the desktop and of reports are left out with all that is in them. */
export function readMenu(items: MenuItem[], language: string): (Folder | Entry)[] {
  const shown = items.filter(({ MODULETYPE }) => MODULETYPE === 'B' || MODULETYPE === 'A');
  return shown.map((item) => {
    const children = item.MENUTABLE1 ?? [];
    return children.length
      ? { ...read(item, language), entries: children.map((child) => readEntry(child, language)) }
      : readEntry(item, language);
  });
}

export const isFolder = (item: Folder | Entry): item is Folder => 'entries' in item;
