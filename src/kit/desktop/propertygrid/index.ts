// Names and values in groups, each value with an editor of its own: a grid whose rows say how they are edited.
import $ from 'jquery';
import type { Row } from '../../../data/records';
import { call, controlNamed, defineControl, optionsOf, start } from '../control';
import type { EditorChoice, GridColumn, GridOptions, GridView } from '../grid';
import '../grid';

/** One property. */
export interface Property extends Row {
  name?: string;
  value?: unknown;
  group?: string;
  editor?: string | EditorChoice;
}

export interface PropertyOptions extends GridOptions {
  /** In place of the kit's own two columns, `name` and `value`. */
  columns?: GridColumn[];
  showGroup?: boolean;
}

const COLUMNS: GridColumn[] = [
  { field: 'name', title: 'Name', width: 120 },
  { field: 'value', title: 'Value', width: 160 },
];

/** Only values are edited, each as its row says. */
const viewOf = ({ showGroup = true }: PropertyOptions): GridView => ({
  ...(showGroup && { group: (row) => `${(row as Property).group ?? ''}` }),
  editor: ({ field }, row) => (field === 'value' ? (row as Property).editor : undefined),
});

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
  /** The groups by name; folding one hides its rows. */
  groups: (set: JQuery): string[] => [...new Set(call('datagrid', set, 'getRows').map((row) => `${(row as Property).group ?? ''}`))],
};

defineControl<PropertyOptions>('propertygrid', {
  show(element, options) {
    own.add(element);
    element.classList.add('propertygrid');
    const { columns = COLUMNS, fitColumns = true, showHeader = false } = options;
    start('datagrid', element, { ...options, columns, fitColumns, showHeader, view: viewOf(options) });
  },
  methods: { ...controlNamed('datagrid')?.methods, ...methods }, // it is a grid
});

declare module '../control' {
  interface Controls {
    propertygrid: typeof methods & Controls['datagrid'];
  }
}
