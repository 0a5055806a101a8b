// Notices changes below folders, for `npm run watch`.
import { existsSync, watch } from 'node:fs';

/** Calls `tell` once changes have come to rest. */
export function watchFolders(folders, tell) {
  let timer;
  let watchers = [];
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      close();
      open();
      tell();
    }, 100);
  };
  // Anew after each change: up to version 22 Node loses sight of a file that an editor has replaced, and stumbles over a folder that goes.
  const open = () => {
    watchers = folders.filter(existsSync).map((folder) => watch(folder, { recursive: true }, wait).on('error', wait));
  };
  const close = () => {
    clearTimeout(timer);
    for (const watcher of watchers) watcher.close();
  };
  open();
  return close;
}
