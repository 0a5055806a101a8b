// What the family adds to the kit's own fields: their lists may come from a remote name. In forms and in cells of grids alike.

import type { Options } from '../../data/options';
import { splitRemoteName } from '../../data/records';
import { contextOf, guard } from '../../kit/control/registry';
import { call, controlNamed, extendControl, optionsOf, start } from '../../kit/desktop/control';
import type { ComboOptions } from '../../kit/desktop/fields/combobox';
import type { TextOptions } from '../../kit/desktop/fields/frame';
import type { GridEditor } from '../../kit/desktop/grid';
import { editorNamed } from '../../kit/desktop/grid/editors';
import { serverAddress } from '../../platform/settings';

/** What a list takes besides, whose entries come from a source of the server's. */
export interface ListOptions extends ComboOptions {
  /** The server's source of the entries, as "module.command". All its rows are read, so keep it short. */
  remoteName?: string;
  /** Fixed entries in place of a `remoteName`: `[{value:'S',text:'Small'},{value:'L',text:'Large'}]`. */
  items?: { value: unknown; text: string }[];
}

export interface GridListOptions extends ListOptions {
  /** What the list shows: `[{field:'City',title:'City',width:120}]`, with the widths in pixels. Without it the `idField` and the `textField`. */
  columns?: ComboOptions['columns'];
  /** The same as `columns`. */
  cols?: ComboOptions['columns'];
  /** The heading of the `idField`; its name without it. */
  idTitle?: string;
  /** The heading of the `textField`; its name without it. */
  textTitle?: string;
}

export interface TextboxOptions extends TextOptions {
  /** The user has left the field. `this` is the input in which he types; in a cell of a grid the editor, for `$(this).textbox('getValue')`. */
  onBlur?(this: JQuery): void;
}

/** Where a list is read when it has a remote name. */
function addressOf(remoteName: string): Partial<ComboOptions> {
  const { module, command } = splitRemoteName(remoteName);
  return { url: serverAddress('../main'), queryParams: { mode: 'getDataset', module, command, total: false } };
}

const WIDTH = 120;

const LISTS: Record<string, (options: GridListOptions) => Partial<GridListOptions>> = {
  combobox({ remoteName, items }) {
    if (remoteName) return addressOf(remoteName);
    return items ? { valueField: 'value', textField: 'text', data: items as never } : {};
  },
  combogrid({ remoteName, columns = [], cols = columns, idField = '', idTitle, textField = '', textTitle }) {
    if (!remoteName) return {};
    const usual = [
      { field: idField, title: idTitle ?? idField, width: WIDTH },
      { field: textField, title: textTitle ?? textField, width: WIDTH },
    ];
    return { ...addressOf(remoteName), columns: cols.length ? cols : usual };
  },
};

for (const type of ['combobox', 'combogrid'] as const)
  extendControl(type, {
    init(set: JQuery): void {
      for (const source of set.get()) start(type, source, LISTS[type](optionsOf<ListOptions>(source, type) ?? {}));
    },
  });

/** The page hears when the user leaves the field. */
function tellLeaving(source: Element, onBlur: unknown, receiver = call('textbox', source, 'textbox')[0]): void {
  if (typeof onBlur !== 'function') return;
  call('textbox', source, 'textbox').on('blur', () => {
    guard('textbox onBlur', source, () => onBlur.call(contextOf(receiver)), undefined);
  });
}

extendControl('textbox', {
  init: (set: JQuery): void => set.get().forEach((source) => void tellLeaving(source, optionsOf(source, 'textbox')?.onBlur)),
});

/** Editors of cells are the same fields; some have names of their own there. */
const EDITORS: Record<string, string> = {
  textbox: 'textbox',
  combobox: 'combobox',
  combogrid: 'combogrid',
  datebox: 'datepicker',
  refval: 'refval',
  options: 'selectoptions',
};

function editorOf(type: string): GridEditor {
  const own = (): GridEditor => editorNamed(type, {});
  return {
    init(cell, options: Options) {
      const element = own().init(cell, { ...options, ...LISTS[type]?.(options as ListOptions) });
      if (type === 'textbox') tellLeaving(element[0], options.onBlur, element[0]);
      return element;
    },
    getValue: (element) => own().getValue(element),
    setValue: (element, value) => own().setValue(element, value),
    destroy: (element) => own().destroy?.(element),
    resize: (element, width) => own().resize?.(element, width),
    check: (element) => own().check?.(element),
    pending: (element) => own().pending?.(element),
  };
}

const editors = controlNamed('datagrid')?.defaults.editors as Record<string, GridEditor>;
for (const [name, type] of Object.entries(EDITORS)) editors[name] = editorOf(type);
