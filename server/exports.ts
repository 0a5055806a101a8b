// Exports and reports: rows of a command as a file in the server's files folder, named by the answer.

import type { Command } from './data/commands.ts';
import type { Row } from './database.ts';
import { commandOf, type Query } from './dataset.ts';
import { designedReport, type ReportTable } from './designedReport.ts';
import { letter } from './documents/letter.ts';
import { pdf } from './documents/pdf.ts';
import { report } from './documents/report.ts';
import { type Column, caption, cellText, decimalsOf, type Sheet } from './documents/table.ts';
import { workbook } from './documents/workbook.ts';
import type { Call } from './handlers/call.ts';
import { Refusal, wrongRequest } from './refusal.ts';

function columnsOf(call: Call, command: Command, wanted: Partial<Column>[] = []): Column[] {
  const names = [...call.world.dataset.rowColumns(command).keys()];
  const strange = wanted.find(({ field }) => !names.includes(field ?? ''));
  if (strange) throw new Refusal(`${command.command} has no column "${strange.field}". It has ${names.join(', ')}.`);
  const list: Partial<Column>[] = wanted.length ? wanted : names.map((field) => ({ field }));
  return list.map(({ field = '', title, width }) => ({ field, title: title || caption(field), width: Number(width) || 120 }));
}

function makers(fileType: string): { extension: string; make: (sheet: Sheet) => Uint8Array } {
  if (!fileType || fileType === 'excel' || fileType === 'xlsx') return { extension: 'xlsx', make: workbook };
  if (fileType === 'word' || fileType === 'docx') return { extension: 'docx', make: letter };
  if (fileType === 'pdf') return { extension: 'pdf', make: pdf };
  throw wrongRequest(`There is no file type "${fileType}", only excel, word and pdf.`);
}

/** Where the texts of a looked-up column come from, as pages made for phones say it. */
interface Lookup {
  remoteName: string;
  tableName: string;
  textField: string;
  valueField: string;
}
type Wanted = Partial<Column> & { options?: Lookup };

/** The sheet with texts in the place of looked-up values. They are members of their own: another column may show the value itself. */
function withTexts(call: Call, { columns, rows, ...sheet }: Sheet, wanted: readonly Wanted[]): Sheet {
  const lookups = wanted.flatMap(({ field = '', options }, at) => {
    if (!options) return [];
    const { remoteName, tableName, textField, valueField } = options;
    const found = call.world.dataset.read(commandOf(remoteName.split('.')[0], tableName), {}).rows;
    return [{ at, field, name: `${field} ${at}`, texts: new Map(found.map((row) => [row[valueField], row[textField]])) }];
  });
  return {
    ...sheet,
    columns: columns.map((column, at) => ({ ...column, field: lookups.find((one) => one.at === at)?.name ?? column.field })),
    rows: rows.map((row) => ({
      ...row,
      ...Object.fromEntries(lookups.map(({ field, name, texts }) => [name, texts.get(row[field]) ?? row[field]])),
    })),
  };
}

/** All rows of a query as a workbook or a printed table. */
export function exportRows(call: Call, command: Command, query: Query, columns: Wanted[], fileType: string): string {
  const { extension, make } = makers(fileType);
  const { rows } = call.world.dataset.read(command, { ...query, rows: -1 });
  const all = columnsOf(call, command, columns);
  // A sheet of paper has no room for columns that nobody asked for and that hold nothing.
  const filled =
    fileType === 'pdf' && !columns.length && rows.length
      ? all.filter(({ field }) => rows.some((row) => row[field] !== null && row[field] !== ''))
      : all;
  const sheet = withTexts(call, { title: caption(command.command), columns: filled, rows }, columns);
  return call.files.store(`${command.command}.${extension}`, make(sheet), '', true);
}

/** One record as a document: a field a line. */
export function exportRecord(call: Call, command: Command, row: Row, fileType: string): string {
  const columns = columnsOf(call, command);
  const title = `${caption(command.command)} ${command.keys.map((key) => row[key]).join(', ')}`;
  if (fileType !== 'pdf') return call.files.store('record.docx', letter({ title, columns, rows: [row] }), '', true);
  const decimals = decimalsOf([row]);
  const lines = columns.map(({ field, title }) => ({ field: title, value: cellText(row[field], decimals[field]) }));
  const sheet = {
    title,
    columns: [
      { field: 'field', title: 'Field', width: 160 },
      { field: 'value', title: 'Value', width: 500 },
    ],
    rows: lines,
  };
  return call.files.store('record.pdf', pdf(sheet), '', true);
}

/** Rendered as a job that pages follow, as a long report on a busy server is. */
const jobs = ['orderBook'];
/** So are designed reports of more rows than this. */
const LONG = 500;
const reports: Record<string, { title: string; columns?: string[]; totals?: string[] }> = {
  customers: {
    title: 'Customers',
    columns: ['CustomerID', 'CompanyName', 'ContactName', 'City', 'Country', 'CreditAmount'],
    totals: ['CreditAmount'],
  },
  orderList: { title: 'Orders', columns: ['ORDER_NO', 'CUSTOMER_ID', 'ORDER_DATE', 'STATUS', 'TOTAL'], totals: ['TOTAL'] },
  orderBook: { title: 'Order book', totals: ['TOTAL'] },
  movements: {
    title: 'Stock movements',
    columns: ['MOVE_NO', 'MOVE_DATE', 'PRODUCT_NAME', 'WAREHOUSE', 'QUANTITY', 'AMOUNT'],
    totals: ['AMOUNT'],
  },
};

function samplePage(call: Call, id: string, tables: ReportTable[], parameters: Record<string, unknown>): string {
  const found = Object.hasOwn(reports, id) ? reports[id] : undefined;
  if (!found) throw new Refusal('reportNotFound', 500, true);
  const sheets = tables.map((table, i) => {
    const [module, name] = table.remoteName.split('.');
    const command = commandOf(module, name ?? '');
    const known = i === 0 ? found.columns?.filter((field) => call.world.dataset.rowColumns(command).has(field)) : undefined;
    const columns = columnsOf(
      call,
      command,
      known?.map((field) => ({ field })),
    );
    return {
      title: caption(table.id === 'Master' ? command.command : table.id),
      columns,
      rows: call.world.dataset.read(command, { ...table, rows: -1 }).rows,
    };
  });
  const values = Object.entries(parameters).map(([name, value]) => `${name}: ${value}`);
  return report(found.title, [`${sheets[0]?.rows.length ?? 0} rows`, ...values].join(' · '), sheets, found.totals ?? []);
}

const designed = (call: Call, id: string, tables: ReportTable[], parameters: Record<string, unknown>) =>
  designedReport(call, call.session().solution, id, { tables, parameters });

export const reportPage: typeof samplePage = (...asked) => designed(...asked)?.page ?? samplePage(...asked);

/** Answers the name of the file, or a print job that makes it. */
function stored(call: Call, id: string, page: string, isJob: boolean, isPrivate = false): string {
  const name = `${id}.html`;
  const file = isPrivate ? call.files.keep(name, page) : call.files.store(name, page, '', true);
  if (!isJob) return file;
  call.world.printJobs.set(file, 0);
  return `print:${file}`;
}

export function exportReport(call: Call, id: string, tables: ReportTable[], parameters: Record<string, unknown>): string {
  const own = designed(call, id, tables, parameters);
  if (own) return stored(call, id, own.page, own.count > LONG);
  return stored(call, id, samplePage(call, id, tables, parameters), jobs.includes(id));
}

/** A report as its developer sees it, with all rows. */
export function previewReport(call: Call, solution: string, name: string): string {
  const { page = '', count = 0 } = designedReport(call, solution, name) ?? {};
  return stored(call, name, page, count > LONG, true);
}

/** A print job's next step: the data are loaded, then printed page by page. */
export function printStatus(call: Call, id: string): object {
  const file = id.replace(/^print:/, '');
  const step = call.world.printJobs.get(file);
  if (step === undefined) return { error: `There is no print job "${file}".` };
  call.world.printJobs.set(file, step + 1);
  if (step === 0) return { message: 'load' };
  if (step <= 4) return { message: 'print', value: step, total: 4 };
  call.world.printJobs.delete(file);
  return { message: 'finish' };
}
