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

test('a push message waits until nobody types', async () => {
  const told = vi.spyOn(port.dialogs, 'alert').mockResolvedValue();
  const frame = document.body.appendChild(document.createElement('iframe'));
  const restOfEntry = vi.fn(() => 5);
  Object.assign(frame.contentWindow as Window, { restOfEntry });
  const { port1: phone, port2: page } = new MessageChannel(); // so it comes on phones
  page.onmessage = () => onNotificationAcitve({ message: 'New', title: '', additionalData: { foreground: true, coldstart: false } });
  phone.postMessage('');
  await vi.waitFor(() => expect(restOfEntry.mock.calls.length).toBeGreaterThan(3));
  expect(told).not.toHaveBeenCalled();
  restOfEntry.mockReturnValue(0);
  await vi.waitFor(() => expect(told).toHaveBeenCalledOnce());
  frame.remove();
});
