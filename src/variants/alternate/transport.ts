// Where the rows of these pages come from and go to: the server's main endpoint.
import type { LoadParams } from '../../data/records';
import type { Dialect } from '../../data/wire/dialect';
import { mainDialect } from '../../data/wire/main';
import { serverAddress } from '../../platform/settings';
import { installTransport } from '../shared/reads';

/** Rows come in the order that the server gives them. */
const members = ({ sort, order, totalColumns, ...others }: LoadParams): LoadParams => others;

const dialect: Dialect = { ...mainDialect, exportRows: (name, { title, ...params }, where) => mainDialect.exportRows(name, params, where) };

installTransport({ dialect, address: () => serverAddress('../main') }, members);
