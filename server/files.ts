// The server's files folder: uploads and exported files, under names that can't leave it.
import { randomBytes, randomUUID } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { basename, dirname, extname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Response } from 'express';
import { Refusal, unwritten } from './refusal.ts';

/** Disks take names of 255 bytes. A letter may have four: the last one stays whole, or out. */
const upTo = (bytes: number, text: string): string =>
  Buffer.from(text)
    .subarray(0, bytes)
    .toString()
    .replace(/\uFFFD$/, '');

/** Letters, digits and harmless signs of a sent file name, as many as fit on a disk together with its extension and a number. */
export function safeName(name: string): string {
  const last = name.split(/[\\/]/).pop() ?? '';
  const clean = last
    .normalize('NFC')
    .replace(/[^\p{L}\p{M}\p{N} ._()&+,'=@-]/gu, '_')
    .replace(/^[. ]+|[. ]+$/g, '');
  return (clean ? upTo(180, basename(clean, extname(clean))) : 'file') + upTo(40, extname(clean));
}

/** Pictures that the sample rows name; uploads never go there. */
export const samples = fileURLToPath(new URL('./data/files', import.meta.url));

/** What developers take out waits here: a folder that no request can name. */
const PRIVATE = '.developers';

const isFile = (path: string): boolean => !!statSync(path, { throwIfNoEntry: false })?.isFile();
/** The paths of all that stands in a folder and below it. */
const allIn = (root: string): string[] => (existsSync(root) ? readdirSync(root, { recursive: true, encoding: 'utf8' }) : []);

/** Writes a new file whole, or leaves none. */
function write(folder: string, name: string, bytes: Uint8Array | string): void {
  const path = join(folder, name);
  try {
    mkdirSync(folder, { recursive: true });
    writeFileSync(path, bytes);
  } catch (error) {
    rmSync(path, { force: true });
    throw unwritten(error);
  }
}

export class Files {
  constructor(private root: string) {}

  /** Keeps a file for developers alone, under a name that nobody guesses. */
  keep(name: string, bytes: Uint8Array | string): string {
    const kept = randomUUID() + extname(name);
    write(join(this.root, PRIVATE), kept, bytes);
    return kept;
  }

  /** The path of one of those. */
  kept(name: string): string | undefined {
    const path = join(this.root, PRIVATE, safeName(name));
    return existsSync(path) ? path : undefined;
  }

  /**
   * Stores a file and answers its name; a name that is taken, or `numbered`, gets a number of its own. It is taken when any folder has it, in
   * whichever letters: files are asked for without their folder, too.
   */
  store(name: string, bytes: Uint8Array | string, folder = '', numbered = false): string {
    if (folder && !/^[\p{L}\p{N}_-]+([\\/][\p{L}\p{N}_-]+)*$/u.test(folder)) throw new Refusal('Folder invalid', 200, true);
    const place = join(this.root, folder.replace(/\\/g, '/'));
    const safe = safeName(name);
    const extension = extname(safe);
    const stem = basename(safe, extension);
    let stored = numbered ? `${new Date().toISOString().replace(/\D/g, '')}${randomBytes(2).toString('hex')}${extension}` : safe;
    const taken = new Set([this.root, samples].flatMap(allIn).map((path) => basename(path).toUpperCase()));
    for (let i = 2; taken.has(stored.toUpperCase()); i++) stored = `${stem}-${i}${extension}`;
    write(place, stored, bytes);
    return stored;
  }

  /** Whether a stored file may be one that goes along with work items. */
  mayBeOfItem = (path: string): boolean => ['', 'WorkFlow'].includes(relative(this.root, dirname(path)));

  /** The path of a stored file. Pages ask for some files without the folder that took them, or with another. */
  find(name: string, folder = ''): string | undefined {
    const parts = `${folder}/${name}`.split(/[\\/]+/).filter(Boolean);
    if (!parts.length || parts.some((part) => part.startsWith('.') || part.includes('\0'))) return undefined;
    const last = parts[parts.length - 1];
    const places = [parts, [last]].flatMap((path) => [this.root, samples].map((root) => join(root, ...path)));
    const elsewhere = (root: string): string[] =>
      allIn(root)
        .filter((path) => basename(path) === last && !path.startsWith(PRIVATE))
        .map((path) => join(root, path));
    return places.find(isFile) ?? [this.root, samples].flatMap(elsewhere).find(isFile);
  }
}

/** What browsers open as a page, with the scripts in it. */
const RUNS = /^text\/(html|xsl)|[/+]xml(;|$)/;

/** Sends a stored file. One that could run as a page is kept from the data of this site. */
export function sendFile(response: Response, path: string, name = '', inline = true): void {
  const extension = extname(path);
  response.type(extension);
  const download = name ? (extname(name) === extension ? name : name + extension) : basename(path);
  response.set('X-Content-Type-Options', 'nosniff');
  response.set('Cache-Control', 'private, no-cache');
  if (RUNS.test(`${response.get('Content-Type')}`))
    response.set('Content-Security-Policy', "default-src 'none'; img-src data:; style-src 'unsafe-inline'; sandbox");
  response.set(
    'Content-Disposition',
    `${inline ? 'inline' : 'attachment'}; filename*=UTF-8''${encodeURIComponent(download).replace(/['()*]/g, escape)}`,
  );
  response.sendFile(path, { dotfiles: 'allow' });
}
