// Whoever logs off may have left other windows open, with his rows in them: each begins afresh. Where something was typed it stays, and can be
// saved once he has logged on again.
import { LOGGED_OFF, logonTime } from '../data/reader';
import { hasUnsaved } from '../data/unsaved';

export function followLogoffs(startAfresh: () => void): void {
  let hadUser = !!logonTime();
  const isLeft = (): boolean => hadUser && !logonTime() && window.top === window;
  window.addEventListener('logon', () => {
    hadUser = true;
  });
  // A browser's way back shows a page as it was left.
  window.addEventListener('pageshow', ({ persisted }) => void (persisted && isLeft() && startAfresh()));
  window.addEventListener('storage', ({ key }) => void (key === LOGGED_OFF && isLeft() && !hasUnsaved() && startAfresh()));
}
