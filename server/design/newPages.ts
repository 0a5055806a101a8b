// The menu as a user finds it: the entries that are open to the user's groups, and a folder with the pages that no entry opens yet.
import { type Captions, folder, icon, item, type MenuItem, signs } from '../data/menus.ts';
import type { Session, World } from '../world.ts';
import { type Page, pagesOf } from './definitions.ts';
import { accessKey, accessOf, type Entry, entriesOf, keepEntry } from './menuEntries.ts';

/** Pages open from this server, also on phones. */
const addressOf = ({ KIND, NAME }: Page): string => `{server}/${KIND}/${encodeURIComponent(NAME)}.html`;

/** Pages of one name are told apart by their kinds. */
function newEntry(page: Page, _at: number, all: Page[]): MenuItem {
  const { ID, KIND, NAME } = page;
  const caption = all.some((one) => one.NAME === NAME && one.ID !== ID) ? `${NAME} (${KIND})` : NAME;
  return item(ID, [caption, caption, caption], { FORM: addressOf(page), ITEMPARAM: icon('list-alt'), IMAGEURL: '' });
}

const kinds: Record<string, string> = { J: 'client', B: 'bootstrap' };
const opens = ({ PACKAGE, FORM, MODULETYPE }: Entry, { KIND, NAME }: Page): boolean =>
  !PACKAGE && FORM === NAME && kinds[MODULETYPE] === KIND;

/** A page has got another name: the entries that open it go on doing so. */
export function renameInMenu(world: World, solution: string, page: Page, FORM: string): void {
  for (const entry of entriesOf(world, solution)) if (opens(entry, page)) keepEntry(world, solution, entry.MENUID, { ...entry, FORM });
}

/** An entry as the app shows it: with the page's address, a caption in each language, and an icon where only a sign was chosen. */
function tile(entry: Entry, pages: Page[]): MenuItem {
  const page = pages.find((one) => opens(entry, one));
  const captions = [entry.CAPTION0, entry.CAPTION1, entry.CAPTION2];
  const [CAPTION0, CAPTION1, CAPTION2] = captions.map((caption) => caption || captions.find(Boolean) || '') as Captions;
  const hasIcon = /(^|&)class=/i.test(entry.ITEMPARAM);
  const sign = signs[entry.IMAGEURL];
  const ITEMPARAM = [entry.ITEMPARAM, !hasIcon && sign && `class=fa fa-${sign}`].filter(Boolean).join('&');
  return { ...entry, CAPTION: CAPTION0, CAPTION0, CAPTION1, CAPTION2, ITEMPARAM, FORM: page ? addressOf(page) : entry.FORM };
}

export function menusOf(world: World, { user, solution }: Pick<Session, 'user' | 'solution'>): MenuItem[] {
  const pages = ['client', 'bootstrap', 'semantic'].flatMap((kind) => pagesOf(world, solution, kind));
  const entries = entriesOf(world, solution);
  const access = accessOf(world);
  const groups = world.data.all('SELECT GROUPID FROM GROUP_USERS WHERE USERID = ?', [user]).map(({ GROUPID }) => `${GROUPID}`);
  const isOpen = ({ MENUID }: Entry): boolean => access.get(accessKey(solution, MENUID))?.some((group) => groups.includes(group)) ?? true;
  /** A folder in which the user may open nothing is left out. */
  const shown = (entry: Entry): MenuItem[] => {
    const children = entries.filter(({ PARENT }) => PARENT === entry.MENUID);
    const MENUTABLE1 = children.flatMap(shown);
    if (!isOpen(entry) || (children.length && !MENUTABLE1.length)) return [];
    return [{ ...tile(entry, pages), ...(children.length && { MENUTABLE1 }) }];
  };
  const isTop = ({ PARENT }: Entry): boolean => !entries.some(({ MENUID }) => MENUID === PARENT);
  const others = pages.filter((page) => !entries.some((entry) => opens(entry, page)));
  const more = others.length ? [folder('NEWPAGES', ['New pages', '新頁面', '新页面'], 'star', others.map(newEntry))] : [];
  return [...entries.filter(isTop).flatMap(shown), ...more];
}
