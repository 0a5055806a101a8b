// The favourites that the server keeps for the user.
import $ from 'jquery';
import { type FailedRequest, type FailureKind, type Fields, send } from '../../platform/requests';
import { type Entry, isFolder, type MenuItem, readMenu } from '../menu/items';
import { language } from '../menu/request';
import { call, type FavouriteEntry } from '../page';
import { addToStrip, keepStrip, kept, stripEntries } from './strip';

interface FavouriteRecord {
  GROUPNAME?: string;
  MENUID?: string;
}

const address = (type: string): string => `${$.url_SystemHandle}?Type=${type}`;

const byGroup = ({ GROUPNAME: a = '' }: FavouriteRecord, { GROUPNAME: b = '' }: FavouriteRecord): number => (a < b ? -1 : a > b ? 1 : 0);

/** What favourites can lead to, once the menu is there. */
let entries: Entry[] | undefined;

function addFound(records: FavouriteRecord[]): void {
  if (!Array.isArray(records)) return;
  kept.isWhole = true;
  const early = stripEntries(); // added by the user before the answer came
  const known = new Set(early.map(({ id }) => id));
  addToStrip(...records.sort(byGroup).flatMap(({ MENUID }) => (entries ?? []).filter(({ id }) => id === MENUID && !known.has(id))));
  if (early.length) keepStrip();
  else if (records.length) call('highlineMenuItem');
}

let isAsked = false;

function readFavourites(): void {
  if (isAsked || !entries) return;
  isAsked = true;
  const completion = (): void => {
    isAsked = false;
  };
  send<FavouriteRecord[]>(address('forMyFavor'), { GROUPNAME: '' }, { json: true, success: addFound, completion });
}

/** Fills the strip with the server's favourites, in the order of their groups. */
export function getFavMenu(menu: MenuItem[]): void {
  entries = readMenu(menu, language).flatMap((item): Entry[] => (isFolder(item) ? item.entries : [item]));
  readFavourites();
}

function causeOf({ status, responseText }: FailedRequest, kind?: FailureKind): string {
  if (status === 0) return 'Not connect.\n Verify Network.';
  if (status === 404) return 'Requested page not found. [404]';
  if (status === 500) return 'Internal Server Error [500].';
  if (kind === 'parsererror') return 'Requested JSON parse failed.';
  return `Uncaught Error.\n${responseText}`;
}

const updates: Fields[] = [];

/** Each update carries the whole strip, so the last one must also arrive last. */
function sendUpdates(): void {
  if (!updates.length) return;
  send(address('UpdateMyFavor'), updates[0], {
    success: (message) => void (message && window.alert(message)),
    failure: (request, kind) => console.log(`UpdateFavMenu error:${causeOf(request, kind)}`),
    completion() {
      updates.shift();
      sendUpdates();
    },
  });
}

/**
 * Sends the whole strip, once it has what the server keeps. The device keeps it too, so a failure is only noted: the next change sends
 * everything again.
 */
export function UpdateFavMenu(strip: FavouriteEntry[]): void {
  if (!kept.isWhole) {
    readFavourites();
    return;
  }
  const fields = [
    ['MENUID[]', strip.map(({ MENUID }) => MENUID)],
    ['CAPTION[]', strip.map(({ CAPTION }) => CAPTION)],
    ['GROUPNAME', '<--root-->'],
  ] as const;
  if (updates.push(fields) === 1) sendUpdates();
}
