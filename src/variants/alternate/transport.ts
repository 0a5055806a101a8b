// Where the rows of these pages come from and go to: the server's main endpoint.
import type { LoadParams } from '../../data/records';
import type { Dialect } from '../../data/wire/dialect';
import { mainDialect } from '../../data/wire/main';
import { serverAddress } from '../../platform/settings';
import { installTransport } from '../shared/reads';

/** Rows come in the order that the server gives them. Grids always name their conditions and their master; whatever else reads has none. */
function members({ sort, order, totalColumns, ...others }: LoadParams): LoadParams {
  if ('parentTable' in others) return { rows: others.rows, page: others.page, whereStr: null, ...others };
  return Object.fromEntries(Object.entries(others).filter(([, value]) => value !== undefined && value !== null));
}

const dialect: Dialect = { ...mainDialect, exportRows: (name, { title, ...params }, where) => mainDialect.exportRows(name, params, where) };

installTransport({ dialect, address: () => serverAddress('../main') }, members);
