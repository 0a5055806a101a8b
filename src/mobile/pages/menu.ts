// The entries of the menu page: groups with their entries, as markup of the kit's lists.
import { developerID } from '../server/address';
import type { MenuItem, PreviewItem } from '../server/system';
import { page } from './helpers';

/** Folders stay folders, and a name with a question mark is no query. */
const pathOf = (...parts: (string | null | undefined)[]): string => parts.join('/').split('/').map(encodeURIComponent).join('/');

function entry({ CAPTION, PACKAGE, FORM, ITEMPARAM, IMAGEURL }: MenuItem): string {
  const query = ITEMPARAM ? `?${encodeURI(ITEMPARAM)}` : '';
  return page.createListItem(CAPTION, `${pathOf(PACKAGE, FORM)}.html${query}`, IMAGEURL);
}

/** Two levels: what lies deeper is not shown, and neither is an empty group. */
export function menuMarkup(items: readonly MenuItem[]): string {
  const group = (top: MenuItem): string => {
    const children = items.filter(({ PARENT }) => PARENT === top.MENUID);
    if (children.length) return page.createListDivide(top.CAPTION) + children.map(entry).join('');
    return top.PACKAGE ? entry(top) : '';
  };
  return items
    .filter(({ PARENT }) => !PARENT)
    .map(group)
    .join('');
}

/** The pages of a developer lie in a folder of their own. */
export function previewMarkup(items: readonly PreviewItem[]): string {
  const link = ({ CAPTION, FORM, IMAGEURL }: PreviewItem): string =>
    page.createListItem(CAPTION, `${pathOf(developerID(), FORM)}.html`, IMAGEURL);
  const group = (item: PreviewItem): string =>
    item.MENUTABLE1?.length ? page.createListDivide(item.CAPTION) + item.MENUTABLE1.map(link).join('') : link(item);
  return items
    .filter(({ MODULETYPE }) => MODULETYPE === 'M')
    .map(group)
    .join('');
}
