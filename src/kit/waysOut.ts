// The browser's own ways out of a page, such as a reload: they ask, too, before something is lost that nobody has saved.
import { hasUnsaved } from '../data/unsaved';
import { manners } from './guard';

let isAgreed = false;

/** Leaves the page without that question: the user has answered it, or has nothing to say any more. */
export function leaveFreely(way: () => void): void {
  isAgreed = true;
  way();
}

/** For a page that no other one surrounds. */
export function watchWaysOut(): void {
  window.addEventListener('beforeunload', (event) => {
    if (!isAgreed && hasUnsaved()) event.preventDefault();
  });
  manners.startAfresh = () => leaveFreely(() => window.location.reload());
}
