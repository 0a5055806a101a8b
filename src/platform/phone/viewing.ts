// Hands a file to the phone's own viewer. This part loads with the first one.
import type { FileViewerPlugin } from '@capacitor/file-viewer';
import type { Directory, FilesystemPlugin } from '@capacitor/filesystem';
import { type Bridge, pluginOf } from './bridge';
import type { Viewer } from './contract';

/** Where the phone keeps what is opened. */
export interface Folder {
  path: string;
  directory: Directory;
}

/** Bytes that go over at once: as one text, a large file takes more memory than many phones give an app. */
const PIECE = 1 << 20;

const NO_VIEWER = '0010';

/** For anything else an iPhone answers as if all were well, and may show nothing. What the user then reads never covers a viewer that did open. */
const SHOWN =
  /\.(pdf|jpe?g|png|gif|webp|bmp|tiff?|hei[cf]|svg|txt|csv|rtf|html?|xml|json|docx?|xlsx?|pptx?|pages|numbers|key|mp[34]|m4[av]|mov|wav|aac)$/i;

const encode = (piece: Blob): Promise<string> =>
  new Promise((done, fail) => {
    const reader = new FileReader();
    reader.onload = () => done(`${reader.result}`.split(',')[1] ?? '');
    reader.onerror = () => fail(reader.error);
    reader.readAsDataURL(piece);
  });

/** Answers where the phone keeps the file, or nothing once it is given up. Each has its own folder: another one of its name may still be open. */
async function write(
  files: FilesystemPlugin,
  { path, directory }: Folder,
  ...[content, name, signal]: Parameters<Viewer['show']>
): Promise<string | undefined> {
  const place = { path: `${path}/${Date.now()}/${name}`, directory };
  const piece = (at: number): Promise<string> => encode(content.slice(at, at + PIECE));
  const { uri } = await files.writeFile({ ...place, data: await piece(0), recursive: true });
  for (let at = PIECE; at < content.size && !signal.aborted; at += PIECE) await files.appendFile({ ...place, data: await piece(at) });
  return signal.aborted ? undefined : uri;
}

/** Answers whether there is a viewer. In an address other letters than plain ones are escaped, and not every viewer reads that. */
async function openWith(viewer: FileViewerPlugin, path: string): Promise<boolean> {
  try {
    await viewer.openDocumentFromLocalPath({ path });
    return true;
  } catch (error) {
    if (`${(error as { code?: unknown }).code}`.endsWith(NO_VIEWER)) return false;
    const plain = decodeURI(path);
    if (plain === path) throw error;
    return openWith(viewer, plain);
  }
}

/** A browser keeps the file among its downloads. */
function download(content: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(content);
  link.download = name;
  link.click();
}

export async function show(bridge: Bridge | undefined, folder: Folder, ...given: Parameters<Viewer['show']>): Promise<boolean> {
  const [content, name] = given;
  const files = pluginOf<FilesystemPlugin>(bridge, 'Filesystem');
  const viewer = pluginOf<FileViewerPlugin>(bridge, 'FileViewer');
  if (!files || !viewer) {
    download(content, name);
    return true;
  }
  const uri = await write(files, folder, ...given);
  if (!uri) return true;
  const isOpen = await openWith(viewer, uri);
  return isOpen && (bridge?.getPlatform() !== 'ios' || SHOWN.test(name));
}
