// The mail account and the map service among the settings: a box shows each by its name and holds the rest, which a dialog changes.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { call } from '../../kit/desktop/control';
import { askBeforeClose } from './asking';
import { checkForm, isTyped, showRecord, stateOf } from './form';

/** The map services and what they are called. */
export const mapTypes: Record<string, string | undefined> = {
  google: 'Google Map',
  baidu: '百度地图',
  qq: '腾讯地图',
  amap: '高德地图',
};

interface Service {
  dialog: string;
  /** Without a value here there is no service. */
  field: string;
  /** What a new one begins with. */
  fresh: Row;
  nameOf(value: unknown): unknown;
}

const SERVICES = {
  email: { dialog: '#editEmail', field: 'host', fresh: { port: 25 }, nameOf: (host) => host },
  map: { dialog: '#editMap', field: 'type', fresh: {}, nameOf: (type) => mapTypes[`${type}`] ?? type },
} satisfies Record<string, Service>;

export type ServiceName = keyof typeof SERVICES;
/** Null after one was taken away, and missing where there never was any. */
export type Services = Partial<Record<ServiceName, Row | null>>;

const NAMES = Object.keys(SERVICES) as ServiceName[];
const boxOf = (name: ServiceName): JQuery => $(`#${name}`);
const held = (name: ServiceName): Row | null | undefined => boxOf(name).data('settings');

function hold(name: ServiceName, settings: Row | null): void {
  const { field, nameOf } = SERVICES[name];
  call('textbox', boxOf(name).data('settings', settings), 'setValue', settings ? nameOf(settings[field]) : '');
}

export const readServices = (): Services => Object.fromEntries(NAMES.map((name) => [name, held(name)]));

/** Shows them as they are stored; those that are missing stay. */
export function showServices(services: Services): void {
  for (const name of NAMES) {
    const settings = services[name];
    if (settings) hold(name, settings);
    boxOf(name).data('stored', held(name) ?? null);
  }
}

export const areServicesChanged = (): boolean => NAMES.some((name) => (held(name) ?? null) !== (boxOf(name).data('stored') ?? null));

/** The one box to tick in such a dialog. */
const encrypted = (dialog: JQuery): JQuery => dialog.find('input[type=checkbox][name=ssl]');

export function openService(name: ServiceName): void {
  const { dialog: id, fresh } = SERVICES[name];
  const dialog = $(id);
  const settings = held(name) ?? fresh;
  const ssl = (settings as Row).ssl === true;
  Object.assign(stateOf(dialog), { status: 'inserted' });
  showRecord(dialog, settings);
  encrypted(dialog).prop('checked', ssl);
  askBeforeClose(dialog, () => isTyped(dialog) || (ssl !== encrypted(dialog).prop('checked') && !!encrypted(dialog).length));
  call('dialog', dialog, 'open');
}

export function submitService(name: ServiceName, dialog: JQuery): void {
  checkForm(dialog, (fields) => {
    const ssl = encrypted(dialog);
    const settings = { ...fields, ...(ssl.length && { ssl: ssl.prop('checked') as boolean }) };
    hold(name, fields[SERVICES[name].field] ? settings : null);
    askBeforeClose(dialog, () => false);
    call('dialog', dialog, 'close');
  });
}
