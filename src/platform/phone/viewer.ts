// Files that the phone's own viewer shows. They lie in a folder of the app's cache, which is emptied for the next user.
import type { Directory, FilesystemPlugin } from '@capacitor/filesystem';
import { type Bridge, pluginOf } from './bridge';
import type { Viewer } from './contract';

const FOLDER = { path: 'opened', directory: 'CACHE' as Directory };

export const createViewer = (bridge?: Bridge): Viewer => ({
  show: async (...given) => (await import('./viewing')).show(bridge, FOLDER, ...given),
  async forget() {
    // There is no such folder before the first file.
    await pluginOf<FilesystemPlugin>(bridge, 'Filesystem')
      ?.rmdir({ ...FOLDER, recursive: true })
      .catch(() => undefined);
  },
});
