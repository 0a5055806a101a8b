// Where the keyboard goes on after messages, in each family that has them in dialogs.
import $ from 'jquery';
import { expect, it, vi } from 'vitest';
import { press } from '../support/hand';
import type { Format } from './page';

/** Shows a message; at a desk its end is a promise. */
function tells(message: string, next?: () => void): void {
  const { messages } = $ as unknown as { messages?: { alert(message: string): Promise<void> } };
  // A missing next is no trouble here, as then() passes over undefined.
  if (messages) void messages.alert(message).then(next);
  else $.alert(message, 'warning', null, next);
}

export function runMessages(format: Format): void {
  const top = (): HTMLElement | undefined => format.answer('ok');
  // The whole list must match in order, so a call without messages waits until none is shown.
  const shows = (...messages: string[]): Promise<void> => vi.waitFor(() => expect(format.messages()).toEqual(messages));

  // Both rows take two presses of OK: 'second' lies over 'first' and uncovers it when closed, or
  // opens only once 'first' has been answered.
  it.each<[string, string[], () => void]>([
    ['came together', ['first', 'second'], () => ['first', 'second'].forEach((message) => void tells(message))],
    ['followed one another', ['first'], () => tells('first', () => tells('second'))],
  ])('the keyboard stands in each message on top, and goes back to where it was, when two %s', async (_, begin, tell) => {
    format.tidy();
    document.body.innerHTML = '<input id="place">';
    $('#place').trigger('focus');
    tell();
    await shows(...begin);
    // The button is looked up at each attempt, because it changes with the message on top; while
    // there is none, the comparison fails and the waiting goes on.
    await vi.waitFor(() => expect(document.activeElement).toBe(top()));
    await press(top);
    await shows(begin.length > 1 ? 'first' : 'second');
    await vi.waitFor(() => expect(document.activeElement).toBe(top()));
    await press(top);
    await shows();
    await vi.waitFor(() => expect(document.activeElement?.id).toBe('place'));
  });
}
