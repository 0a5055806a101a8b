// What a page was opened for, by a link of another page or for a work item: whoever searches there does so within that.
import { allHold, presentationItems, presentationText } from '../../data/conditions';
import type { LoadParams, WhereItem } from '../../data/records';
import { page } from '../page';
import { type Grid, isMain } from './grid';
import type { Binding } from './types';

type Condition = Pick<Binding, 'whereStr' | 'whereItems'>;

interface Opened {
  condition: Condition;
  /** The same as a list, to which others can be added; nothing where it can't be read as one. */
  items?: readonly WhereItem[];
}

const opened = new WeakMap<Element, Opened>();

function read({ options }: Grid): Opened | undefined {
  const { targetRemoteName, whereItems, FORM_PRESENTATION: keys } = page.getEncryptParameters() ?? {};
  if (targetRemoteName && targetRemoteName === options.remoteName) {
    const items = (whereItems ?? []) as WhereItem[];
    return { condition: { whereItems: items }, items };
  }
  return keys ? { condition: { whereStr: presentationText(`${keys}`), whereItems: null }, items: presentationItems(`${keys}`) } : undefined;
}

/** What the page's parameters ask of a grid that is being bound. */
export function openedFor(grid: Grid): Condition {
  const found = isMain(grid) ? read(grid) : undefined;
  if (found) opened.set(grid.element, found);
  return found?.condition ?? {};
}

/** A page's handler may have written a condition of its own over the one that the page was opened for: both hold. */
export function holdOpened({ element, options }: Grid, params: LoadParams): void {
  const { whereStr } = opened.get(element)?.condition ?? {};
  if (whereStr && whereStr === options.whereStr) params.whereStr = allHold(whereStr, params.whereStr);
}

/** The conditions of a search as `setWhere` takes them. Where a page script has put others in the place of all, only these count. */
export function within({ element, options: { whereStr, whereItems } }: Grid, searched: WhereItem[]): WhereItem[] | string {
  const { condition, items } = opened.get(element) ?? {};
  const isFresh = !!condition?.whereStr && condition.whereStr === whereStr;
  if (!isFresh && !items?.every((item) => whereItems?.includes(item))) return searched;
  return items ? [...items, ...searched] : `${whereStr}`;
}
