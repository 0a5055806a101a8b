import { afterEach, expect, test, vi } from 'vitest';
import { tell } from '../../../test/support/tell';
import '../handlers';
import { checkANNOUNCEMENT } from './check';

afterEach(() => {
  delete (window.top as { phonePort?: unknown }).phonePort;
});

test('a phone shows its own dialogs, one after another; only the read button notes an announcement', async () => {
  await tell('reset', { user: 'demo' });
  localStorage.setItem('userID', 'demo');
  sessionStorage.setItem('clientInfo', '{"DatabaseType":"MSSQL"}');
  // Read, closed, read: of three announcements the first and third are logged, the second stays
  // unread.
  const answers = [1, 2, 1];
  const confirm = vi.fn(async (..._given: unknown[]) => answers.shift() ?? 2);
  Object.assign(window.top ?? window, { phonePort: () => ({ device: { platform: 'iOS' }, dialogs: { confirm } }) });
  checkANNOUNCEMENT();
  await vi.waitFor(() => expect(confirm).toHaveBeenCalledTimes(3));
  expect(confirm).toHaveBeenNthCalledWith(2, '新版型錄已上線。\n請於本週內通知您的客戶。', ['Have read', 'Close'], 2, '新版型錄');
  const log = () => tell('query', { sql: 'SELECT ANNOUNCEMENT_ID AS id FROM ANNOUNCEMENT_LOG ORDER BY 1' });
  // The notes are sent without being waited for, so the log is asked until both have arrived.
  await vi.waitFor(async () => expect(await log()).toEqual([{ id: 1 }, { id: 3 }]));
});

test('whoever types in a page of the main page ends his word before an announcement takes the keyboard', async () => {
  await tell('reset', { user: 'demo' });
  const confirm = vi.fn(async () => 2);
  Object.assign(window.top ?? window, { phonePort: () => ({ device: { platform: 'iOS' }, dialogs: { confirm } }) });
  const frame = document.body.appendChild(document.createElement('iframe'));
  const restOfEntry = vi.fn(() => 5);
  Object.assign(frame.contentWindow as Window, { restOfEntry });
  checkANNOUNCEMENT();
  // Several calls show that the wait goes on asking while the frame reports a rest above 0; only
  // then does the missing dialog prove anything.
  await vi.waitFor(() => expect(restOfEntry.mock.calls.length).toBeGreaterThan(3));
  expect(confirm).not.toHaveBeenCalled();
  restOfEntry.mockReturnValue(0);
  await vi.waitFor(() => expect(confirm).toHaveBeenCalled());
  frame.remove();
});
