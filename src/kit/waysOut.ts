// Nobody leaves unsaved work unasked. Code that takes a page away asks in its family's way; this is the net below it, for reloads, the browser's
// Back, links and page scripts. It knows what the user has agreed to already, so that nobody is asked twice.
import { hasUnsaved } from '../data/unsaved';
import { ifItStays, noteStay } from '../platform/leaving';
import { callFrame, callWindow, framesHere } from '../platform/windows';

let isAgreed = false;

/**
 * For the next way out alone, and for the pages in this one's frames. `stays`: it leads nowhere, though browsers take it for one. False while
 * the pages of another site still have to hear of it.
 */
function agreeToLeave(stays = false): boolean {
  isAgreed = true;
  if (stays) noteStay();
  ifItStays(() => {
    isAgreed = false;
  });
  const unheard = framesHere().filter((frame) => !callFrame(frame, 'agreeToLeave', stays));
  for (const frame of unheard) frame.postMessage({ agreeToLeave: true, stays }, '*');
  return !unheard.length;
}

/** Goes without a question: the user has answered it, has nothing to say any more, or the page stays where it is. */
export function leaveFreely(way: () => void): void {
  if (agreeToLeave()) way();
  else window.setTimeout(way);
}

/** For a way that ends the whole page. What its frames show of another site can't hear that the user has agreed, and would ask him again. */
export function leaveForGood(way: () => void): void {
  for (const frame of document.querySelectorAll('iframe')) if (!frame.contentDocument) frame.remove();
  leaveFreely(way);
}

function ask(event: BeforeUnloadEvent): void {
  if (!isAgreed && hasUnsaved()) event.preventDefault();
  isAgreed = false;
}

/** Links that only call somebody or bring a file: browsers take them for ways out, too. */
function noteLink({ target, defaultPrevented }: MouseEvent): void {
  const link = (target as Element).closest?.<HTMLAnchorElement>('a[href]');
  if (!link || defaultPrevented || !(link.hasAttribute('download') || /^(tel|sms|mailto):/.test(link.protocol))) return;
  if (link.target === '_top') callWindow('top', 'agreeToLeave', true);
  else agreeToLeave(true);
}

function hear({ data, source }: MessageEvent): void {
  if (data?.agreeToLeave && source === window.parent) agreeToLeave(data.stays);
}

/** On every page where something can be entered, in frames, too. */
export function watchWaysOut(): void {
  window.addEventListener('beforeunload', ask);
  window.addEventListener('click', noteLink);
  window.addEventListener('message', hear);
}

Object.assign(globalThis, { agreeToLeave });
