// The menu as a user finds it: the entries that are open to the user's groups, and a folder with the pages that no entry opens yet.
import { type Captions, folder, icon, item, type MenuItem, signs } from '../data/menus.ts';
import type { Session, World } from '../world.ts';
import { addressOf, changePage, type Page, pageNamed, pagesOf, putPage, removePage } from './definitions.ts';
import { accessKey, accessOf, type Entry, entriesOf, keepEntry, limitAccess } from './menuEntries.ts';

/** Pages of one name are told apart by their kinds. */
function newEntry(page: Page, _at: number, all: Page[]): MenuItem {
  const { ID, KIND, NAME } = page;
  const caption = all.some((one) => one.NAME === NAME && one.ID !== ID) ? `${NAME} (${KIND})` : NAME;
  return item(ID, [caption, caption, caption], { FORM: `{server}/${addressOf(page)}`, ITEMPARAM: icon('list-alt'), IMAGEURL: '' });
}

/** A report may also stand on a page that somebody has made for it. */
const kinds: Record<string, string[] | undefined> = {
  J: ['client'],
  B: ['bootstrap'],
  A: ['semantic'],
  R: ['report', 'bootstrap', 'client'],
};

/** The page that an entry opens, by its name alone. */
const pageOf = (world: World, solution: string, { PACKAGE, FORM, MODULETYPE }: Entry): Page | undefined =>
  PACKAGE ? undefined : kinds[MODULETYPE]?.map((kind) => pageNamed(world, solution, kind, FORM)).find(Boolean);

/** The groups that find an entry: it is open to them, and so is each folder above it. Nothing where everybody finds it. */
function groupsOf(world: World, solution: string, entry: Entry): string[] | undefined {
  const entries = entriesOf(world, solution);
  const access = accessOf(world);
  const path: Entry[] = [];
  for (let one: Entry | undefined = entry; one && !path.includes(one); one = entries.find(({ MENUID }) => MENUID === path.at(-1)?.PARENT))
    path.push(one);
  const limits = path.map(({ MENUID }) => access.get(accessKey(solution, MENUID))).filter((groups) => groups !== undefined);
  return limits.length ? limits.reduce((some, others) => some.filter((group) => others.includes(group))) : undefined;
}

/** When an entry no longer opens its page, that stands among the new ones, for the same groups as before. */
export function leavePage(world: World, solution: string, entry: Entry): void {
  const page = pageOf(world, solution, entry);
  if (page) limitAccess(world, accessKey(solution, page.ID), groupsOf(world, solution, entry));
}

export function removeEntry(world: World, solution: string, id: string): void {
  const entry = entriesOf(world, solution).find(({ MENUID }) => MENUID === id);
  if (entry) leavePage(world, solution, entry);
  keepEntry(world, solution, id);
  limitAccess(world, accessKey(solution, id));
}

function moveAccess({ data }: World, from: string, to: string): void {
  data.run('DELETE FROM MENU_GROUPS WHERE MENUID = ?', [to]);
  data.run('UPDATE MENU_GROUPS SET MENUID = ? WHERE MENUID = ?', [to, from]);
}

/** Gives a page another name: the entries that open it go on doing so. One that it overwrites keeps its own groups, unless the page has some. */
export function renamePage(world: World, solution: string, page: Page, NAME: string): void {
  const opening = entriesOf(world, solution).filter((entry) => pageOf(world, solution, entry)?.ID === page.ID);
  if (pageNamed(world, solution, page.KIND, NAME)) {
    const [former, own] = [page.ID, putPage(world, solution, { ...page, NAME })].map((id) => accessKey(solution, id));
    if (accessOf(world).has(former)) moveAccess(world, former, own);
    removePage(world, page.ID);
  } else changePage(world, { ...page, NAME });
  for (const entry of opening) keepEntry(world, solution, entry.MENUID, { ...entry, FORM: NAME });
}

/** A page learns from its address that it is to start a flow: the app's tiles hand it no parameters. */
const flowOf = ({ ITEMPARAM }: Entry): string => {
  const pairs = ITEMPARAM.split('&').filter((pair) => !/^class=/i.test(pair));
  return pairs.some((pair) => /^XomlName=./.test(pair)) ? `&${encodeURI(pairs.join('&'))}` : '';
};

/** An entry as the app shows it: with the page's address, a caption in each language, and an icon where only a sign was chosen. */
function tile(entry: Entry, page?: Page): MenuItem {
  const captions = [entry.CAPTION0, entry.CAPTION1, entry.CAPTION2];
  const [CAPTION0, CAPTION1, CAPTION2] = captions.map((caption) => caption || captions.find(Boolean) || '') as Captions;
  const hasIcon = /(^|&)class=/i.test(entry.ITEMPARAM);
  const sign = signs[entry.IMAGEURL];
  const ITEMPARAM = [entry.ITEMPARAM, !hasIcon && sign && `class=fa fa-${sign}`].filter(Boolean).join('&');
  const MODULETYPE = entry.MODULETYPE.replace('R', 'B'); // a report suits phones and desks alike
  const FORM = page ? `{server}/${addressOf(page)}${flowOf(entry)}` : entry.FORM; // also on phones
  return { ...entry, CAPTION: CAPTION0, CAPTION0, CAPTION1, CAPTION2, ITEMPARAM, MODULETYPE, FORM };
}

export function menusOf(world: World, { user, solution }: Pick<Session, 'user' | 'solution'>): MenuItem[] {
  const entries = entriesOf(world, solution);
  const access = accessOf(world);
  const groups = world.data.all('SELECT GROUPID FROM GROUP_USERS WHERE USERID = ?', [user]).map(({ GROUPID }) => `${GROUPID}`);
  const isOpen = (id: string): boolean => access.get(accessKey(solution, id))?.some((group) => groups.includes(group)) ?? true;
  /** A folder in which the user may open nothing is left out. */
  const shown = (entry: Entry): MenuItem[] => {
    const children = entries.filter(({ PARENT }) => PARENT === entry.MENUID);
    const MENUTABLE1 = children.flatMap(shown);
    const page = pageOf(world, solution, entry);
    // a name alone, where others have a folder or an address: that of a page which is gone
    const isLost = !page && !entry.PACKAGE && /^[^:/]+$/.test(entry.FORM);
    if (!isOpen(entry.MENUID) || isLost || (children.length && !MENUTABLE1.length)) return [];
    return [{ ...tile(entry, page), ...(children.length && { MENUTABLE1 }) }];
  };
  const isTop = ({ PARENT }: Entry): boolean => !entries.some(({ MENUID }) => MENUID === PARENT);
  const opened = entries.map((entry) => pageOf(world, solution, entry)?.ID);
  const others = ['client', 'bootstrap', 'semantic']
    .flatMap((kind) => pagesOf(world, solution, kind))
    .filter(({ ID }) => !opened.includes(ID) && isOpen(ID));
  const more = others.length ? [folder('NEWPAGES', ['New pages', '新頁面', '新页面'], 'star', others.map(newEntry))] : [];
  return [...entries.filter(isTop).flatMap(shown), ...more];
}
