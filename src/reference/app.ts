// The app's pages, as their authors meet them. The build makes the reference, the advice in the browser's console and the designers' tips from
// these types: a sentence stands where its option or operation does.
import type { MoveOptions } from '../core/datagrid/moveDialog';
import type { ColumnOptions, GridOptions } from '../core/datagrid/types';
import type { FieldOptions, FormOptions } from '../core/form/types';
import type { Told } from './told';

/** A class makes an element a control, and `data-options` configures it: `<table class="bootstrap-datagrid" data-options="…">`. */
export interface Controls {
  /** A table of rows that are searched, edited, totalled and exported. */
  datagrid: Told<GridOptions, GridOps>;
  /** One row in fields, with the details below it. */
  form: Told<FormOptions, FormOps>;
  /** A dialog in which rows of another source are chosen and added to a grid. */
  clientmove: Told<MoveOptions, MoveOps>;
}

export interface Parts {
  /** A column: `<th data-options="…">`. */
  'datagrid column': ColumnOptions;
  /** A field: `<label class="form-field" data-options="…">`. */
  'form field': FieldOptions;
}
