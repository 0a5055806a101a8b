// A column of the data that a property belongs to.
import { getPropertyValues, type PropertyRow, type PropertyValues } from '../../data/properties/rows';
import type { Row } from '../../data/records';
import { call } from '../../kit/desktop/control';
import { controlNamed, selectedControl, valuesOf } from '../properties/controls';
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

/** From which data the columns are: those of the control itself, or of one that it is tied to. */
function sourceOf({ source }: EditorOptions, grid: JQuery): Source {
  const designer = call('propertygrid', grid, 'designer');
  let values = valuesOf(selectedControl(designer));
  const definition = call('propertygrid', grid, 'editorPropertyGrid');
  if (definition) return { remoteName: (source === 'parent' ? values : valuesIn(definition)).remoteName };
  const command = `${source}Command`; // masterCommand, detailCommand
  const isOfDetail = source === 'master' || source === 'detail';
  if (isOfDetail && !values[command]) return {};
  if (source === 'target') return targetOf(valuesIn(call('propertygrid', grid, 'parentPropertyGrid')));
  const follow = (name: string): void => {
    const control = controlNamed(designer, values[name]);
    if (control.length) values = valuesOf(control);
  };
  follow('bindingObject');
  const { remoteName } = values;
  for (const name of ['updatecomponent', 'tarncommand', ...(isOfDetail ? [command] : [])]) follow(name);
  const { commandText } = values;
  return { ...(remoteName ? { remoteName } : {}), ...(commandText ? { commandText } : {}) };
}

export const column = listEditor((options, grid) => {
  const rows = (): Row[] => call('datagrid', grid, 'getRows');
  let former = rows()[call('datagrid', grid, 'options').editIndex ?? -1]?.value;
  return {
    ...asked({ type: 'schema', mode: 'getColumn', ...sourceOf(options, grid) }),
    valueField: 'value',
    textField: 'value',
    multiple: options.multiple === true,
    /** The caption of another column becomes the title of what is described here. */
    onSelect({ value, text }: Row) {
      const name = options.titleField || 'title';
      const index = rows().findIndex((row) => row.name === name);
      if (text && index >= 0 && value !== former) call('datagrid', grid, 'updateRow', { index, row: { value: text } });
      former = value;
    },
  };
});
