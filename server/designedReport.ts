// Reports that developers have designed, with the rows of their tables as they are now.
import { readFileSync } from 'node:fs';
import { extname } from 'node:path';
import { readReport } from '../src/data/report/stored.ts';
import { BANDS, type ReportControl } from '../src/data/report/types.ts';
import { localTime } from './clock.ts';
import { solutions } from './data/places.ts';
import type { Row } from './database.ts';
import { commandOf, type Query } from './dataset.ts';
import { pageNamed } from './design/definitions.ts';
import { type Source, valuesOf } from './documents/designed/control.ts';
import { designedPage } from './documents/designed/page.ts';
import { fieldsOf } from './documents/designed/table.ts';
import { compare, type Variables } from './documents/designed/text.ts';
import { decimalsOf } from './documents/table.ts';
import type { Call } from './handlers/call.ts';
import { split } from './handlers/queries.ts';
import { Refusal } from './refusal.ts';

/** Of which rows a page wants a table of its report. */
export interface ReportTable extends Query {
  /**
   * Matched against the id among the values of the report's table controls. The conditions of the
   * table called Master also become the variable queryCondition.
   */
  id: string;
  remoteName: string;
}

/** What a viewer asks for: conditions for tables by their ids, and values. */
interface Asked {
  tables?: ReportTable[];
  /**
   * Each value becomes text for the report's variables, with null and undefined as empty text.
   * Names that the server sets itself win over the same names given here.
   */
  parameters?: Record<string, unknown>;
}

/**
 * Holds just the extensions whose media type is spelled differently; picture takes others without
 * their dot, so .png becomes image/png.
 */
const TYPES: Record<string, string> = { '.svg': 'svg+xml', '.jpg': 'jpeg' };

/**
 * Leading "../" steps and one "Files/" are cut off before the lookup, so "../../Files/logo.png" is
 * looked up as "logo.png". A file that isn't found has no extension, fails the test below and
 * gives empty text, for which contentOf writes no img. Otherwise the bytes go into the page
 * itself.
 */
function picture({ files }: Call, path: string): string {
  const found = files.find(path.replace(/^(\.\.\/)*(Files\/)?/, '')) ?? '';
  const extension = extname(found).toLowerCase();
  if (!/^\.(png|jpe?g|gif|webp|svg)$/.test(extension)) return '';
  return `data:image/${TYPES[extension] ?? extension.slice(1)};base64,${readFileSync(found, 'base64')}`;
}

/**
 * Reads a table's rows once and, under a master, deals them out by key, so that no master row
 * needs a read of its own.
 */
function sourceOf(call: Call, table: ReportControl, master?: ReportControl, asked?: ReportTable): Source {
  const [remoteName, parent] = [table, master].map((one) => `${valuesOf(one).remoteName ?? ''}`);
  // A table that names no data stays in the report with no rows. It keeps its master, because
  // designedPage leaves tables with a master out of the bands.
  if (!remoteName) return { master, rowsOf: () => [], decimals: {} };
  const command = commandOf(...split(remoteName));
  // The relation below belongs to the command's own parent. With no parent it would be empty,
  // every key would be "[]", and each master row would show all the details.
  if (master && command.parent?.command !== split(parent)[1])
    throw new Refusal(`${remoteName} has no details for the rows of "${parent}".`);
  // rows stands after the spread, so a page size in the request can't replace it.
  const { rows } = call.world.dataset.read(command, { ...asked, rows: -1 });
  const fields = table.table?.groups.flatMap(fieldsOf) ?? [];
  // Brings rows of the same group together: the first field that differs decides, and later ones
  // count only while the order is still 0. Rows equal in all fields keep the order they were read
  // in.
  if (fields.length) rows.sort((one, other) => fields.reduce((order, field) => order || compare(one[field], other[field]), 0));
  const relation = command.parent?.on ?? [];
  // Each pair in the relation names the master's column first and the detail's second, hence side
  // 0 for a master row and 1 for a detail. JSON keeps types apart: 1 gives "[1]" but '1' gives
  // "["1"]".
  const keyOf = (row: Row, side: 0 | 1): string => JSON.stringify(relation.map((names) => row[names[side]]));
  const parts = new Map<string, Row[]>();
  for (const row of master ? rows : []) {
    const key = keyOf(row, 1);
    parts.set(key, parts.get(key) ?? []);
    parts.get(key)?.push(row);
  }
  // A master row without details gets an empty list, not all rows. The decimals come from all rows
  // together, not from each master's part.
  return { master, rowsOf: (row) => (row ? (parts.get(keyOf(row, 0)) ?? []) : rows), decimals: decimalsOf(rows) };
}

/** A condition with its values in their places. */
const conditionText = ({ where = [] }: Partial<ReportTable> = {}): string =>
  where
    .map(({ sql, values }) => values.reduce((text: string, value) => text.replace('?', () => `${value}`), sql.replace(/"/g, '')))
    .join(' AND ');

/**
 * Later entries win, so a parameter called "user" or "database" can't take the place of the
 * session's own value.
 */
function variablesOf(call: Call, solution: string, { tables = [], parameters = {} }: Asked): Variables {
  const { user, name: userName, role: groups, database } = call.session();
  return {
    ...Object.fromEntries(Object.entries(parameters).map(([name, value]) => [name, `${value ?? ''}`])),
    ...{ user, userName, groups, database, solution, computer: call.request.ip ?? '', today: localTime() },
    company: solutions.find(({ ID }) => ID === solution)?.Name ?? '',
    queryCondition: conditionText(tables.find(({ id }) => id === 'Master')),
    ...{ page: '1', pageCount: '1', groupPage: '1' },
  };
}

/** The page, and how many rows it shows; undefined when the solution has no report of this name. */
export function designedReport(call: Call, solution: string, name: string, asked: Asked = {}): { page: string; count: number } | undefined {
  const stored = pageNamed(call.world, solution, 'report', name);
  if (!stored) return undefined;
  const report = readReport(JSON.parse(stored.CONTENT));
  const tables = BANDS.flatMap((band): ReportControl[] => report.bands[band]).filter(({ table }) => table);
  // An empty id finds nothing. Otherwise a table without parentObject could match a table that has
  // no id.
  const tableNamed = (id: unknown): ReportControl | undefined => (id ? tables.find((table) => valuesOf(table).id === id) : undefined);
  // whoever asks for one customer must not get all of them
  const lost = asked.tables?.find(({ id, where }) => where?.length && !tableNamed(id));
  // An entry with no conditions passes even if its table is unknown, since ignoring it shows no
  // more rows than were asked for.
  if (lost) throw new Refusal(`The report "${name}" has no table "${lost.id}".`);
  let count = 0;
  const sources = tables.map((table): [ReportControl, Source] => {
    const { id, parentObject } = valuesOf(table);
    const condition = asked.tables?.find((one) => one.id === id);
    const master = tableNamed(parentObject);
    // nor those of everybody in the place of one master's
    if (parentObject && !master)
      throw new Refusal(`"${id}" of the report "${name}" has lost its master: there is no table "${parentObject}".`);
    const source = sourceOf(call, table, master, condition);
    // Counts rows as they are handed out while the page is being built, so count has its final
    // value only after designedPage has returned.
    const rowsOf = (master?: Row): Row[] => {
      const rows = source.rowsOf(master);
      count += rows.length;
      return rows;
    };
    return [table, { ...source, rowsOf }];
  });
  const variables = { ...variablesOf(call, solution, asked), reportId: name, reportName: `${report.properties.values().name || name}` };
  // The map is keyed by the control objects themselves, so the page must be built from this same
  // report object; a second reading of it would find no sources.
  const page = designedPage(report, { sources: new Map(sources), variables, picture: (path) => picture(call, path) });
  return { page, count };
}
