// The files that hold exported pages or tables. They come back from anywhere, so whatever is not as it was written is refused.
import { isOfSystem } from '../data/places.ts';
import type { SentFile } from '../fields.ts';
import { Refusal } from '../refusal.ts';
import type { PageCopy, TableCopy } from './copies.ts';

interface PagesFile {
  content: 'pages';
  kind: string;
  pages: { name: string; definition: object }[];
}
interface TablesFile {
  content: 'tables';
  tables: TableCopy[];
}

/**
 * CONTENT holds JSON as text. It is parsed here so that the file carries a nested object and not a
 * string full of escapes, and readPages turns it into text again. Text that is no JSON throws
 * here.
 */
export const pagesFile = (kind: string, pages: readonly PageCopy[]): string =>
  JSON.stringify({
    content: 'pages',
    kind,
    pages: pages.map(({ NAME, CONTENT }) => ({ name: NAME, definition: JSON.parse(CONTENT) })),
  } satisfies PagesFile);

export const tablesFile = (tables: TableCopy[]): string => JSON.stringify({ content: 'tables', tables } satisfies TablesFile);

type Members = Record<string, unknown>;
/**
 * typeof null is 'object' too, hence the first test; lists are kept out by the last.
 */
const isRecord = (value: unknown): value is Members => !!value && typeof value === 'object' && !Array.isArray(value);
const isText = (value: unknown): value is string => typeof value === 'string';
const isName = (value: unknown): value is string => isText(value) && !!value.trim();
/**
 * An empty list passes, since every() is true of nothing. Whoever needs at least one element has
 * to ask for it, as isTable does for columns.
 */
const isList = <T>(value: unknown, isMeant: (one: unknown) => one is T): value is T[] => Array.isArray(value) && value.every(isMeant);

/** What modules and running pages rely on in a control, and in its columns. */
const TEXTS = ['id', 'type', 'remoteName', 'commandText', 'keys', 'masterCommand', 'detailCommand', 'masterColumns', 'detailColumns'];
const LISTS = ['childrens', 'tabs', 'body', 'columns', 'queryColumns', 'toolItems'];
/**
 * Goes down through all nested controls, because whatever stands in LISTS has to be controls
 * again. A missing member passes, but null does not: it is neither undefined nor a text or a list.
 */
const isControl = (value: unknown): value is Members =>
  isRecord(value) &&
  TEXTS.every((name) => value[name] === undefined || isText(value[name])) &&
  LISTS.every((name) => value[name] === undefined || isList(value[name], isControl));

/**
 * No report has more than 1000 rows, 100 columns or 1000 controls in one place: a cell far out would take all cells before it along.
 */
const isPlace = ({ row, column }: Members): boolean => /^\d{1,3}$/.test(`${row ?? 0}`) && /^\d{1,2}$/.test(`${column ?? 0}`);
/**
 * Counts one list by itself: 1000 elements pass and 1001 do not, whatever the lists inside them
 * hold.
 */
const isShort = (value: unknown, isMeant: (one: unknown) => one is Members): boolean =>
  value === undefined || (isList(value, isMeant) && value.length <= 1000);
const hasItems = (value: Members, ...lists: string[]): boolean => lists.every((name) => isShort(value[name], isItem));
const isGroup = (value: unknown): value is Members => isRecord(value) && hasItems(value, 'header', 'row');
/**
 * An item may hold a header, body and footer of its own, so it is checked like a report. The
 * recursion ends at items that have none of these lists and no groups.
 */
const isItem = (value: unknown): value is Members => isRecord(value) && isPlace(value) && isReport(value) && isShort(value.groups, isGroup);
const isReport = (value: Members): boolean => hasItems(value, 'header', 'body', 'footer');

const isPage = (value: unknown): value is PagesFile['pages'][number] =>
  isRecord(value) && isName(value.name) && isRecord(value.definition) && isList(value.definition.controls, isControl);

/**
 * The type may have word characters, blanks, parentheses and commas: "decimal(10,2)" passes, "int;
 * x" does not. An empty type passes as well.
 */
const isColumn = (value: unknown): value is TableCopy['columns'][number] =>
  isRecord(value) && isName(value.name) && isText(value.type) && /^[\w (),]*$/.test(value.type) && typeof value.required === 'boolean';
const isValue = (value: unknown): value is string | number | null => value === null || ['string', 'number'].includes(typeof value);

function isTable(value: unknown): value is TableCopy {
  if (!isRecord(value) || !isName(value.name) || !isList(value.columns, isColumn) || !isList(value.keys, isName)) return false;
  const names = value.columns.map(({ name }) => name);
  // Values belong to columns by position alone, so with three columns a row of two values is
  // refused.
  const isRow = (row: unknown): row is (string | number | null)[] => isList(row, isValue) && row.length === names.length;
  // Keys have to be spelled exactly like their columns. A table without keys passes, and so does
  // one without rows, but not one without columns.
  return !!names.length && value.keys.every((key) => names.includes(key)) && (value.rows === undefined || isList(value.rows, isRow));
}

function contentOf({ name, bytes }: SentFile): Members {
  try {
    // With fatal, bytes that are not UTF-8 throw instead of turning into replacement characters.
    // Valid JSON that is no object, such as null or [], gets past the catch and meets the same
    // refusal below.
    const content: unknown = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes));
    if (isRecord(content)) return content;
  } catch {
    // told below
  }
  throw new Refusal(`"${name}" is damaged, or no file that was exported here.`);
}

const damaged = (name: string): Refusal => new Refusal(`"${name}" is damaged: nothing has been imported.`);

/** The pages in a file, which must be of the kind that the folder holds. */
export function readPages(file: SentFile, kind: string): PageCopy[] {
  const { content, kind: own, pages } = contentOf(file);
  if (content !== 'pages') throw new Refusal(`"${file.name}" holds no pages.`);
  if (own !== kind) throw new Refusal(`"${file.name}" holds pages of the kind "${own}", and this folder those of the kind "${kind}".`);
  // The cast relies on isPage having found a list of controls, so isOwn may run only after isList
  // has passed. Places and list lengths matter for reports alone.
  const isOwn = ({ definition }: PagesFile['pages'][number]): boolean =>
    kind !== 'report' || (definition as { controls: Members[] }).controls.every(isReport);
  if (!isList(pages, isPage) || !pages.every(isOwn)) throw damaged(file.name);
  // The kind comes from the folder, and other members beside name and definition are dropped.
  return pages.map(({ name, definition }) => ({ KIND: kind, NAME: name, CONTENT: JSON.stringify(definition) }));
}

/**
 * One bad or system table refuses the whole file. The names are compared last, when isTable has
 * made sure that they are texts.
 */
export function readTables(file: SentFile): TableCopy[] {
  const { content, tables } = contentOf(file);
  if (content !== 'tables') throw new Refusal(`"${file.name}" holds no tables.`);
  if (!isList(tables, isTable)) throw damaged(file.name);
  const own = tables.find(({ name }) => isOfSystem(name));
  if (own) throw new Refusal(`"${own.name}" belongs to the system.`);
  return tables;
}
