// Whoever logs off may have left other windows open, with his rows in them: each begins afresh. Where something was typed it stays, and can be
// saved once he has logged on again.
import { LOGGED_OFF, logonTime } from '../data/reader';
import { hasUnsaved } from '../data/unsaved';
import { memberOf } from '../platform/windows';

export function followLogoffs(startAfresh: () => void): void {
  let hadUser = !!logonTime();
  // In a frame of this site the page around it follows for both; another site, such as a firm's portal, doesn't.
  const isOuter = window.parent === window || !memberOf('parent', 'document');
  const isLeft = (): boolean => hadUser && !logonTime() && isOuter;
  window.addEventListener('logon', () => {
    hadUser = true;
  });
  // A browser's way back shows a page as it was left.
  window.addEventListener('pageshow', ({ persisted }) => void (persisted && isLeft() && startAfresh()));
  window.addEventListener('storage', ({ key }) => void (key === LOGGED_OFF && isLeft() && !hasUnsaved() && startAfresh()));
}
