// The address book's synchronisation when the main page starts: once everything, then what has changed.
import { getErrorMessage } from '../../data/answers';
import { fetchAhead } from '../../kit/ahead';
import { phone } from '../../platform/phone';
import type { FailedRequest } from '../../platform/requests';
import { local } from '../../platform/storage';
import { call } from '../page';
import { type Contact, lastUpdate, readChanges, readContacts } from './read';
import { isTableOpen, today } from './table';
import { keepWaiting } from './waiting';

/** The user's first pages come before what the address book needs. */
async function success(rows: Contact[]): Promise<void> {
  const day = today();
  await fetchAhead();
  if (rows.length && phone().device.platform === 'browser' && !isTableOpen())
    try {
      await keepWaiting(rows);
      local.set('lastUpdateTime', day);
      return;
    } catch {
      // Nothing can wait here.
    }
  for (const row of rows) call('setRecords', row, rows.length);
}

/** The user works on, and the next start tries again. */
const failure = ({ responseText, status }: FailedRequest): void =>
  console.error(`checkContact error: ${getErrorMessage(responseText) || status}`);

let isReading = false;

export function checkContact(): void {
  if (isReading) return;
  isReading = true;
  const completion = (): void => {
    isReading = false;
  };
  (lastUpdate() ? readChanges : readContacts)({ success, failure, completion });
}
