// A column of the data that a property belongs to.
import $ from 'jquery';
import { getPropertyValues, isSame, type PropertyRow, type PropertyValues } from '../../data/properties/rows';
import type { Row } from '../../data/records';
import { call } from '../../kit/desktop/control';
import type { GridEditor } from '../../kit/desktop/grid';
import { controlNamed, controlsOf, selectedControl, valuesOf } from '../properties/controls';
import { gridOf } from '../properties/grid';
import { asked, listEditor } from '../properties/list';
import type { EditorOptions } from '../properties/window';

interface Source {
  remoteName?: unknown;
  commandText?: unknown;
}

const valuesIn = (grid: JQuery | undefined): PropertyValues =>
  grid ? getPropertyValues(call('datagrid', grid, 'getRows') as PropertyRow[]) : {};

/** A table, or a command, that the window's own control names. */
function targetOf({ targetTable, targetRemoteName }: PropertyValues): Source {
  if (targetTable) return { commandText: `SELECT * FROM ${targetTable} WHERE 1=0` };
  return targetRemoteName ? { remoteName: targetRemoteName } : {};
}

/** The control whose rows those of a list belong to. A form goes by the list that opens it. */
function masterOf(designer: JQuery, { id, parentObject }: PropertyValues): PropertyValues {
  const lists = controlsOf(designer, ['datagrid'])
    .get()
    .map((list) => valuesOf($(list)));
  return valuesOf(controlNamed(designer, parentObject || lists.find(({ editForm }) => id && editForm === id)?.parentObject));
}

/**
 * From which data the columns are: those of the control itself, or of one that it is tied to. For what is defined in a window that is the data
 * named there, unless `source` is "parent", the control that all this belongs to, or "parentObject", the master of that one.
 */
function sourceOf({ source }: EditorOptions, grid: JQuery): Source {
  const designer = call('propertygrid', grid, 'designer');
  let values = valuesOf(selectedControl(designer));
  const definition = call('propertygrid', grid, 'editorPropertyGrid');
  const isOfMaster = source === 'parentObject';
  if (definition && !isOfMaster && (source !== 'parent' || values.remoteName))
    return { remoteName: (source === 'parent' ? values : valuesIn(definition)).remoteName };
  const command = `${source}Command`; // masterCommand, detailCommand
  const isOfDetail = source === 'master' || source === 'detail';
  if (isOfDetail && !values[command]) return {};
  if (source === 'target') return targetOf(valuesIn(call('propertygrid', grid, 'parentPropertyGrid')));
  const follow = (name: string): void => {
    const control = controlNamed(designer, values[name]);
    if (control.length) values = valuesOf(control);
  };
  follow('bindingObject');
  if (isOfMaster) values = masterOf(designer, values);
  const { remoteName } = values;
  for (const name of ['updatecomponent', 'tarncommand', ...(isOfDetail ? [command] : [])]) follow(name);
  const { commandText } = values;
  return { ...(remoteName ? { remoteName } : {}), ...(commandText ? { commandText } : {}) };
}

/** Takes a caption back when the edit in its grid was given up, or has ended with another column. */
const undo = new WeakMap<Element, () => void>();

const list = listEditor((options, grid) => {
  const rows = call('datagrid', grid, 'getRows') as PropertyRow[];
  const edited = rows[call('datagrid', grid, 'options').editIndex ?? -1];
  // A list that is sorted by a column keeps a title of its own.
  const title = options.titleField || (edited?.name === 'field' && 'title');
  const index = rows.findIndex(({ name }) => name === title);
  const given = rows[index]?.value;
  let written = given;
  /** The columns may come late: a title that has been typed meanwhile stays. */
  const setTitle = (value: unknown): void => {
    if (!isSame(call('datagrid', grid, 'getRows')[index]?.value, written)) return;
    call('datagrid', grid, 'updateRow', { index, row: { value } });
    written = value;
  };
  let former = edited?.value;
  return {
    ...asked({ type: 'schema', mode: 'getColumn', ...sourceOf(options, grid) }),
    valueField: 'value',
    textField: 'value',
    multiple: options.multiple === true,
    /** The caption of another column becomes the title of what is described here. */
    onSelect({ value, text }: Row) {
      if (text && index >= 0 && value !== former) {
        setTitle(text);
        undo.set(grid[0], () => `${edited?.value}`.split(',').includes(`${value}`) || setTitle(given));
      }
      former = value;
    },
  };
});

export const column: GridEditor = {
  ...list,
  destroy(field) {
    const [grid] = gridOf(field).get();
    const check = undo.get(grid);
    list.destroy?.(field);
    undo.delete(grid);
    if (check) queueMicrotask(check); // the row has its value by then
  },
};
