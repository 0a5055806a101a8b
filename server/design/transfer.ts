// Moves pages and tables: out into files, in from them, and from one solution or database to another.
import { solutions, systemDatabase, systemTables } from '../data/places.ts';
import type { Database } from '../database.ts';
import type { SentFile } from '../fields.ts';
import { Refusal } from '../refusal.ts';
import type { DesignCall, Modes } from './call.ts';
import { databaseNamed } from './choices.ts';
import { columnsLost, copyOf, type PageCopy, putPages, putTables, type TableCopy } from './copies.ts';
import { type Page, pageKinds, pageNamed, pagesOf } from './definitions.ts';
import { refuseEditedIn } from './editing.ts';
import { missingFor, usersOfFormer, usersOfTable } from './modules.ts';
import { importSheet } from './spreadsheet.ts';
import { pagesFile, readPages, readTables, tablesFile } from './transferFiles.ts';
import { ownTables } from './tree.ts';

/**
 * Only the exact text 'true' counts as consent, so a field with any other value means no.
 */
const isAsked = ({ fields }: DesignCall, name: string): boolean => fields.get(name) === 'true';
const chosenNames = ({ fields }: DesignCall): string[] => fields.json<string[]>('values', []);

const gone = (name: string): Refusal => new Refusal(`"${name}" is no longer there.`);

export function exportPages(call: DesignCall): string {
  const kind = call.fields.get('menuType');
  // The names are looked up in turn, and the first that is gone ends the export before a file is
  // kept.
  const pages = chosenNames(call).map((name): PageCopy => {
    const page = pageNamed(call.world, call.solution, kind, name);
    if (!page) throw gone(name);
    return page;
  });
  return call.files.keep(`${kind}.json`, pagesFile(kind, pages));
}

export function exportTables(call: DesignCall): string {
  const known = ownTables(call.data);
  const tables = chosenNames(call).map((name) => {
    // A name from the request has to be in the list of tables before copyOf gets it.
    if (!known.includes(name)) throw gone(name);
    return copyOf(call.data, name, isAsked(call, 'includeData'));
  });
  return call.files.keep('tables.json', tablesFile(tables));
}

/** Rows that somebody is editing are not replaced. */
function replaceTables(call: DesignCall, target: Database, tables: readonly TableCopy[]): void {
  // All tables are checked before the first is written. A table without rows in its copy is passed
  // over, since its stored rows stay; an empty list of rows does count, as it would replace them.
  for (const { name, rows } of tables) if (rows) refuseEditedIn(call, target, name);
  putTables(target, tables, isAsked(call, 'overwrite'));
}

/** Pages may come before their modules: what these still have to bring is told. */
function placePages(call: DesignCall, solution: string, pages: readonly PageCopy[]): string[] {
  putPages(call.world, solution, pages, isAsked(call, 'overwrite'));
  // Asked after the pages are in place, so that what they bring themselves is not reported.
  return missingFor(call.world, solution, pages);
}

function tablesIn(call: DesignCall, file: SentFile): TableCopy[] {
  const tables = readTables(file);
  // Undefined rows mean "leave the rows alone", which differs from an empty list, meaning "there
  // are none".
  return isAsked(call, 'includeData') ? tables : tables.map((table) => ({ ...table, rows: undefined }));
}

function importFile(call: DesignCall, file: SentFile): string[] {
  const kind = call.fields.get('menuType');
  // Every kind but 'table' is taken as a kind of page, and readPages gets it to compare with the
  // file. Only pages can report something missing; tables return an empty list.
  if (kind !== 'table') return placePages(call, call.solution, readPages(file, kind));
  replaceTables(call, call.data, tablesIn(call, file));
  return [];
}

/** The pages that would be without their rows when these tables take the place of others. */
function usersOfFormerTables({ world, solution }: DesignCall, target: Database, tables: readonly TableCopy[]): string[] {
  // Compares the objects themselves, not names: for a database other than the one in world.data,
  // no pages are reported.
  if (target !== world.data) return [];
  const users = tables.flatMap((table) => {
    const lost = columnsLost(target, table);
    // A table that loses no column leaves its pages as they are. If it would lose E, only the
    // pages that use E are asked for.
    return lost.length ? usersOfTable(world, solution, table.name, lost) : [];
  });
  // A page that uses two of the tables would be found twice, and is named once.
  return [...new Set(users)];
}

/** What went wrong is told inside a good answer. */
const importing =
  (work: (call: DesignCall, file: SentFile) => string[] | Promise<void>) =>
  async (call: DesignCall): Promise<{ error?: string; missing?: string[] }> => {
    const [file] = call.fields.files;
    if (!file?.bytes.length) return { error: 'The file is empty.' };
    try {
      // The await has to be inside the try, or a rejected import would pass by the catch. A
      // spreadsheet import returns nothing, which becomes an empty list.
      return { missing: (await work(call, file)) ?? [] };
    } catch (error) {
      // Compares the exact class, so a TypeError or another subclass of Error is thrown on instead
      // of being shown as a message about the file.
      if (error instanceof Error && [Error, Refusal].includes(error.constructor as typeof Refusal)) return { error: error.message };
      throw error;
    }
  };

export const imports: Modes = {
  /** The pages that an import would leave without their rows. */
  usedBy(call) {
    const { world, solution, data, fields } = call;
    const [kind, [file]] = [fields.get('menuType'), fields.files];
    if (!file || fields.get('table')) return []; // rows alone leave a table as it is
    // Both branches only read and compare, so the console can ask this before the import itself.
    return kind === 'table' ? usersOfFormerTables(call, data, tablesIn(call, file)) : usersOfFormer(world, solution, readPages(file, kind));
  },
  import: importing(importFile),
  importexcel: importing((call, file) => importSheet(call, call.fields.get('table'), file, isAsked(call, 'overwrite'))),
};

interface Entry {
  id: string;
  type: string;
}

/** What is ticked in a folder; a folder whose content nobody has seen stands for all of it. */
function ticked<T>(entries: readonly Entry[], folder: string, content: readonly T[], idOf: (one: T) => string): T[] {
  const ids = entries.filter(({ type }) => type === folder).map(({ id }) => id);
  // A ticked folder counts only when none of its entries is ticked. With page "One" and its folder
  // both in the list, just "One" is meant.
  const isWhole = !ids.length && entries.some(({ type, id }) => type === 'folder' && id === folder);
  // One entry that has disappeared refuses the whole request, so a copy is not silently
  // incomplete.
  const missing = ids.find((id) => !content.some((one) => idOf(one) === id));
  if (missing) throw new Refusal('Some of it is no longer there. Please read the list again.');
  // Filtering the content keeps its order and yields an entry once, even if it was ticked twice.
  return isWhole ? [...content] : content.filter((one) => ids.includes(idOf(one)));
}

function tickedPages({ world, fields }: DesignCall): Page[] {
  const entries = fields.json<Entry[]>('pages', []);
  // Pages are ticked by ID, and each kind picks its own entries from the one list.
  return pageKinds.flatMap((one) => ticked(entries, one, pagesOf(world, fields.get('from'), one), ({ ID }) => ID));
}

function tickedTables(call: DesignCall): TableCopy[] {
  const from = call.fields.get('from');
  const source = databaseNamed(call.world, from);
  const entries = call.fields.json<Entry[]>('pages', []);
  // System tables and other tables are not mixed: as soon as one system table is ticked in the
  // system database, only system tables can be found, and a different one ticked beside it is
  // refused as gone.
  const ofSystem = from === systemDatabase && entries.some(({ id }) => systemTables.includes(id));
  const names = ticked(entries, 'table', ofSystem ? systemTables : ownTables(source), (name) => name);
  return names.map((name) => copyOf(source, name, isAsked(call, 'includeData')));
}

/** The pages that such a copy would leave without their rows. */
export function deployUsedBy(call: DesignCall): string[] {
  const { world, fields } = call;
  const to = fields.get('to');
  // Chooses the same tables or pages as deploy would, but writes nothing.
  if (fields.get('deployType') === 'table') return usersOfFormerTables(call, databaseNamed(world, to), tickedTables(call));
  return usersOfFormer(world, to, tickedPages(call));
}

/** Copies pages into another solution, or tables into another database. */
export function deploy(call: DesignCall): string {
  const { world, fields } = call;
  const [kind, from, to] = ['deployType', 'from', 'to'].map((name) => fields.get(name));
  if (from === to) throw new Refusal('Source and target are the same.');
  if (kind === 'table') {
    replaceTables(call, databaseNamed(world, to), tickedTables(call));
    return '';
  }
  const strange = [from, to].find((id) => !solutions.some(({ ID }) => ID === id));
  // The comparison with undefined matters: an empty id is falsy, yet must be refused as unknown
  // too.
  if (strange !== undefined) throw new Refusal(`There is no solution "${strange}".`);
  const missing = placePages(call, to, tickedPages(call));
  // The answer is plain text: empty when all is there, otherwise 'missing' and one name on each
  // further line, such as "sFirms.FIRMS". The pages have been copied in either case.
  return missing.length ? ['missing', ...missing].join('\n') : '';
}
