// Fields computed by formulas: a control bound to one form or grid that computes again whenever a field of it changes.
import $ from 'jquery';
import { type Beside, type FormulaField, formulasWith, recompute } from '../data/formulas';
import type { Row } from '../data/records';
import { begin, type Control, createObj, optionsOf, report } from '../kit/control/registry';
import { typingIn } from '../kit/typing';
import { isEditable } from './datagrid/cellEditor';
import { writeEditor } from './datagrid/editing';
import { gridOf } from './datagrid/grid';
import { isUnread } from './datagrid/unread';
import { markerOf } from './family';

export interface FormulaOptions {
  /** The id of the form or grid whose fields the formulas read and write; for a grid, those of the row in edit, and only columns with an editor take results. */
  bindingObject?: string;
  /** The formulas, in their order: each can use the results of those before it. `[{targetField:'AMOUNT',expression:'QUANTITY*PRICE'}]` */
  columns?: FormulaField[];
}

const byId = (id = ''): JQuery => $(document.getElementById(id) ?? []);
const isGrid = (element: JQuery): boolean => element.is(markerOf('datagrid'));

/** A result may come while the user is typing in its field, when a lookup before it was late: what is being typed stays. */
function write(bound: JQuery, field: string, value: unknown): void {
  const typed = typingIn(bound);
  const grid = isGrid(bound) ? gridOf(bound) : undefined;
  if (!grid) {
    const targets = bound.find('[name]').filter((_, element) => element.getAttribute('name') === field && element !== typed);
    targets.setValue(value);
  } else if (typed?.closest('td')?.dataset.field !== field) writeEditor(grid, field, value);
}

/** The row as its fields stand now. What a cell shows without an editor, such as a key, counts as well. */
const rowOf = (bound: JQuery): Row =>
  isGrid(bound) ? { ...gridOf(bound)?.edit?.row, ...bound.datagrid('getRow') } : (bound.form('getRow') ?? {});

function trigger(element: HTMLElement, field: string, { own, row }: Partial<Beside> = {}): void {
  const { bindingObject, columns = [] } = methods.options($(element));
  const bound = byId(bindingObject);
  const takesResult = (target: string): boolean =>
    isGrid(bound)
      ? !!gridOf(bound)?.columns.some((column) => column.field === target && isEditable(column))
      : bound.find('[name]').filter((_, element) => element.getAttribute('name') === target).length > 0;
  recompute(own ? formulasWith(columns, own) : columns, field, {
    row: () => row ?? rowOf(bound),
    totalOf(id) {
      const grid = gridOf(byId(id));
      if (!grid || !isUnread(grid)) return byId(id).datagrid('getTotal') ?? {};
      grid.awaited = true;
      return undefined;
    },
    write(target, value) {
      if (!row) write(bound, target, value);
      else if (takesResult(target)) row[target] = value;
    },
    failed(error) {
      report('fieldonblur', element, error);
      $.showError({ responseText: error instanceof Error ? error.message : `${error}` });
    },
  });
}

const methods = {
  options: (set: JQuery): FormulaOptions => optionsOf<FormulaOptions>(set, 'fieldonblur'),
  init(set: JQuery, given?: FormulaOptions): void {
    for (const element of set.get()) begin<FormulaOptions>(element, 'fieldonblur', given);
  },
  /** Computes the formulas that use this field, which has just changed. */
  trigger(set: JQuery, field: string, beside?: Beside): void {
    for (const element of set.get()) trigger(element, field, beside);
  },
};

$.fn.fieldonblur = createObj('fieldonblur', { methods });
type Formulas = typeof methods;

declare global {
  interface FormulaOps extends Formulas {}
  interface JQuery {
    fieldonblur: Control<FormulaOps, FormulaOptions>;
  }
}
