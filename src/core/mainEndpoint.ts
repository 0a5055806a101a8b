// Pages that the application server delivers reach their rows through its main endpoint.
import $ from 'jquery';
import type { Dialect } from '../data/wire/dialect';
import { mainDialect } from '../data/wire/main';
import { serverAddress } from '../platform/settings';
import { createTransport } from './transport';
import { createSubmitFile } from './upload';

/** Whatever saves says whether duplicates are looked for. */
const dialect: Dialect = { ...mainDialect, save: (name, changes, duplicateCheck) => mainDialect.save(name, changes, !!duplicateCheck) };
const transport = createTransport({ dialect, address: () => serverAddress('../main') });
const submitFile = createSubmitFile({ wire: mainDialect.upload, address: () => serverAddress('../file') });
Object.assign($, transport, { submitFile });
