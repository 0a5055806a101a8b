// Names and values in groups, each value with an editor of its own: a grid whose rows say how they are edited.
import $ from 'jquery';
import type { PropertyRow } from '../../../data/properties/rows';
import { call, controlNamed, defineControl, optionsOf, start } from '../control';
import type { Answer, GridColumn, GridOptions, GridView, RowPlace } from '../grid';
import '../grid';
import { isFolded, letFold } from './folding';

export interface PropertyOptions extends GridOptions {
  /** The columns as a list, in place of `name` and `value`. */
  columns?: GridColumn[];
  /** `false` leaves out the names over the groups. */
  showGroup?: boolean;
}

const COLUMNS: GridColumn[] = [
  { field: 'name', title: 'Name', width: 140 },
  { field: 'value', title: 'Value', width: 140 },
];

const groupOf = ({ group }: { group?: unknown }): string => `${group ?? ''}`;

/** Only values are edited, each as its row says. */
const viewOf = (element: HTMLElement, { showGroup = true }: PropertyOptions): GridView => ({
  ...(showGroup && { group: groupOf, isFolded: (group) => isFolded(element, group) }),
  editor: ({ field }, row) => (field === 'value' ? (row as PropertyRow).editor : undefined),
});

/** Rows of a group stand together, and find their names again: the next rows are shown where the same properties of the former ones were. */
function asAnswer(given: Answer): Answer {
  const { rows = [], ...others } = Array.isArray(given) ? { rows: given } : given;
  const groups = [...new Set(rows.map(groupOf))];
  return { ...others, rows: groups.flatMap((group) => rows.filter((row) => groupOf(row) === group)), keys: 'name' };
}

/** Opens the value of a row. An editor with a window of its own leaves the row as soon as that is open. */
function edit(grid: JQuery | Element, { index }: RowPlace): boolean {
  if (!(call('datagrid', grid, 'getRows')[index] as PropertyRow | undefined)?.editor) return false;
  call('datagrid', grid, 'beginEdit', { index, field: 'value' });
  if (call('datagrid', grid, 'getEditor', 'value')?.type.opens) call('datagrid', grid, 'endEdit');
  return true;
}

/** A press on a value: it ticks a box and opens a list, as it does where these stand by themselves. */
function press(grid: Element, index: number): void {
  if (!edit(grid, { index })) return;
  const { cell } = call('datagrid', grid, 'getEditor', 'value') ?? {};
  const box = cell?.querySelector<HTMLElement>('[type=checkbox]');
  (box ?? cell?.querySelector<HTMLElement>('[role=combobox]'))?.click();
  if (box) call('datagrid', grid, 'endEdit');
}

const own = new WeakSet<Element>();

/** A press beside the grid and the lists of its editors ends the edit. */
$(document).on('pointerdown', ({ target }) => {
  for (const grid of $('.datagrid-main.propertygrid').get()) {
    const isWithin =
      (target as unknown as Element).closest('.popup, dialog') !== grid.closest('dialog') ||
      $(grid)
        .closest('.datagrid')
        .has(target as never).length > 0;
    if (own.has(grid) && !isWithin) call('datagrid', grid, 'endEdit');
  }
});

const methods = {
  options: (set: JQuery): PropertyOptions => optionsOf<PropertyOptions>(set, 'propertygrid') ?? {},
  /** Edits the value of the row at this position. */
  editValue: (set: JQuery, index: number): void => void edit(set, { index }),
  /** Shows other properties. */
  loadData: (set: JQuery, rows: Answer): void => call('datagrid', set, 'loadData', asAnswer(rows)),
};

defineControl<PropertyOptions>('propertygrid', {
  show(element, options) {
    if (!own.has(element)) letFold(element);
    own.add(element);
    element.classList.add('propertygrid');
    const { fitColumns = true, showHeader = false, data } = options;
    start('datagrid', element, {
      onClickCell: (index: number, field: string) => void (field === 'value' && press(element, index)),
      ...options,
      fitColumns,
      showHeader,
      view: viewOf(element, options),
      steps: { edit: (place: RowPlace) => edit(element, place), ...options.steps },
      ...(data && { data: asAnswer(data) }),
    });
  },
  methods: { ...controlNamed('datagrid')?.methods, ...methods }, // it is a grid
  defaults: { columns: COLUMNS },
});

type Methods = typeof methods;

/** A family adds its own operations here. */
export interface PropertyOperations extends Methods {}

declare module '../control' {
  interface Controls {
    propertygrid: PropertyOperations & Omit<Controls['datagrid'], keyof PropertyOperations>;
  }
}
