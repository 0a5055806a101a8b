// What a received file is called on the device. Its viewers go by the extension.

/** Types whose name is not the extension. */
const EXTENSIONS: Record<string, string> = {
  jpeg: 'jpg',
  'svg+xml': 'svg',
  plain: 'txt',
  quicktime: 'mov',
  msword: 'doc',
  'vnd.ms-excel': 'xls',
  'vnd.ms-powerpoint': 'ppt',
  'vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
};

/** "application/octet-stream" and others like it tell none. */
function extensionOf(type: string): string {
  const [, name = ''] = /^[^/]+\/(?:x-)?([^;\s]+)/.exec(type.toLowerCase()) ?? [];
  return EXTENSIONS[name] ?? (/^\w{3,4}$/.test(name) ? name : '');
}

/** Servers write other letters than plain ones as escapes, or as bare bytes. */
function decode(text: string): string {
  try {
    return decodeURIComponent(text.replace(/[\x80-\xff]/g, (byte) => `%${byte.charCodeAt(0).toString(16)}`));
  } catch {
    return text;
  }
}

/** The name in a Content-Disposition header, or "". */
function namedIn(disposition: string): string {
  const [, encoded] = /filename\*\s*=\s*[\w-]*'[^']*'([^;]+)/i.exec(disposition) ?? [];
  const [, quoted, bare = ''] = /filename\s*=\s*(?:"([^"]*)"|([^;]*))/i.exec(disposition) ?? [];
  return decode((encoded ?? quoted ?? bare).trim());
}

/** The last piece of an address that looks like a file's name, else the page's. */
function nameInAddress(address: string): string {
  const { pathname, search } = new URL(address);
  const pieces = `${pathname}${search}`.split(/[/?&=]+/).map(decode);
  const named = pieces.filter((piece) => /.\.[a-z]\w{1,4}$/i.test(piece));
  return named.pop() ?? pieces.filter(Boolean).pop() ?? '';
}

const EXTENSION = /\.(\w{1,5})$/;
/** Phones take names of 255 bytes, and a character may have three of them. */
const LONGEST = 80;

/** Never a path, and without signs that mean something in an address. */
const clean = (name: string): string =>
  (name.split(/[\\/]/).pop() ?? '')
    .replace(/[\p{C}%#?*:"<>|]/gu, '_')
    .replace(/^[. ]+/, '')
    .slice(0, LONGEST)
    .trim();

/** `type` is the file's own, `disposition` the header that names it. */
export function fileName(address: string, type: string, disposition?: string | null): string {
  const told = namedIn(disposition ?? '');
  const name = told || nameInAddress(address);
  const [, own = ''] = EXTENSION.exec(name) ?? [];
  const extension = (told && own) || extensionOf(type) || own;
  return `${clean(name.replace(EXTENSION, '')) || 'file'}${extension && `.${extension}`}`;
}
