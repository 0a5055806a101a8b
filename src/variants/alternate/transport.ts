// Where the rows of these pages come from and go to: the server's main endpoint.
import $ from 'jquery';
import { createSubmitFile } from '../../core/upload';
import type { LoadParams } from '../../data/records';
import { mainDialect } from '../../data/wire/main';
import { serverAddress } from '../../platform/settings';
import { sendFile } from '../shared/filePost';
import { installTransport } from '../shared/reads';

/** Rows come in the order that the server gives them. */
const members = ({ sort, order, totalColumns, ...others }: LoadParams): LoadParams => others;

installTransport({ dialect: mainDialect, address: () => serverAddress('../main') }, members);
Object.assign($, { submitFile: createSubmitFile({ wire: mainDialect.upload, address: () => serverAddress('../file'), send: sendFile }) });
