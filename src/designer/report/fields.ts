// The fields of the selected table in the toolbox, and the labels that fields and variables become.
import type { PropertyRow } from '../../data/properties/rows';
import { addField, addFields, type DroppedField } from '../../data/report/fields';
import type { Cell, ReportControl } from '../../data/report/types';
import { call } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';
import { valuesOf } from '../properties/controls';
import { designerOf } from '../shell/state';
import type { ToolNode } from '../shell/types';
import { askServer } from '../support/request';
import { ownWords } from '../support/words';
import type { CanvasPlace, ReportCanvas } from './canvas';
import { cellOf, controlOf, elementOf, ITEM, tableAt } from './draw';

const FOLDER = 'FieldFolder';

const folderOf = (columns: readonly { value: string; text?: string }[]): TreeNode => {
  const node = (text: string, field: string, type: string): ToolNode => ({ text, iconCls: 'icon-column', attributes: { field, type } });
  const fields = columns.map(({ value, text }) => node(text || value, value, 'field'));
  // The '(*)' node comes before the columns and has a type of its own, so fieldNodes leaves it
  // out: two columns give three nodes here and two there.
  return { id: FOLDER, text: ownWords('Field'), state: 'open', children: [node('(*)', '', 'fieldAll'), ...fields] };
};

/** Whose fields were asked for last. */
const newest = new WeakMap<Element, object>();

export function refreshField(set: JQuery, item?: JQuery): void {
  const { toolbox } = designerOf(set);
  // Both folders go at once, not when the answer comes, so the fields of the table before are not
  // on offer in the meantime.
  for (const id of [FOLDER, 'ToolFolder']) {
    const folder = call('tree', toolbox, 'find', id);
    if (folder) call('tree', toolbox, 'remove', folder);
  }
  // A new object for each call, kept before the early return below: a late answer for the table
  // before no longer matches, even when there is now nothing to ask for.
  const asked = {};
  newest.set(set[0], asked);
  const remoteName = item?.length && valuesOf(item).remoteName;
  if (!remoteName) return;
  askServer<{ value: string; text?: string }[]>(
    { type: 'schema', mode: 'getColumn', remoteName },
    {
      json: true,
      done(columns) {
        if (newest.get(set[0]) !== asked) return;
        call('tree', toolbox, 'append', { data: [folderOf(columns)] });
      },
      failed: () => undefined, // the report can be designed without them
    },
  );
}

export const fieldNodes = (set: JQuery): ToolNode[] =>
  (call('tree', designerOf(set).toolbox, 'getChildren') as ToolNode[]).filter(({ attributes }) => attributes?.type === 'field');

const droppedField = ({ text, attributes }: ToolNode): DroppedField => ({ field: `${attributes?.field}`, text: `${text ?? ''}` });

/**
 * After the first answer the canvas knows these rows and calls done at once, without the server.
 */
export const labelRows = (canvas: ReportCanvas, done: (rows: PropertyRow[]) => void): void => canvas.rowsOf('label', 'report', done);

/**
 * Does nothing outside a table. The work callback changes the model and returns the cells it
 * filled; an empty list means that nothing is redrawn or reported as changed.
 */
function lay(canvas: ReportCanvas, place: CanvasPlace, work: (table: ReportControl, cell: Cell, rows: PropertyRow[]) => Cell[]): void {
  const { control: target, isDropped } = place;
  const table = tableAt(target);
  if (table.length)
    labelRows(canvas, (rows) => {
      const filled = work(controlOf(table), cellOf(target), rows);
      if (!filled.length) return;
      // This draws the table, and only then do the new controls have elements that can take the
      // focus.
      canvas.rearranged(table);
      if (isDropped)
        elementOf(filled[filled.length - 1])
          .children(ITEM)
          .trigger('focus');
    });
}

export const dropField = (canvas: ReportCanvas, { node, ...place }: CanvasPlace & { node: ToolNode }): void =>
  lay(canvas, place, (table, cell, rows) => addField(table, cell, droppedField(node), rows));

export const dropFields = (canvas: ReportCanvas, { nodes, ...place }: CanvasPlace & { nodes: ToolNode[] }): void =>
  lay(canvas, place, (table, cell, rows) => addFields(table, cell, nodes.map(droppedField), rows));

/**
 * Unlike the fields, a variable may also land free on a band. In a cell, one with a value does not
 * get the width of 100, which insert gives only where no value is passed.
 */
export const dropVariable = (canvas: ReportCanvas, { node, ...place }: CanvasPlace & { node: ToolNode }): void =>
  canvas.insert('label', 'report', place, { value: node.attributes?.value });
