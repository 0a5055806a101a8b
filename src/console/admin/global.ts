// The settings of the whole server. The page holds them until they are saved together; a new key pair alone is in force at once.
import $ from 'jquery';
import { fill } from '../../data/recordform/filled';
import type { Row } from '../../data/records';
import { addRow, editRow, endEditing, holdsChanges, removeRow } from '../../designer/support/editing';
import { askServer as ask } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { call } from '../../kit/desktop/control';
import { fieldsOf } from '../../kit/desktop/fields/form';
import { alert } from '../../kit/desktop/messages';
import { design } from '../page/design';
import { askBeforeClose } from './asking';
import { checkForm, fillRecord, isTyped, stateOf } from './form';
import { questionOf } from './grid';
import { areServicesChanged, mapTypes, openService, readServices, type Services, showServices, submitService } from './services';
import { dialog } from './tree';
import { ifSettingsRead, readSettings, saveSettings } from './whole';

interface Settings extends Services {
  routes?: Row[];
  nonlogons?: Row[];
  [field: string]: unknown;
}

/** The lists among the settings: each with its grid, and the columns without which a row says nothing. */
const LISTS = {
  routes: { grid: '#gridRoute', columns: ['name', 'url'] },
  nonlogons: { grid: '#gridNonlogon', columns: ['url', 'database', 'solution'] },
};

/**
 * There are 64 signs, and 256 is a multiple of 64, so a random byte taken modulo the length hits
 * each sign equally often: 200 % 64 is 8, which gives I. With 60 signs the first 16 would come up
 * more often than the rest.
 */
const KEY_SIGNS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+=';

/** Where developers get the key of a map service. */
const KEY_PAGES: Record<string, string | undefined> = {
  google: 'https://console.cloud.google.com/google/maps-apis/credentials',
  baidu: 'https://lbsyun.baidu.com/apiconsole/key',
  qq: 'https://lbs.qq.com/dev/console/application/mine',
  amap: 'https://console.amap.com/dev/key/app',
};

const form = (): JQuery => $('#formGlobal');
const set = (element: JQuery | Element): JQuery => $(element as HTMLElement);
/**
 * Edits live in three places: the form's fields, the services and the two grids. A new place for
 * edits has to be asked here too, or closing the dialog loses them without a question.
 */
const isUnsaved = (): boolean => isTyped(form()) || areServicesChanged() || Object.values(LISTS).some(({ grid }) => holdsChanges($(grid)));

/** The key that the console's log-on encrypts with; here it is only shown. */
function showPublicKey(): void {
  const field = fieldsOf(form()).find(({ element }) => element.id === 'publicKey');
  if (field) fill(field.element, field, $('#_PUBLICKEY').val());
}

function show(settings: Settings): void {
  Object.assign(stateOf(form()), { status: 'updated' });
  fillRecord(form(), settings);
  // Comes after fillRecord, so that the field ends with the key from the page, whatever the
  // settings brought for it.
  showPublicKey();
  if (settings.routes) call('datagrid', $('#gridRoute'), 'loadData', settings.routes);
  if (settings.nonlogons) call('datagrid', $('#gridNonlogon'), 'loadData', settings.nonlogons);
  showServices(settings);
}

/**
 * A column counts as empty when it is null, undefined or ''; 0 and blanks count as filled. A route
 * with the name 'a' and the url '' is left out of the save without a word, though it stays in the
 * grid.
 */
const wholeRows = ({ grid, columns }: { grid: string; columns: string[] }): Row[] =>
  call('datagrid', $(grid), 'getRows').filter((row) => columns.every((column) => `${row[column] ?? ''}` !== ''));

function save(fields: Row): void {
  const data: Settings = { ...fields, routes: wholeRows(LISTS.routes), nonlogons: wholeRows(LISTS.nonlogons), ...readServices() };
  const done = (): void => {
    // Nothing here accepts the grids' changes, so isUnsaved could still say yes after a good save.
    // The check is replaced before closing, or the user would be asked about settings that are
    // stored.
    askBeforeClose(dialog(), () => false);
    design.closeDialog();
  };
  saveSettings(dialog().children(), 'global', data, done);
}

export const global = {
  mapTypes,

  loadGlobalConfig(): void {
    askBeforeClose(dialog(), isUnsaved);
    readSettings(dialog().children(), 'global', show);
  },

  saveGlobalConfig(): void {
    const { routes, nonlogons } = LISTS;
    const saveAll = (): void => checkForm(form(), save);
    // A row still being edited has to be ended first, because save() takes the grids' rows as they
    // are then. Each step runs from the callback of the one before: routes, nonlogons, form check,
    // save.
    ifSettingsRead(dialog().children(), () => endEditing($(routes.grid), () => endEditing($(nonlogons.grid), saveAll)));
  },

  changeSecurityKey(): void {
    const done = (key: string): void => {
      // showPublicKey reads this field, so the new key has to be in it first.
      $('#_PUBLICKEY').val(key);
      showPublicKey();
      void alert(questionOf('refresh', 'success'));
    };
    ask({ type: 'global', mode: 'changeKey', bit: 1024 }, { progress: 'saving', done, failed: tellUnsaved });
  },

  changeLogonKey(): void {
    const random = crypto.getRandomValues(new Uint8Array(16));
    // The new key only goes into the box; it reaches the server with saveGlobalConfig.
    call('textbox', $('#logonKey'), 'setValue', Array.from(random, (byte) => KEY_SIGNS[byte % KEY_SIGNS.length]).join(''));
  },

  insertGrid: (grid: JQuery | Element): void => addRow(set(grid), () => ({})),
  deleteGrid: (grid: JQuery | Element): void => void removeRow(set(grid)),
  onClickRow: editRow,

  onEmailClickButton: (): void => openService('email'),
  submitEmail: (edited: JQuery | Element): void => submitService('email', set(edited)),
  onMapClickButton: (): void => openService('map'),
  submitMap: (edited: JQuery | Element): void => submitService('map', set(edited)),

  registerMapKey(): void {
    const address = KEY_PAGES[call('combobox', $('#editMap_type'), 'getValue')];
    if (address) window.open(address, '_blank', 'noopener');
  },
};
