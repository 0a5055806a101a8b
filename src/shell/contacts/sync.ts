// The address book's synchronisation when the main page starts: once everything, then what has changed.
import type { FailedRequest } from '../../platform/requests';
import { fetchAhead } from '../frames/ahead';
import { call } from '../page';
import { type Contact, lastUpdate, readChanges, readContacts, showRefusal } from './read';

/** The user's first page comes before what the address book needs. */
async function success(rows: Contact[]): Promise<void> {
  await fetchAhead();
  for (const row of rows) call('setRecords', row, rows.length);
}

/** Without an answer the user works on, and the next start tries again. */
function failure({ responseText, status }: FailedRequest): void {
  if (responseText) showRefusal(responseText);
  else console.error(`checkContact error: ${status}`);
}

export function checkContact(): void {
  if (lastUpdate()) readChanges({ success, failure });
  else readContacts({ success, failure });
}
