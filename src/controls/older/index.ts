// The older build of the extension file: the live one, with these members in the place of its own.
import $ from 'jquery';
import { page, wire } from '../../core/adapter/handlers';
import { home } from '../../core/adapter/home';
import { steps } from '../../core/adapter/start';
import { errorDisplay } from '../../core/errors';
import { buttonOf } from '../../core/inputButton';
import { setRemoteRules } from '../../core/remoteRules';
import { createTransport, type Wire } from '../../core/transport';
import { whereText } from '../../data/conditions';
import { clientInfo } from '../../data/user';
import { replace } from '../../kit/control/registry';
import { encodePath, getPageParameters } from '../../platform/address';
import { appPage } from '../../platform/appFolder';
import { deviceParameter } from '../../platform/deviceParameter';
import { isEmulator } from '../../platform/phone';
import { ask, type Fields, send, sendOnLeaving } from '../../platform/requests';
import { memberOf } from '../../platform/windows';
import './messages';

// Requests: every one names the device, and parts of a condition travel percent-encoded.
const withDevice = (fields: Fields): Fields => [
  ...(Array.isArray(fields) ? fields : Object.entries(fields)),
  ['cordovaP', deviceParameter()],
];
const device: Partial<Wire> = {
  send: (address, fields, options) => send(address, fields instanceof FormData ? fields : withDevice(fields), options),
  leave: (address, fields) => sendOnLeaving(address, withDevice(fields)),
};

$.getWhereStr = (whereStr, items) =>
  whereText(whereStr, items, {
    literal: (...given) => page.formatQueryValue(...given),
    given: encodeURIComponent,
    contains: encodeURIComponent,
  });

Object.assign($, createTransport({ ...wire, ...device }), { showError: errorDisplay(() => appPage('timeout.html')) });

const askData = (fields: Record<string, unknown>): string | undefined => ask($.url_JqDataHandle, fields);
setRemoteRules(askData, encodeURI);

steps.learnDatabaseType = () => {
  page.databaseType = askData({ mode: 'databasetype' }) ?? page.databaseType;
};

/** A member of the stored record, also one inside another ("a.b"); the server is asked only when there is no record. */
function getClientInfo(key: string): unknown {
  const record = clientInfo();
  if (!record) return ask(`${$.url_SystemHandle}?type=clientinfo`, { type: 'clientinfo', key }) ?? '';
  return key.split('.').reduce<unknown>((found, name) => (found as Record<string, unknown> | undefined)?.[name], record);
}
Object.assign(window, { getClientInfo });

/** The query of the window around all others; another site's cannot be read. */
function outerQuery(): string {
  try {
    return memberOf<Location>('top', 'location')?.search ?? '';
  } catch {
    return '';
  }
}
home.address = () => `../main.html?${outerQuery()}`;

// Device fields
$.fn.scan.defaults.formats = ['QR_CODE', 'PDF_417', 'CODE_128', 'CODABAR'];

Object.assign($.fn.capture.defaults, {
  picture: { quality: 100, width: 800, height: 800, allowEdit: false, saveToAlbum: false },
  unsupported: () => (isEmulator() ? "Web browser or Chrome/Ripple emulator don't support capture." : ''),
  fileName: (text) => text.replace('C:\\fakepath\\', '') || 'test',
  failure: ({ code, source, target }) =>
    `An error has occurred: Code = ${code}\r upload error source = ${source}\r upload error target = ${target}`,
} satisfies Partial<typeof $.fn.capture.defaults>);

Object.assign($.fn.call.methods, {
  readonly(set: JQuery, locked?: boolean): void {
    for (const element of set.get()) buttonOf(element).toggle(!locked);
  },
});

// Grids and carousels
replace($.fn.datagrid.methods, 'flowOpened', (live) => (set, to) => {
  live(set, to);
  if (getPageParameters()?.openStatus === 'todo') return;
  for (const element of set.get()) $(element).datagrid('options').editCommandVisible = false;
});

$.fn.carousels.defaults.imageAddress = (file, folder = '') => `../Files/${encodePath(folder)}/${encodePath(file)}`;

declare global {
  interface CallOps {
    /** Hides the button; of the older build alone. */
    readonly(set: JQuery, locked?: boolean): void;
  }
}
