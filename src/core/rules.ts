// The default-value rules of the app's own pages. Some look at the grid for which a row is made.
import $ from 'jquery';
import type { Row } from '../data/records';
import type { RowSetState } from '../data/rowset';
import { nextNumber, sharedDefaults } from '../data/rules/defaults';
import { countedRows } from './counted';
import { markerOf } from './family';
import { context, installRules, rulePage } from './ruleTables';

/** What the rules ask of a grid and a form. */
type Ask = (operation: string) => unknown;
const ask = (set: JQuery, type: 'datagrid' | 'form', operation: string): unknown =>
  ((set as unknown as Record<string, Ask | undefined>)[type] as Ask | undefined)?.call(set, operation);

const currentGrid = (): JQuery | undefined => {
  const grid = $((context().datagrid ?? []) as JQuery);
  return grid.length ? grid : undefined;
};

function parentMember(field: string): unknown {
  const parentObject = (ask(currentGrid() ?? $(), 'datagrid', 'options') as { parentObject?: string } | undefined)?.parentObject;
  const parent = $(document.getElementById(parentObject ?? '') ?? []);
  return parent.is(markerOf('form')) ? (ask(parent, 'form', 'getRow') as Row | undefined)?.[field] : undefined;
}

const rules = {
  ...sharedDefaults(rulePage),
  /** The number after the highest in a field of the grid's rows, with its digits, its first number and its step: `autoseq['LINE_NO',3,1,1]`. */
  autoseq(args: unknown[]) {
    const grid = currentGrid();
    const shown = grid && ((ask(grid, 'datagrid', 'getRows') as Row[] | undefined) ?? []);
    return shown && nextNumber(countedRows(shown, (ask(grid, 'datagrid', 'options') ?? {}) as RowSetState, `${args[0]}`), args);
  },
  /** A field of the form whose details the new row belongs to: `parent['CUSTOMER_ID']`. */
  parent: ([field]: unknown[]) => parentMember(`${field}`),
};

export type PageRules = typeof rules;

installRules(rules, ['function']);
