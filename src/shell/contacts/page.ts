// The address-book page: it searches the copy on the phone, which the main page around it keeps.
import $ from 'jquery';
import { getErrorMessage } from '../../data/answers';
import { containsText } from '../../data/conditions';
import { escapeText, messageMarkup } from '../../data/markup';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { isEmulator, isOnline } from '../../platform/phone';
import { callWindow, memberOf } from '../../platform/windows';
import { fillCaptions } from '../captions';
import { lastUpdate, readChanges } from './read';

const grid = (): JQuery => $('#dgMaster');
const typed = (): string => `${$('#dgMasterqueryObj_DISPLAYNAME').val() ?? ''}`;
const search = (value: string): void => void callWindow('parent', 'selectRecords', value, grid());

let lastSearched = '';

fillCaptions();

/** Enter searches for any text, typing for one of three letters and more; the same text is searched for once. */
function searchTyped({ key }: JQuery.KeyUpEvent): void {
  const value = typed();
  const entered = key === 'Enter';
  if (entered ? !value : value.length < 3) return;
  const leave = (): void => void (entered && $('.form-query').trigger('focus')); // the phone's keyboard goes
  leave();
  if (value === lastSearched) return;
  lastSearched = value;
  window.setTimeout(() => {
    leave();
    search(value);
  });
}

/** A desktop emulator has no copy, so there the server's rows are searched. */
function searchServer(value: string): void {
  const where = value && containsText(['DISPLAYNAME', 'TELEPHONENUMBER'], value);
  grid().datagrid('setWhere', encodeURIComponent(where));
}

function dgMasterOnQuery(): false {
  const value = typed().trim();
  if (isEmulator()) searchServer(value);
  else if (value) search(value);
  else window.alert(text('EnterNameOrExtension'));
  return false;
}

const isWriting = (): boolean => memberOf('parent', 'setRowCount') !== 0;

/** The read at the main page's start may have failed. */
function readFirst(): void {
  if (!lastUpdate() && !isWriting()) callWindow('parent', 'checkContact');
}

function update(): void {
  if (!isOnline()) {
    window.alert(text('LostInternetConnection'));
    return;
  }
  if (!lastUpdate() || isWriting()) {
    readFirst();
    window.alert(`${text('AddressBook')}: ${text('loading')}`);
    return;
  }
  const button = $('#button-update').prop('disabled', true);
  readChanges({
    success(rows) {
      for (const row of rows) callWindow('parent', 'setRecords', row, rows.length);
      if (!rows.length) window.setTimeout(() => window.alert(text('noNewContacts')));
    },
    failure({ responseText }) {
      if (responseText) $(document.body).html(messageMarkup(getErrorMessage(responseText)));
      else window.alert(text('LostInternetConnection'));
    },
    completion: () => void button.prop('disabled', false),
  });
}

/** Only the outermost window's links reach the phone's own apps everywhere. */
const link = (scheme: string, value: unknown): string => `<a href="${scheme}:${escapeText(value)}" target="_top">${escapeText(value)}</a>`;

Object.assign(window, {
  dgMasterOnBeforeLoad: isOnline,
  dgMasterOnLoad: () => undefined,
  dgMasterOnQuery,
  FormatScriptTel: (value: unknown) => link('tel', value),
  // the server's own rows have the address under another name
  FormatScriptMail: (value: unknown, row?: Row) => link('mailto', value || row?.EMAIL),
});

$(() => {
  memberOf('parent', 'db'); // opens, unless it stands already, while the user types
  readFirst();
  const field = $('#dgMasterqueryObj_DISPLAYNAME').on('keyup', searchTyped);
  field.on('keydown', (event) => void (event.key === 'Enter' && event.preventDefault())); // it searches when it is let go
  $('#button-update').on('click', update);
});
