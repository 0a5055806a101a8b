// Which rows a grid reads: by its own condition, by its master, and by what the page's address says.
import { isText, presentationItems, readKeys } from '../../data/conditions';
import type { Row } from '../../data/records';
import { getParameter, getWholeParameter } from '../../platform/address';
import { markSpaces } from '../server/encoding';
import type { QueryWord } from '../server/requests';
import { type GridOptions, optionsOfGrid, stateOf } from './model';
import { takePlace } from './place';

export const NO_ROWS = '1=0';
type Write = (condition: string) => string;
const NOT_SENT = "(FlowFlag is Null OR FlowFlag = '')";

/** Whether a link leads to one row by its key, and not to all that belong to another one. */
function isOne({ keys }: GridOptions, linked: string): boolean {
  const fields = presentationItems(linked)?.map(({ field }) => field) ?? [];
  return !!keys?.length && keys.every((key) => fields.includes(key));
}

/** A link has led here for rows of this very source. Who searches from a single one looks for another. */
function linked(options: GridOptions, write: Write): string | undefined {
  const { remoteName, tableName, isSearched, whereString } = options;
  const isMeant = getWholeParameter('REMOTENAME') === remoteName && getWholeParameter('TABLENAME') === tableName;
  if (getParameter('DRILLDOWN') !== 'true' || !isMeant) return undefined;
  const keys = getWholeParameter('DRILLDOWN_KEYFIELD');
  if (isSearched && whereString && isOne(options, keys)) return undefined;
  return keys && write(readKeys(keys) ?? NO_ROWS);
}

export const navigation = (): string => getParameter('NAVMODE').toLowerCase();
export const presentation = (): string => getWholeParameter('FORM_PRESENTATION');

/** These rows and no others. */
function among(rows: readonly Row[], keys: readonly string[]): string {
  const one = (row: Row): string => keys.map((key) => isText(key, row[key])).join(' and ');
  return (keys.length && rows.map((row) => `(${one(row)})`).join(' or ')) || NO_ROWS;
}

/** The rows of the workflow item for which the page was opened. The server doubles the quotes of its keys. */
function ofItem(grid: HTMLElement, write: Write): string | undefined {
  const mode = navigation();
  if (mode === 'insert') return write(among(stateOf(grid).started ?? [], optionsOfGrid(grid).keys ?? []));
  if (mode === 'inquery') return NOT_SENT;
  const keys = presentation();
  if (mode === 'prepare' || !keys) return undefined;
  return readKeys(keys.replace(/''/g, "'")) ?? readKeys(keys) ?? NO_ROWS;
}

/** What the page's address asks for. */
function asked(grid: HTMLElement, write: Write): string | undefined {
  const options = optionsOfGrid(grid);
  if (options.isAside) return undefined;
  return (options.parentObjectID ? undefined : ofItem(grid, write)) ?? linked(options, write);
}

/** The address goes before the grid's own condition; what the user searches for is looked for within that. */
function conditionFor(grid: HTMLElement, write: Write): string | undefined {
  const options = optionsOfGrid(grid);
  const own = options.whereString ? write(options.whereString) : undefined;
  const wanted = asked(grid, write);
  return options.isSearched && own && wanted && wanted !== NO_ROWS ? `(${wanted})${write(' and ')}(${own})` : (wanted ?? own);
}

/** What the item forbids holds as long as the page stands, for details too. */
export function forbid(options: GridOptions): void {
  const mode = navigation();
  if (mode === 'inquery') options.allowUpdate = false;
  if (mode === 'inquery' || mode === 'prepare') Object.assign(options, { allowAdd: false, allowDelete: false });
}

/** The server of exports takes white space as it is. */
export function queryFor(grid: HTMLElement, write = markSpaces): QueryWord {
  const { parentObjectID, parentRow, parentTableName } = optionsOfGrid(grid);
  takePlace(grid);
  const whereString = conditionFor(grid, write);
  return { ...(parentObjectID ? { parentRow, parentTableName } : {}), ...(whereString ? { whereString } : {}) };
}
