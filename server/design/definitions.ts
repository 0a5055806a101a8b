// Where the pages are kept that developers make: each belongs to a solution, and stands there once in the folder of its kind.
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { localTime } from '../clock.ts';
import { commands } from '../data/commands.ts';
import type { Database } from '../database.ts';
import { Refusal } from '../refusal.ts';

export const pageKinds = ['server', 'client', 'bootstrap', 'semantic', 'report'];

export interface Page {
  ID: string;
  SOLUTION: string;
  KIND: string;
  NAME: string;
  /** The page definition as JSON text. */
  CONTENT: string;
  CHANGED: string;
}

/** What a developer writes, as the page's text holds it. */
export interface Control {
  type?: string;
  [member: string]: unknown;
}

export interface Definition {
  controls: Control[];
  script?: string;
  desc?: string;
}

/** In English, with traditional and with simplified characters. */
export type Words = readonly [string, string, string];

/** What new pages can begin with, as the system delivers it. */
export interface Template {
  text: Words;
  desc: Words;
  controls: Definition['controls'];
}

/** Whatever has the database in which pages are kept. */
interface Keeper {
  readonly data: Database;
}

const select = 'SELECT ID, SOLUTION, KIND, NAME, CONTENT, CHANGED FROM PAGES WHERE SOLUTION = ?';

export const pagesOf = ({ data }: Keeper, solution: string, kind: string): Page[] =>
  data.all(`${select} AND KIND = ? ORDER BY NAME`, [solution, kind]) as unknown as Page[];

export function pageNamed({ data }: Keeper, solution: string, kind: string, name: string): Page | undefined {
  return data.all(`${select} AND KIND = ? AND NAME = ?`, [solution, kind, name])[0] as unknown as Page | undefined;
}

export function pageWith({ data }: Keeper, solution: string, id: string): Page {
  const [page] = data.all(`${select} AND ID = ?`, [solution, id]) as unknown as Page[];
  if (!page) throw new Refusal('This page no longer exists.');
  return page;
}

/** Where a page runs on this server: in its own solution, whichever its user works in by then. */
export const addressOf = ({ SOLUTION, KIND, NAME }: Page): string => `${KIND}/${encodeURIComponent(NAME)}.html?solution=${SOLUTION}`;

/** A module is named in remote names, any other page in addresses; the sample's own can't be replaced. */
export function checkName(kind: string, name: string): void {
  if (!pageKinds.includes(kind)) throw new Refusal(`There are no pages of the kind "${kind}".`);
  if (!/^[\p{L}\p{M}\p{N}_][\p{L}\p{M}\p{N}_ -]*$/u.test(name) || name !== name.trim())
    throw new Refusal(`"${name}" can't be a name: it takes letters, digits, "_", "-" and blanks.`);
  const taken =
    kind === 'server'
      ? commands.some(({ module }) => module === name)
      : existsSync(join(import.meta.dirname, `../pages/${kind}/${name}.html`));
  if (taken) throw new Refusal(`"${name}" belongs to the system. Please choose another name.`);
}

/** A page that has the name already is overwritten only when the developer has agreed. */
export function claimName(world: Keeper, solution: string, kind: string, name: string, overwrite: boolean): void {
  checkName(kind, name);
  if (!overwrite && pageNamed(world, solution, kind, name)) throw new Refusal('fileExist');
}

const now = (): string => localTime().slice(0, 16).replace('T', ' ');

export function addPage({ data }: Keeper, solution: string, { KIND, NAME, CONTENT }: Pick<Page, 'KIND' | 'NAME' | 'CONTENT'>): string {
  const id = randomUUID();
  const values = [id, solution, KIND, NAME, CONTENT, now()];
  data.run('INSERT INTO PAGES (ID, SOLUTION, KIND, NAME, CONTENT, CHANGED) VALUES (?, ?, ?, ?, ?, ?)', values);
  return id;
}

export function changePage({ data }: Keeper, { ID, NAME, CONTENT }: Page): void {
  data.run('UPDATE PAGES SET NAME = ?, CONTENT = ?, CHANGED = ? WHERE ID = ?', [NAME, CONTENT, now(), ID]);
}

/** One that has the name already keeps its ID, by which it is open to its groups, and to whoever is changing it. */
export function putPage(world: Keeper, solution: string, page: Pick<Page, 'KIND' | 'NAME' | 'CONTENT'>): string {
  const standing = pageNamed(world, solution, page.KIND, page.NAME);
  if (!standing) return addPage(world, solution, page);
  changePage(world, { ...standing, CONTENT: page.CONTENT });
  return standing.ID;
}

export function removePage({ data }: Keeper, id: string): void {
  data.run('DELETE FROM PAGES WHERE ID = ?', [id]);
}
