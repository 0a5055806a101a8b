import { expect, test, vi } from 'vitest';
import { answered, tell } from '../../../test/support/tell';
import type { Phone } from '../../platform/phone';
import { onNotificationAcitve } from './open';

const port = (globalThis as unknown as { phonePort(): Phone }).phonePort();

test('a push message shows its text, and an item that would lead to another site stays where it is', async () => {
  await tell('reset', { user: 'demo' });
  const item = { LISTID: 'L1', FLOWPATH: 'p', WEBFORM_NAME: 'https://elsewhere/x' };
  await tell('next', { match: 'listID=L1', text: JSON.stringify([item]) });
  const errors = vi.spyOn(console, 'error').mockReturnValue();
  const told = vi.spyOn(port.dialogs, 'alert').mockResolvedValue();
  onNotificationAcitve({ message: 'New', title: '', additionalData: { foreground: true, coldstart: false }, listID: 'L1', flowpath: 'p' });
  await answered('listID=L1');
  expect(errors.mock.calls).toEqual([[expect.stringContaining(item.WEBFORM_NAME)]]);
  expect(told).toHaveBeenCalledWith('New', expect.anything());
  vi.restoreAllMocks();
});
