// The favourites strip, its copy on this device, and the marks that add to it and take from it.
import $ from 'jquery';
import { text } from '../../data/texts';
import { phone } from '../../platform/phone';
import { local, readRecord } from '../../platform/storage';
import { icon } from '../icons';
import type { Entry } from '../menu/items';
import { createEntryLink, entryOf, setMark } from '../menu/link';
import { call } from '../page';

const KEY = 'myFavMenu';

interface DeviceCopy {
  user: string;
  entries: Entry[];
}

const strip = (): JQuery => $('#tabs-a');
export const stripEntries = (): Entry[] => strip().find('.menu-item').get().map(entryOf);

const isEntry = (entry: Partial<Entry> | null): entry is Entry =>
  [entry?.id, entry?.caption, entry?.icon, entry?.address].every((member) => typeof member === 'string');

/** The stored entries of this user; another user's, or an unreadable text, count as none. */
function readCopy(): Entry[] {
  const copy = readRecord<Partial<DeviceCopy>>(local, KEY);
  return copy?.user === local.get('userID') && Array.isArray(copy.entries) ? copy.entries.filter(isEntry) : [];
}

function writeCopy(entries: Entry[]): void {
  const copy: DeviceCopy = { user: local.get('userID'), entries };
  local.set(KEY, entries.length ? JSON.stringify(copy) : '');
}

export const addToStrip = (...entries: Entry[]): void => void strip().append(entries.map(createEntryLink));

/** Fills the strip from this device; the answer tells whether there was anything. */
export function restoreStrip(): boolean {
  const entries = readCopy();
  strip().empty();
  addToStrip(...entries);
  call('highlineMenuItem');
  return entries.length > 0;
}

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
  const kept = new Set(stripEntries().map(({ id }) => id));
  $('.favourites').toggleClass('has-entries', kept.size > 0);
  for (const link of $('.sidebar-menu .menu-item').has('.fav-icon').get()) {
    const entry = entryOf(link);
    const isKept = kept.has(entry.id);
    $(link).toggleClass('is-favourite', isKept);
    setMark(link, icon('favourite'), text('AddCommonFeatures'), isKept ? undefined : () => add(entry));
  }
  for (const link of strip().find('.menu-item').get()) setMark(link, icon('close'), text('remove').trim(), () => void remove(link));
}
