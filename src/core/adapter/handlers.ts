// The app's own pages reach their rows through the server's data handler; this takes the place of the main endpoint's operations.

import $ from 'jquery';
import { type Literal, literalFor, whereText } from '../../data/conditions';
import type { WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { clientInfo } from '../../data/user';
import { handlerDialect } from '../../data/wire/handler';
import { previewPicture } from '../../kit/bootstrap/dialogs';
import { replace } from '../../kit/control/registry';
import { handlerAddress } from '../../platform/settings';
import { createTransport, type Wire } from '../transport';
import { createSubmitFile } from '../upload';

interface PageValues {
  /** "oracle" changes how conditions write dates. */
  databaseType: string;
  formatQueryValue: Literal;
}
export const page = window as unknown as PageValues;

export const storedDatabaseType = (): string => clientInfo()?.DatabaseType ?? '';

/** The value as an SQL literal of its data type, for the database of this page. */
const formatQueryValue: Literal = (value, dataType, isNvarChar) =>
  literalFor(page.databaseType, () => window.alert(text('wrongType')))(value, dataType, isNvarChar);

// Known from the log-on, so that the first reads of a page write their dates in the right form.
page.databaseType ||= storedDatabaseType();
page.formatQueryValue = formatQueryValue;

const addresses = {
  url_JqDataHandle: handlerAddress('JqDataHandle.ashx'),
  url_PVQHandler: handlerAddress('PVQHandler.ashx'),
  /** @internal */
  url_file_upload: handlerAddress('file_upload.ashx'),
  url_PushHandler: handlerAddress('PushHandler.ashx'),
  url_SystemHandle: handlerAddress('SystemHandle.ashx'),
};

function getWhereStr(whereStr: string | null | undefined, whereItems?: WhereItem[] | null): string {
  return whereText(whereStr, whereItems, { literal: (...given) => page.formatQueryValue(...given) });
}

export const wire: Wire = {
  dialect: handlerDialect,
  address: () => $.url_JqDataHandle,
  where: (whereStr, items) => $.getWhereStr(whereStr, items),
};
const transport = createTransport(wire);
const submitFile = createSubmitFile({ wire: handlerDialect.upload, address: () => $.url_file_upload });

Object.assign($, addresses, transport, { getWhereStr, submitFile });

/** Here formats hand over the address of the picture itself; a stored file comes with its suffix. */
replace($, 'showPreviewDialog', (previewStored) => (file, suffix) => (suffix ? previewStored(file, suffix) : previewPicture(file)));

type Addresses = typeof addresses;
declare global {
  interface JQueryStatic extends Addresses {
    /** Conditions as SQL text: those of a list, and a text that must hold as well. */
    getWhereStr: typeof getWhereStr;
  }
}
