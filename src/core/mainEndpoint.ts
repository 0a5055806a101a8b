// Pages that the application server delivers reach their rows through its main endpoint.
import $ from 'jquery';
import { mainDialect } from '../data/wire/main';
import { serverAddress } from '../platform/settings';
import { createTransport } from './transport';
import { createSubmitFile } from './upload';

const transport = createTransport({ dialect: mainDialect, address: () => serverAddress('../main') });
const submitFile = createSubmitFile({ wire: mainDialect.upload, address: () => serverAddress('../file') });
Object.assign($, transport, { submitFile });
