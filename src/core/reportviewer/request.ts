// What a page asks for when it shows a report.
import $ from 'jquery';
import type { WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { viewerFor } from '../../platform/fileWindow';

export interface ReportOptions {
  /** The server's source of the report's main table, as "module.command". */
  remoteName?: string;
  /** The report on the server. */
  reportName?: string;
  /** The field by which the main table is sorted. */
  sortName?: string;
  /** "asc" or "desc", for `sortName`. */
  sortOrder?: 'asc' | 'desc' | (string & {});
  /** Values that the report asks for: `[{parameterName:'YEAR',value:2024}]`. */
  parameters?: { parameterName: string; value: unknown }[];
  /** Further tables of the report: `[{datasourceName:'Lines',remoteName:'sOrders.ORDER_LINES'}]`. */
  datasources?: { datasourceName: string; remoteName: string }[];
  /** The id of the form in which users say what the report is to show. */
  queryObj?: string;
  /** Shows the viewer. Without it only a page that was opened for this very report shows it. */
  visible?: boolean;
  /** Makes the report at once; without it a query does. */
  preload?: boolean;
  /** Takes all the height that the window has. */
  fit?: boolean;
  /** Pixels, or a text such as "50%". */
  width?: number | string;
  /** Pixels, or a text such as "50%". */
  height?: number | string;
  /** The condition that the last query has set. */
  queryParams?: { whereStr?: string | null; whereItems?: string | null };
}

export function requestOf(options: ReportOptions): object {
  const { remoteName, sortName: sort, sortOrder: order, queryParams, datasources = [], parameters = [] } = options;
  const master = { ...queryParams, id: 'Master', remoteName, sort, order };
  const others = datasources.map((source) => ({ id: source.datasourceName, remoteName: source.remoteName }));
  return {
    tables: [master, ...others],
    parameters: Object.fromEntries(parameters.map(({ parameterName, value }) => [parameterName, value])),
  };
}

/** What stands for a report where no frame can show its file: a press opens it. */
export const linkFor = (file: string, address: string, name: string): JQuery | undefined =>
  viewerFor(file) &&
  $('<a class="btn btn-default" target="_blank"></a>')
    .attr('href', address)
    .text(`${text('preview').trim()} ${name}`);

/** A condition as the server takes it; nothing for what is none. */
export function conditionOf(where: WhereItem[] | string | null | undefined): ReportOptions['queryParams'] {
  if (Array.isArray(where)) return { whereStr: null, whereItems: JSON.stringify(where) };
  return typeof where === 'string' ? { whereStr: where, whereItems: null } : undefined;
}

/** A page may open with the ids of the reports that it shows this time. */
export function isWanted(id: string): boolean {
  const ids = $.getEncryptParameters()?.REPORT_ID;
  return typeof ids === 'string' && ids.split(',').includes(id);
}
