// The columns in which column definitions are edited.
import type { FieldEditor } from '../../data/properties/fieldEditors';
import { caption } from '../../designer/support/words';
import type { EditorChoice, GridColumn } from '../../kit/desktop/grid';
import { tickedFor } from './cells';

/**
 * Both number columns below share this one object, so a change to it reaches the two of them; a
 * precision of 0 leaves no decimals.
 */
const wholeNumber: EditorChoice = { type: 'numberbox', options: { precision: 0 } };
/**
 * `textField` points at the property that holds the entry itself, so 'None' becomes `{ value:
 * 'None' }` and is shown as that word. With `editable` off, the user picks from the list and can't
 * type another.
 */
const choice = (...entries: string[]): EditorChoice => ({
  type: 'combobox',
  options: { editable: false, textField: 'value', data: entries.map((value) => ({ value })) },
});

/** Those that suit all kinds of pages. */
const EDITORS: Record<Exclude<FieldEditor, 'numberbox' | 'combogrid'>, string> = {
  textbox: 'TextBox',
  combobox: 'ComboBox',
  refval: 'Refval',
  datebox: 'DateBox',
  checkbox: 'CheckBox',
};

/** Captions in the server's languages, named as those who read them do. */
const LANGUAGES = ['English', '中文(繁体)', '中文(简体)', '中文(香港)', '日本語', '한국어'];

/**
 * A function, so that the caption is looked up at each call and not once when the module loads.
 */
export const frozenColumns = (): GridColumn[] => [
  { field: 'FIELD_NAME', title: caption('column'), width: 150, editor: { type: 'text', options: { required: true } } },
];

/**
 * A language's place in `LANGUAGES` makes its field: index 0 gives CAPTION1, index 5 CAPTION6, so
 * reordering that list would put stored captions under other languages. In CHECK_NULL the
 * formatter and the checkbox must agree on 'Y', or ticked rows would show as unticked.
 */
export const columns = (): GridColumn[] => [
  { field: 'CAPTION', title: caption('caption'), width: 150, editor: 'text' },
  { field: 'SEQ', title: caption('sort'), width: 100, editor: wholeNumber },
  { field: 'DEFAULT_VALUE', title: caption('defaultValue'), width: 100, editor: 'text' },
  {
    field: 'CHECK_NULL',
    title: caption('checkNull'),
    width: 100,
    alignment: 'center',
    formatter: tickedFor('Y'),
    editor: { type: 'checkbox', options: { on: 'Y', off: 'N' } },
  },
  { field: 'FIELD_LENGTH', title: caption('column', 'length'), width: 130, editor: wholeNumber },
  { field: 'NEEDBOX', title: caption('editor'), width: 110, editor: choice(...Object.values(EDITORS)) },
  { field: 'QUERYMODE', title: caption('query', 'mode'), width: 110, editor: choice('None', 'Normal', 'Range') },
  ...LANGUAGES.map((title, i): GridColumn => ({ field: `CAPTION${i + 1}`, title, width: 100, editor: 'text' })),
];
