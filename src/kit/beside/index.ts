// Files and pages that are shown beside this one. A phone's web view has neither windows nor downloads: there the app's own window does it.
import { isOnServer } from '../../platform/address';
import { askApp } from '../../platform/askApp';
import { setViewer, type Viewer } from '../../platform/fileWindow';
import { findBridge } from '../../platform/phone/bridge';
import { callWindow } from '../../platform/windows';

export type Kind = keyof Viewer;

/** By this name the app's pages reach what its window has for it. */
export const NAME = 'showBeside';

function showBy(show: (kind: Kind, address: string) => void): void {
  const way =
    (kind: Kind) =>
    (address: string): void =>
      show(kind, new URL(address, window.location.href).href);
  const viewer: Viewer = { file: way('file'), page: way('page') };
  setViewer(viewer);
  // After the page's own scripts, which may have taken the press. Other links lead to other apps.
  window.addEventListener('click', (event) => {
    const link = (event.target as Element).closest?.<HTMLAnchorElement>('a[href][target=_blank], a[href][download]');
    if (!link || event.defaultPrevented || !isOnServer(link.href)) return;
    event.preventDefault();
    viewer.file(link.href);
  });
}

if (findBridge()) showBy((kind, address) => callWindow('top', NAME, kind, address));
else
  void askApp('showBeside', undefined).then((isApp) => {
    if (isApp) showBy((kind, address) => void askApp('showBeside', { kind, address }));
  });
