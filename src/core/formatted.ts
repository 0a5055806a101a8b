// What formatted cells have in common on all pages that are served by the main endpoint: where their files are, and what a press on them does.
import $ from 'jquery';
import type { FileAddresses } from '../data/formats/words';
import { serverAddress } from '../platform/settings';

const folderPart = (folder?: string): string => (folder === undefined ? '' : `&f=${encodeURIComponent(folder)}`);
export const storedFiles: FileAddresses = {
  address: (file, folder) => serverAddress(`../file?q=${encodeURIComponent(file)}${folderPart(folder)}`),
  preview: (file, folder) => [file, folderPart(folder)],
};

/** Formatted pictures, buttons and boxes act wherever they stand, also in markup that a page script has made. */
function act(event: Event): void {
  const target = event.target as HTMLElement | null;
  if (target?.matches?.('.format-checkbox')) event.preventDefault();
  const picture = target?.closest?.<HTMLElement>('img[data-preview]');
  if (picture) $.showPreviewDialog(picture.dataset.preview ?? '', picture.dataset.suffix);
  const message = target?.closest?.('[data-sms]');
  if (message) $.callFunction('clickSMS', message);
}
document.addEventListener('click', act, true);
