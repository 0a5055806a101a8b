// The favourites strip, its copy on this device, and the marks that add to it and take from it.
import $ from 'jquery';
import { isTakenOver } from '../../data/reader';
import { text } from '../../data/texts';
import { phone } from '../../platform/phone';
import { local, readRecord } from '../../platform/storage';
import { iconMarkup } from '../icons';
import type { Entry } from '../menu/items';
import { bindEntries, entryMarkup, entryOf, setMark } from '../menu/link';
import { call } from '../page';

const KEY = 'myFavMenu';

interface DeviceCopy {
  user: string;
  entries: Entry[];
  /** The server may have more, which could not be read when this was kept. */
  isPart?: boolean;
}

/** Whether the strip has all that the server keeps: an update from any other one would wipe the rest there. */
export const kept = { isWhole: false };

const strip = (): JQuery => $('#tabs-a');
export const stripEntries = (): Entry[] => strip().find('.menu-item').get().map(entryOf);

const isEntry = (entry: Partial<Entry> | null): entry is Entry =>
  [entry?.id, entry?.caption, entry?.icon, entry?.address].every((member) => typeof member === 'string');

/** What is stored for this user; another user's, or an unreadable text, counts as nothing. */
function readCopy(): Omit<DeviceCopy, 'user'> {
  const { user, entries, isPart } = readRecord<Partial<DeviceCopy>>(local, KEY) ?? {};
  return { entries: user === local.get('userID') && Array.isArray(entries) ? entries.filter(isEntry) : [], isPart };
}

function writeCopy(entries: Entry[]): void {
  if (isTakenOver()) return;
  const copy: DeviceCopy = { user: local.get('userID'), entries, ...(!kept.isWhole && { isPart: true }) };
  local.set(KEY, entries.length ? JSON.stringify(copy) : '');
}

export const addToStrip = (...entries: Entry[]): void => void strip().append(bindEntries($(entries.map(entryMarkup).join('')), entries));

/** Fills the strip from this device; the answer tells whether that is all. */
export function restoreStrip(): boolean {
  const { entries, isPart } = readCopy();
  kept.isWhole = entries.length > 0 && !isPart;
  strip().empty();
  addToStrip(...entries);
  call('highlineMenuItem');
  return kept.isWhole;
}

/**
 * Each update carries the whole strip: without what another tab has added it would take that away. Where somebody else has logged on there, it is
 * his.
 */
window.addEventListener('storage', ({ key }) => void (key === KEY && !isTakenOver() && restoreStrip()));

/** After every change: keeps the strip here and on the server, and shows it in the marks. */
export function keepStrip(): void {
  const entries = stripEntries();
  writeCopy(entries);
  call(
    'UpdateFavMenu',
    entries.map(({ id, caption }) => ({ MENUID: id, CAPTION: caption })),
  );
  call('highlineMenuItem');
}

function add(entry: Entry): void {
  if (!window.confirm(text('AddCommonFeatures'))) return;
  addToStrip(entry);
  keepStrip();
}

async function remove(link: Element): Promise<void> {
  const pressed = await phone().dialogs.confirm(`${text('remove')}?`, [text('No'), text('Yes')]);
  if (pressed !== 2) return;
  link.remove();
  keepStrip();
}

/** Solid hearts for what is in the strip: there a tap opens the entry. Outlined ones add it. */
export function highlineMenuItem(): void {
  const ids = new Set(stripEntries().map(({ id }) => id));
  $('.favourites').toggleClass('has-entries', ids.size > 0);
  const [heart, cross] = [iconMarkup('favourite'), iconMarkup('close')];
  for (const link of $('.sidebar-menu .menu-entry').get()) {
    const entry = entryOf(link);
    const isKept = ids.has(entry.id);
    link.classList.toggle('is-favourite', isKept);
    setMark(link, { picture: heart, label: text('AddCommonFeatures'), action: isKept ? undefined : () => add(entry) });
  }
  for (const link of strip().find('.menu-item').get())
    setMark(link, { picture: cross, label: text('remove').trim(), action: () => void remove(link) });
}
