import { it } from 'vitest';
import { server } from 'vitest/browser';

/** Only this engine has a driver that presses keys. */
export const withKeys = it.runIf(server.browser === 'chromium');

/** Types over what stands in a field, in each engine: its number fields may refuse some signs. */
export function type(field: JQuery, text: string): void {
  (field[0] as HTMLInputElement).select();
  document.execCommand(text ? 'insertText' : 'delete', false, text);
}
