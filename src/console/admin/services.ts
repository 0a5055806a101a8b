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

/** What the dialog begins with. */
const begun = (name: ServiceName): Row => held(name) ?? SERVICES[name].fresh;

const isChanged = (name: ServiceName, dialog: JQuery): boolean =>
  isTyped(dialog) ||
  encrypted(dialog)
    .get()
    .some((box) => (box as HTMLInputElement).checked !== (begun(name).ssl === true));

export function openService(name: ServiceName): void {
  const dialog = $(SERVICES[name].dialog);
  Object.assign(stateOf(dialog), { status: 'inserted' });
  showRecord(dialog, begun(name));
  encrypted(dialog).prop('checked', begun(name).ssl === true);
  askBeforeClose(dialog, () => isChanged(name, dialog));
  call('dialog', dialog, 'open');
}

export function submitService(name: ServiceName, dialog: JQuery): void {
  checkForm(dialog, (fields) => {
    const ssl = encrypted(dialog);
    const settings = { ...fields, ...(ssl.length && { ssl: ssl.prop('checked') as boolean }) };
    if (!fields[SERVICES[name].field]) hold(name, null);
    else if (isChanged(name, dialog)) hold(name, settings);
    askBeforeClose(dialog, () => false);
    call('dialog', dialog, 'close');
  });
}
