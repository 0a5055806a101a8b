// What the designers add to the page kit's property grid.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import { editorOf, isSame, isTicked, type PropertyRow } from '../../data/properties/rows';
import { call, controlNamed, extendControl, start } from '../../kit/desktop/control';
import type { GridColumn, GridEditor } from '../../kit/desktop/grid';
import '../../kit/desktop/propertygrid';
import type { PropertyOptions } from '../../kit/desktop/propertygrid';
import { PADDING, widthOf } from '../support/widths';

/** Marks every grid whose values have the designers' editors. */
const MARKER = 'designer-property';
/** Marks the editors' windows; their data `propertygrid` is the grid that opened them. */
export const WINDOW = 'property-window';

/** The names can be read whole; the values have the rest. */
function fitNames(grid: JQuery): void {
  const style = getComputedStyle(grid[0]);
  const widths = call('datagrid', grid, 'getRows').map(({ name }) => widthOf(`${name}`, style, 400));
  grid[0].style.setProperty('--names', `${Math.ceil(Math.max(0, ...widths)) + PADDING}px`);
}

/** Shows a property grid that fills its place. */
export function showProperties(place: JQuery, options: PropertyOptions): JQuery {
  const grid = $('<table></table>').addClass(MARKER).appendTo(place);
  start('propertygrid', grid, { fit: true, border: false, onLoad: () => fitNames(grid), ...options });
  return grid;
}

/** The grid that a cell belongs to. */
export const gridOf = (cell: JQuery): JQuery => cell.closest('.datagrid-view').find(`.${MARKER}`).first();

interface Writing {
  /** From the table of editors; it says how the value is kept. */
  editor: GridEditor;
  value: unknown;
  /** The row that gets it, in place of the selected one. */
  row?: PropertyRow;
}

const windowOf = (set: JQuery): JQuery => set.first().closest(`.${WINDOW}`);

const methods = {
  /** The grid from which the window was opened that this one stands in. */
  parentPropertyGrid: (set: JQuery): JQuery | undefined => windowOf(set).data('propertygrid') as JQuery | undefined,
  /** The nearest grid, from this one outwards, in which a field editor or a rule is defined. */
  editorPropertyGrid(set: JQuery): JQuery | undefined {
    const parent = call('propertygrid', set, 'parentPropertyGrid');
    if (!parent) return undefined;
    return windowOf(set).data('editor') ? set.first() : call('propertygrid', parent, 'editorPropertyGrid');
  },
  /** The page designer or report designer that all this belongs to. */
  designer(set: JQuery): JQuery {
    const parent = call('propertygrid', set, 'parentPropertyGrid');
    return parent ? call('propertygrid', parent, 'designer') : set.first().closest('.tarn-designer, .tarn-report');
  },
  /** Enters a value as its editor would, which gets a cell without a window for it. */
  setValue(set: JQuery, { editor, value, row: given }: Writing): void {
    for (const grid of set.get()) {
      const row = given ?? (call('datagrid', grid, 'getSelected') as PropertyRow | undefined);
      const index = row ? call('datagrid', grid, 'getRows').indexOf(row) : -1;
      if (!row || index < 0) continue;
      const cell = editor.init($('<td></td>'), { ...editorOf(row).options, window: false });
      editor.setValue(cell, value);
      const entered = editor.getValue(cell);
      editor.destroy?.(cell);
      const changes = isSame(entered, row.value) ? {} : { value: entered };
      call('datagrid', grid, 'updateRow', { index, row: changes });
      call('datagrid', grid, 'options').onAfterEdit?.call($(grid), index, row, changes);
    }
  },
};

extendControl('propertygrid', methods);

interface Entry {
  value?: unknown;
  text?: unknown;
}

/** What the cell of a value says. */
export function shownValue(row: PropertyRow): string {
  const { type, options: { data, type: fixed } = {} } = editorOf(row);
  const { value } = row;
  const plain = `${value ?? ''}`;
  if (type === 'collection') return '(Collection)';
  if (type === 'html') return '(Html)';
  if (type === 'editorOption') return `${fixed || (value as Entry & { type?: string })?.type || ''}`;
  if ((type !== 'combobox' && type !== 'items') || !Array.isArray(data) || typeof data[0] !== 'object') return plain;
  const entry = (data as Entry[]).find((one) => `${one.value}` === plain);
  return entry ? `${entry.text ?? ''}` : plain;
}

const formatters: Record<string, GridColumn['formatter']> = {
  name(name, { tip }) {
    const shown = escapeText(name);
    return `<span class="designer-property-name" data-name="${shown}" title="${shown}${tip ? `: ${escapeText(tip)}` : ''}">${shown}</span>`;
  },
  value: (_value, row) =>
    editorOf(row as PropertyRow).type === 'checkbox'
      ? `<input type="checkbox" tabindex="-1" aria-label="${escapeText(row.name)}" style="margin:0;pointer-events:none"${isTicked(row as PropertyRow) ? ' checked' : ''}>`
      : escapeText(shownValue(row as PropertyRow)),
};

for (const column of (controlNamed('propertygrid')?.defaults.columns ?? []) as GridColumn[]) column.formatter = formatters[column.field];

type Added = typeof methods;

declare module '../../kit/desktop/propertygrid' {
  interface PropertyOperations extends Added {}
}
