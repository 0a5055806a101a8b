// The address book's synchronisation when the main page starts: once everything, then what has changed.
import { getErrorMessage } from '../../data/answers';
import type { FailedRequest } from '../../platform/requests';
import { call } from '../page';
import { type Contact, lastUpdate, readChanges, readContacts } from './read';

function success(rows: Contact[]): void {
  for (const row of rows) call('setRecords', row, rows.length);
}

/** The user did not ask for it and works on with the address book as it is; the next start tries again. */
const failure = ({ responseText, status }: FailedRequest): void =>
  console.error(`checkContact error: ${getErrorMessage(responseText) || status}`);

export function checkContact(): void {
  if (lastUpdate()) readChanges({ success, failure });
  else readContacts({ success, failure });
}
