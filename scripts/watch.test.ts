// Changes below watched folders, made as editors and version control make them.
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { watchFolders } from './watch.mjs';

test('each change is told, also of a file that was replaced before, below a folder that was gone, and beside one that stays away', async () => {
  // `other` stands first in the list, so its later removal also shows that the folders after it
  // stay watched.
  const [folder, other] = ['watch-', 'other-'].map((name) => mkdtempSync(join(tmpdir(), name)));
  const [page, inner] = [join(folder, 'page.html'), join(folder, 'new/inner')];
  writeFileSync(page, '');
  const told = vi.fn();
  const stop = watchFolders([other, folder], told);
  // A rename puts a new file in the place of the old one, which a watcher bound to the old file
  // would miss.
  const replace = () => {
    writeFileSync(join(folder, 'draft'), 'new');
    renameSync(join(folder, 'draft'), page);
  };
  const make = () => {
    mkdirSync(inner, { recursive: true });
    writeFileSync(join(inner, 'part.ts'), '');
  };
  const write = () => writeFileSync(join(inner, 'part.ts'), 'new');
  const remove = () => rmSync(join(folder, 'new'), { recursive: true });
  const leave = () => rmSync(other, { recursive: true });
  // The order matters: `write` needs the folder that `make` has made, and `remove` must come
  // before the second `make`.
  for (const change of [replace, replace, replace, make, write, remove, make, write, leave, write]) {
    told.mockClear();
    change();
    await vi.waitFor(() => expect(told).toHaveBeenCalled(), 5000);
  }
  // Stopped first, so that removing the folder sets off no further watcher.
  stop();
  rmSync(folder, { recursive: true });
});
