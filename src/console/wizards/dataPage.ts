// A data page as the wizard writes it: a template whose grids and forms get the columns of a command and, for a second part, of its details.
import { type Control, getItem, type Part } from '../definition';
import { defaultColumn, formColumn, gridColumn, type PageColumn, queryColumns, validationColumn } from './columns';

interface Source {
  /** Of the page: client, bootstrap or semantic. */
  kind: string;
  remoteName: string;
  columns: readonly PageColumn[];
}

const addTo = (control: Control, list: 'columns' | 'queryColumns', columns: readonly object[]): void => {
  control[list] = [...((control[list] as object[] | undefined) ?? []), ...columns];
};

/** Fills one part of a page. */
export function fillPart(controls: Control[], part: Part, { kind, remoteName, columns }: Source): void {
  const form = getItem(controls, `df${part}`);
  const panel = getItem(controls, `dp${part}`);
  const grid = getItem(controls, `dg${part}`);
  if (form) {
    for (const control of [form, panel]) if (control) control.remoteName = remoteName;
    addTo(panel ?? form, 'columns', columns.filter((column) => column.form).map(formColumn));
  }
  if (grid) {
    grid.remoteName = remoteName;
    addTo(
      grid,
      'columns',
      columns.filter((column) => column.grid).map((column) => gridColumn(column, kind)),
    );
    addTo(grid, 'queryColumns', columns.flatMap(queryColumns));
  }
  const bindingObject = (panel ?? form)?.id ?? `dg${part}`;
  const defaults = columns.filter((column) => `${column.default ?? ''}` !== '').map(defaultColumn);
  const checks = columns.filter(({ validate }) => validate).map(validationColumn);
  if (defaults.length) controls.push({ id: `de${part}`, type: 'default', bindingObject, columns: defaults });
  if (checks.length) controls.push({ id: `va${part}`, type: 'validate', bindingObject, columns: checks });
}
