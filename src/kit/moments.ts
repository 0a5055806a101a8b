// When something on a page may have changed: after whatever its user does there, and after every answer of the server.
import { ANSWERED } from '../platform/requests';
import { callFrame } from '../platform/windows';

const MOMENTS = ['input', 'change', 'click', 'keyup', 'focusin', ANSWERED];

/** Looks at a page after each such moment; of several that come at once, once. One of another site tells nothing. */
export function lookAfter(page: Window | null, look: () => void): void {
  let isDue = false;
  const later = (): void => {
    if (isDue) return;
    isDue = true;
    setTimeout(() => {
      isDue = false;
      look();
    });
  };
  for (const moment of MOMENTS) callFrame(page, 'addEventListener', moment, later, true);
}
