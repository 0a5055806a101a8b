// Where the rows of these pages come from and go to: the server's data handler, in the edition's dialect.
import $ from 'jquery';
import { family, markerOf } from '../../core/family';
import { optionsNow } from '../../core/links';
import { createSubmitFile } from '../../core/upload';
import { allHold } from '../../data/conditions';
import { type LoadParams, splitRemoteName } from '../../data/records';
import type { Where } from '../../data/wire/dialect';
import { editionDialect, membersOf } from '../../data/wire/edition';
import { handlerAddress } from '../../platform/settings';
import { sendFile } from '../shared/files';
import { installTransport } from '../shared/reads';
import { conditionOf } from './conditions';

const addresses = { url_JqDataHandle: handlerAddress('JqDataHandle.ashx'), url_file_upload: handlerAddress('file_upload.ashx') };
Object.assign($, addresses);

/** Grids, forms and lists may call the table of their source by another name than the source does. */
function tableOf(remoteName: string): string {
  const options = ['datagrid', 'form', 'datalist'].flatMap((type) =>
    $(markerOf(type))
      .get()
      .map((element) => optionsNow(element, type)),
  );
  const named = options.find((one) => one.tableName && one.remoteName === remoteName);
  return `${named?.tableName ?? splitRemoteName(remoteName).command}`;
}

const where: Where = (whereStr, whereItems) => allHold(whereStr, whereItems.length ? conditionOf({ whereItems }) : '');
/** A grid tells its page script the members before it reads: they are the server's already. */
export const members = (params: LoadParams): LoadParams => ('whereString' in params ? params : membersOf(params, where));

/** A list's handler finds the whole condition as text. What it leaves as it was is written anew from what the read then says. */
family().spellOut = (params) => {
  const { whereStr } = params;
  const shown = members(params);
  Object.assign(params, { includeRows: true, whereStr: shown.whereStr, queryWord: shown.queryWord });
  return () => {
    if (params.whereStr === shown.whereStr) params.whereStr = whereStr;
    if (params.queryWord === shown.queryWord) delete params.queryWord;
  };
};

export const dialect = editionDialect(tableOf);
Object.assign($, { submitFile: createSubmitFile({ wire: dialect.upload, address: () => $.url_file_upload, send: sendFile }) });
installTransport({ dialect, address: () => $.url_JqDataHandle, where }, members);

declare module '../../core/form/types' {
  interface FormOptions {
    /** The table's name for the server, where it is not the command of the `remoteName`. */
    tableName?: string;
  }
}
declare module '../../core/datalist/types' {
  interface ListOptions {
    /** The table's name for the server, where it is not the command of the `remoteName`. */
    tableName?: string;
  }
}
type Addresses = typeof addresses;
declare global {
  interface JQueryStatic extends Addresses {}
}
