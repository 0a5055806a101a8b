// What others call on a report designer by name, with elements of its canvas. What these stand for is found in the model behind them.
import $ from 'jquery';
import type { PropertyRow, PropertyValues } from '../../data/properties/rows';
import { newControl } from '../../data/report/controls';
import { readReport, writeControl, writeReport } from '../../data/report/stored';
import {
  addColumn,
  addRow,
  arrangeGroups,
  columnsOf,
  groupRecords,
  newGroup,
  type PartName,
  placeOf,
  removeColumn,
  removeRow,
  rowsOf,
} from '../../data/report/tables';
import type { FreeControl, ReportControl, ReportTable, StoredItem } from '../../data/report/types';
import { text } from '../../data/texts';
import { prompt } from '../../kit/desktop/messages';
import { designerOf } from '../shell/state';
import type { Canvas, Definitions, DesignerOptions, ToolNode } from '../shell/types';
import { editorOptions } from '../support/control';
import { run } from '../support/designers';
import { caption } from '../support/words';
import type { CanvasPlace, ReportCanvas } from './canvas';
import { cellOf, controlOf, tableAt } from './draw';
import { cellsAt } from './drops';
import { dropField, dropFields, dropVariable, labelRows, refreshField } from './fields';
import { showPreviewDialog, showProgressDialog } from './preview';

type Part = Element | JQuery;

const canvasOf = (set: JQuery): ReportCanvas => designerOf(set).canvas as Canvas & ReportCanvas;
const first = (part: Part): JQuery => $(part as HTMLElement).first() as JQuery;

/** Changes the table that a cell, a part or the table itself belongs to; `work` gets where that is. */
function change(set: JQuery, given: Part, work: (table: ReportTable, place?: ReturnType<typeof placeOf>) => void): JQuery {
  const element = tableAt(first(given));
  const { table } = controlOf(element);
  // False for a part or the table itself; `work` then gets no place and has to decide what that
  // means.
  const cell = first(given).is('th, td') && cellOf(first(given));
  if (!table) return element;
  // `flat` makes a new array, so the former order is still there after `work` has changed the
  // model in place.
  const former = rowsOf(table).flat();
  work(table, cell ? placeOf(table, cell) : undefined);
  const cells = rowsOf(table).flat();
  // Cells are compared by identity, number first and then one by one, so moved cells count as a
  // change even if their number is the same. If `work` did nothing, as when a row is to be removed
  // without a cell, the canvas isn't told.
  if (cells.length !== former.length || cells.some((one, i) => one !== former[i])) canvasOf(set).rearranged(element);
  return element;
}

/** The table's property `groups` follows its model. */
function showGroups({ properties, table }: ReportControl): void {
  const row = properties.rows.find(({ name }) => name === 'groups');
  if (row && table) row.value = groupRecords(table.groups);
}

const PARTS: Record<string, PartName | undefined> = { THEAD: 'header', TBODY: 'body', TFOOT: 'footer' };

const tables = {
  // The new column goes to the right of the cell: from column 1 it gets index 2. Without a cell
  // the index is undefined and `addColumn` picks the place.
  addTableColumn: (set: JQuery, given: Part) =>
    void change(set, given, (table, place) => addColumn(table, place ? place.column + 1 : undefined)),
  /** The row below that of a cell, or the last one of a part. */
  addTableRow(set: JQuery, given: Part): JQuery {
    // Holds the model of the new row's first cell. `addRow` works on the model alone, so the
    // matching element is looked up by this cell once `change` is through, and its parent is the
    // row to return.
    let row: unknown;
    const table = change(set, given, (model, place) => {
      const part = place ? place.part : PARTS[first(given)[0].tagName];
      if (part) row = addRow(model, part, place && place.row + 1)[0];
    });
    const isNew = (_: number, cell: Element): boolean => cellOf($(cell) as JQuery) === row;
    return table.find('th, td').filter(isNew).parent() as JQuery;
  },
  removeTableColumn: (set: JQuery, cell: Part) => void change(set, cell, (table, place) => place && removeColumn(table, place.column)),
  // A cell in a group's row has no `part`, so nothing is removed there.
  removeTableRow: (set: JQuery, cell: Part) =>
    void change(set, cell, (table, place) => place?.part && removeRow(table, place.part, place.row)),
  /** A group within all others. */
  addGroupRow(set: JQuery, body: Part): JQuery {
    const element = tableAt(first(body));
    change(set, body, (table) => {
      // The last group in the list is the innermost, which is why the new header is looked for
      // with `last` below. The property follows inside `work`, so it is already right when
      // `change` tells the canvas about the new rows.
      table.groups.push(newGroup(columnsOf(table)));
      showGroups(controlOf(element));
    });
    return element.find('tr.group.header').last() as JQuery;
  },
};

const controls = {
  // Takes a position on the page and turns it into one in the window: with the page scrolled down
  // by 600, a `y` of 900 becomes 300.
  getCellByPos: (set: JQuery, { x, y }: { x: number; y: number }): JQuery =>
    cellsAt(set, { left: x - window.scrollX, top: y - window.scrollY }),
  addNewControl: (set: JQuery, { type, category, control, left, top }: CanvasPlace & { type: string; category?: string; icon?: string }) =>
    canvasOf(set).insert(type, category, { control, left, top }),
  addControl: (set: JQuery, { type, ...place }: CanvasPlace & { type: string }): JQuery => canvasOf(set).place(newControl(type, []), place),
  // The groups are arranged before drawing, as the drawing shows the model. `in` is used so that
  // groups set to an empty value are arranged as well. Fields are refreshed when a filled
  // `remoteName` is the one property given; together with others it leaves them as they are.
  refreshControl(set: JQuery, { control, properties = {} }: { control: JQuery; properties?: PropertyValues }): void {
    for (const item of control.get()) {
      if ('groups' in properties) arrangeGroups(controlOf($(item)));
      canvasOf(set).draw(controlOf($(item)));
    }
    if (properties.remoteName && Object.keys(properties).length === 1) run(set, 'refreshField', control);
  },
  removeControl: (set: JQuery, items: JQuery) => canvasOf(set).remove(items),
  refreshReport: (set: JQuery) => canvasOf(set).refresh(),
};

interface TableParts {
  types: Definitions;
  thead: StoredItem[];
  tbody: StoredItem[];
  tfoot: StoredItem[];
  groups: StoredItem[];
  parent: JQuery;
}

/** Controls as they are stored in a band, as the model has them. */
const readBody = (body: StoredItem[], types: Definitions): FreeControl[] =>
  readReport({ controls: [{ type: 'report', body }], types }).bands.body;

const documents = {
  /** Adds stored controls to a band. */
  loadControls(set: JQuery, { controls: stored, types, parent }: { controls: StoredItem[]; types: Definitions; parent: JQuery }): void {
    // Spreading the control after `parent` hands over the position it was stored with.
    for (const control of readBody(stored, types)) canvasOf(set).place(control, { control: parent, ...control });
  },
  // Wraps the parts as one stored table, so that the same reader as for whole reports makes the
  // model. Just `table` is replaced in the existing control; its element and other properties
  // stay. The groups have to be shown in the properties before the control is drawn.
  loadTableControls(set: JQuery, { types, thead, tbody, tfoot, groups, parent }: TableParts): void {
    const control = controlOf(parent);
    const [{ table }] = readBody([{ type: 'table', header: thead, body: tbody, footer: tfoot, groups }], types);
    Object.assign(control, { table });
    showGroups(control);
    canvasOf(set).draw(control);
  },
  /** What stands on a band, or in some cells, as it is to be stored. */
  saveControls(set: JQuery, place: JQuery): StoredItem[] {
    const canvas = canvasOf(set);
    // A band is cut out of the whole written report, so its items have the same form as in a saved
    // one.
    if (!place.is('th, td')) return writeReport(canvas.report).controls[0][canvas.bandOf(place)];
    return place.get().flatMap((element) => {
      const cell = cellOf($(element));
      const { row, column } = placeOf(controlOf(tableAt(element)).table as ReportTable, cell) ?? {};
      // Empty cells give nothing. `row` and `column` stand last, so the present place in the table
      // wins over what the written control may bring along.
      return cell.control ? [{ ...writeControl(cell.control), row, column }] : [];
    });
  },

  async editDescription(set: JQuery): Promise<void> {
    const options = editorOptions<DesignerOptions>(set, 'report');
    const message = `${text('input')}${text('description')}:`;
    const entered = await prompt(message, { title: caption('edit'), value: options.desc });
    // Just undefined ends it here; an empty text goes on and clears the description.
    if (entered === undefined) return;
    options.desc = entered;
    run(set, 'change');
  },
};

const fields = {
  refreshField,
  getLabelProperties: (set: JQuery, done: (rows: PropertyRow[]) => void) => labelRows(canvasOf(set), done),
  addField: (set: JQuery, given: CanvasPlace & { node: ToolNode }) => dropField(canvasOf(set), given),
  addFields: (set: JQuery, given: CanvasPlace & { nodes: ToolNode[] }) => dropFields(canvasOf(set), given),
  addVariable: (set: JQuery, given: CanvasPlace & { node: ToolNode }) => dropVariable(canvasOf(set), given),
  showPreviewDialog: (_set: JQuery, file: string) => showPreviewDialog(file),
  showProgressDialog,
};

/**
 * All names end up in one flat object, where `run` finds them. If two of these groups shared a
 * name, the later one would win without a word, so names have to differ across them.
 */
export const operations = {
  ...tables,
  ...controls,
  ...documents,
  ...fields,
  // There may be no canvas or no menus yet, hence the optional steps.
  destroy: (set: JQuery) => canvasOf(set)?.menus?.close(),
};
