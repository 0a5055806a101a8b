// Where the rows of these pages come from and go to: the server's data handler, in the edition's dialect.
import $ from 'jquery';
import { handlerDialect } from '../../data/wire/handler';
import { handlerAddress } from '../../platform/settings';
import { installTransport } from '../shared/reads';
import { conditionOf } from './conditions';

const addresses = { url_JqDataHandle: handlerAddress('JqDataHandle.ashx'), url_file_upload: handlerAddress('file_upload.ashx') };
Object.assign($, addresses);

installTransport({
  dialect: handlerDialect,
  address: () => $.url_JqDataHandle,
  where: (whereStr, whereItems) => conditionOf({ whereStr, whereItems: whereItems.length ? whereItems : null }),
});

type Addresses = typeof addresses;
declare global {
  interface JQueryStatic extends Addresses {}
}
