// The app's pages, as their authors meet them. What is said of an option, an operation or a rule stands where that does.
import type { ComboboxOptions } from '../controls/combobox';
import type { MoveOptions } from '../core/datagrid/moveDialog';
import type { FormulaOptions } from '../core/fieldonblur';
import type { WhereItem } from '../data/records';
import type { Told } from './told';

/** A class makes an element a control, and its `data-options` configure it. */
export interface Controls {
  /** A drop-down list: `<select class="form-control bootstrap-combobox" name="CITY" data-options="…">`. */
  combobox: Told<ComboboxOptions, Pick<ComboboxOps, 'load' | 'setWhere'>>;
  /** Fields that are computed from others: `<div class="bootstrap-fieldonblur" data-options="…">`. */
  fieldonblur: Told<FormulaOptions, Pick<FormulaOps, 'trigger'>>;
  /** A dialog in which rows of another source are chosen and added to a grid. */
  clientmove: Told<MoveOptions, Pick<MoveOps, 'openMove'>>;
}

export interface Records {
  /** One of the conditions that rows must meet. */
  condition: WhereItem;
}
