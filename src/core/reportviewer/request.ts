// What a page asks for when it shows a report.
import $ from 'jquery';
import type { WhereItem } from '../../data/records';

export interface ReportOptions {
  /** The master data source; its command part also names the file. */
  remoteName?: string;
  reportName?: string;
  sortName?: string;
  sortOrder?: string;
  parameters?: { parameterName: string; value: unknown }[];
  /** Further data sources of the report. */
  datasources?: { datasourceName: string; remoteName: string }[];
  /** Id of the query form. */
  queryObj?: string;
  visible?: boolean;
  /** Whether a visible viewer renders its report at once. */
  preload?: boolean;
  /** Whether the report takes the window's height. */
  fit?: boolean;
  width?: number | string;
  height?: number | string;
  /** The condition of the master data source, as the last query set it. */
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
