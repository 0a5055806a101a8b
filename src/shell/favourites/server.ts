// The favourites that the server keeps for the user.
import $ from 'jquery';
import { type FailedRequest, type FailureKind, type Fields, send } from '../../platform/requests';
import { type Entry, isFolder, type MenuItem, readMenu } from '../menu/items';
import { language } from '../menu/request';
import { call, type FavouriteEntry } from '../page';
import { addToStrip, keepStrip, stripEntries } from './strip';

interface FavouriteRecord {
  GROUPNAME?: string;
  MENUID?: string;
}

const address = (type: string): string => `${$.url_SystemHandle}?Type=${type}`;

const byGroup = ({ GROUPNAME: a = '' }: FavouriteRecord, { GROUPNAME: b = '' }: FavouriteRecord): number => (a < b ? -1 : a > b ? 1 : 0);

/** Fills the strip with the server's favourites, in the order of their groups. */
export function getFavMenu(menu: MenuItem[]): void {
  const entries = readMenu(menu, language).flatMap((item): Entry[] => (isFolder(item) ? item.entries : [item]));
  const success = (records: FavouriteRecord[]): void => {
    if (!Array.isArray(records) || !records.length) return;
    const early = stripEntries(); // added by the user while the answer was on its way
    const known = new Set(early.map(({ id }) => id));
    const found = records.sort(byGroup).flatMap(({ MENUID }) => entries.filter(({ id }) => id === MENUID && !known.has(id)));
    addToStrip(...found);
    if (early.length) keepStrip();
    else call('highlineMenuItem');
  };
  send<FavouriteRecord[]>(address('forMyFavor'), { GROUPNAME: '' }, { json: true, success });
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

/** Sends the whole strip. The device keeps it too, so a failure is only noted: the next change sends everything again. */
export function UpdateFavMenu(entries: FavouriteEntry[]): void {
  const fields = [
    ['MENUID[]', entries.map(({ MENUID }) => MENUID)],
    ['CAPTION[]', entries.map(({ CAPTION }) => CAPTION)],
    ['GROUPNAME', '<--root-->'],
  ] as const;
  if (updates.push(fields) === 1) sendUpdates();
}
