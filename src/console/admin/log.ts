// What the server has noted of its requests, and what it is to note.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row } from '../../data/records';
import { call } from '../../kit/desktop/control';
import { askBeforeClose } from './asking';
import { checkForm, fillRecord, isTyped, stateOf } from './form';
import { runQuery } from './grid';
import { dialog } from './tree';
import { ifSettingsRead, readSettings, saveSettings } from './whole';

const form = (): JQuery => $('#formLog');

/**
 * A type without an entry here, such as 2, gets a cell without an icon.
 */
const ICONS: Record<string, string | undefined> = { 0: 'icon-info', 1: 'icon-warning', 3: 'icon-no' };
const STYLES: Record<string, string | undefined> = { 0: 'System', 1: 'Provider', 2: 'CallMethod', 3: 'UserDefine', 4: 'Email' };

/** A date and time as the server writes it, to be read. */
export const formatDatetime = (value: unknown): string => escapeText(value).replace('T', ' ');

/**
 * Runs after a read and again after a save, so that the form then shows what the server has stored
 * and not what was typed.
 */
function showSettings(settings: Row): void {
  Object.assign(stateOf(form()), { status: 'updated' });
  fillRecord(form(), settings);
}

export const log = {
  formatLogType: (value: unknown): string => `<div style="height:21px" class="${ICONS[`${value}`] ?? ''}"></div>`,
  // A number without a name is shown as it came: 2 gives CallMethod, 7 stays 7.
  formatLogStyle: (value: unknown): string => escapeText(STYLES[`${value}`] ?? value),
  formatDatetime,

  loadLogConfig(): void {
    askBeforeClose(dialog(), () => isTyped(form()));
    readSettings(form(), 'log', showSettings);
  },

  saveLogConfig(): void {
    ifSettingsRead(form(), () =>
      checkForm(form(), (data) => {
        const done = (stored: Row): void => {
          showSettings(stored);
          call('datagrid', $('#gridLog'), 'reload');
        };
        saveSettings(form(), 'log', data, done);
      }),
    );
  },

  // Passes '=' where runQuery would take '%': a row has to have just what was entered, so 'ann'
  // does not find 'anna'.
  queryForm: (queried: JQuery | Element, grid: JQuery | Element): void => runQuery($(queried as HTMLElement), $(grid as HTMLElement), '='),
};
