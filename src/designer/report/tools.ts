// What the tools of the toolbox bring to a report.
import { cellAt, showsHead } from '../../data/report/tables';
import type { Cell, ReportControl } from '../../data/report/types';
import { designerOf } from '../shell/state';
import type { ToolNode } from '../shell/types';
import { run } from '../support/designers';
import type { CanvasPlace, ReportCanvas } from './canvas';
import { controlOf, elementOf, tableAt } from './draw';
import { fieldNodes } from './fields';

/**
 * A place without `left` is a cell, and one with it, even 0, is a free spot on a band. Fields need
 * a cell: on a free spot neither `field` nor `fieldAll` matches a branch, so nothing is added.
 */
export function useTool({ set }: ReportCanvas, node: ToolNode, place: CanvasPlace): void {
  const { type = '', category } = node.attributes ?? {};
  const isFree = place.left !== undefined;
  // The document is set only once a read has succeeded, so until then tools bring nothing.
  if (!designerOf(set).document) return;
  if (type === 'variable') run(set, 'addVariable', { node, ...place });
  else if (type !== 'field' && type !== 'fieldAll') run(set, 'addNewControl', { icon: node.iconCls, category, type, ...place });
  else if (!isFree && type === 'field') run(set, 'addField', { node, ...place });
  else if (!isFree) run(set, 'addFields', { nodes: fieldNodes(set), ...place });
}

/**
 * Gaps before the last filled place are passed over: filled, empty, filled gives 3, and nothing
 * filled gives 0.
 */
const afterLast = (isFilled: readonly unknown[]): number => Math.max(0, ...isFilled.map((filled, i) => (filled ? i + 1 : 0)));

/** The next free cell: fields go on to the right below a head, and downwards without one. */
function nextCell({ table, properties }: ReportControl): Cell | undefined {
  if (!table) return undefined;
  const { body } = table;
  // Only the first body row counts here.
  if (showsHead(properties.values())) return cellAt(table, 'body', 0, afterLast(body[0].map(({ control }) => control)));
  // One control in any column makes the whole row count as filled; the next one goes to column 0.
  return cellAt(table, 'body', afterLast(body.map((row) => row.some(({ control }) => control))), 0);
}

/** Into the selected table, else below what stands on the band. */
export function addTool(canvas: ReportCanvas, node: ToolNode): void {
  const selected = canvas.selection.selected();
  const table = tableAt(selected);
  const isTable = node.attributes?.type === 'table';
  // A table tool never goes into a cell. It takes the way below, as does any tool when no cell is
  // found.
  const cell = table.length && !isTable ? nextCell(controlOf(table)) : undefined;
  if (cell) {
    canvas.draw(controlOf(table));
    useTool(canvas, node, { control: elementOf(cell) });
    return;
  }
  const surface = canvas.surfaces[isTable ? 'body' : canvas.bandOf(selected)];
  const bottoms = surface
    .children()
    .get()
    .map((item) => item.offsetTop + item.offsetHeight);
  // Rounded up to the next multiple of 10: bottoms at 18 and 43 give 50, one at 40 stays at 40,
  // and an empty band gives 0.
  useTool(canvas, node, { control: surface, left: 0, top: Math.ceil(Math.max(0, ...bottoms) / 10) * 10 });
}
