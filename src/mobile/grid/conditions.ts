// Which rows a grid reads: by its own condition, by its master, and by what the page's address says.
import { readKeys } from '../../data/conditions';
import { getParameter, getWholeParameter } from '../../platform/address';
import { markSpaces } from '../server/encoding';
import type { QueryWord } from '../server/requests';
import { type GridOptions, optionsOfGrid } from './model';
import { takePlace } from './place';

export const NO_ROWS = '1=0';
const NOT_SENT = "(FlowFlag is Null OR FlowFlag = '')";

/** A link has led here for rows of this very source. */
function linked({ remoteName, tableName, isSearched }: GridOptions, write: (condition: string) => string): string | undefined {
  const isMeant = getWholeParameter('REMOTENAME') === remoteName && getWholeParameter('TABLENAME') === tableName;
  if (getParameter('DRILLDOWN') !== 'true' || !isMeant || isSearched) return undefined;
  const keys = getWholeParameter('DRILLDOWN_KEYFIELD');
  return keys && write(readKeys(keys) ?? NO_ROWS);
}

export const navigation = (): string => getParameter('NAVMODE').toLowerCase();
export const presentation = (): string => getWholeParameter('FORM_PRESENTATION');

/** The rows of the workflow item for which the page was opened. The server doubles the quotes of its keys. */
function ofItem(): string | undefined {
  const mode = navigation();
  if (mode === 'insert') return NO_ROWS;
  if (mode === 'inquery') return NOT_SENT;
  const keys = presentation();
  if (mode === 'prepare' || !keys) return undefined;
  return readKeys(keys.replace(/''/g, "'")) ?? readKeys(keys) ?? NO_ROWS;
}

/** What the page's address asks for. */
const asked = (options: GridOptions, write: (condition: string) => string): string | undefined =>
  options.isAside ? undefined : ((options.parentObjectID ? undefined : ofItem()) ?? linked(options, write));

/** What the item forbids holds as long as the page stands, for details too. */
export function forbid(options: GridOptions): void {
  const mode = navigation();
  if (mode === 'inquery') options.allowUpdate = false;
  if (mode === 'inquery' || mode === 'prepare') Object.assign(options, { allowAdd: false, allowDelete: false });
}

/** The server of exports takes white space as it is. */
export function queryFor(grid: HTMLElement, write = markSpaces): QueryWord {
  const options = optionsOfGrid(grid);
  const { parentObjectID, parentRow, parentTableName } = options;
  takePlace(grid);
  const own = options.whereString ? write(options.whereString) : undefined;
  const whereString = asked(options, write) ?? own;
  return { ...(parentObjectID ? { parentRow, parentTableName } : {}), ...(whereString ? { whereString } : {}) };
}
