// The menus of the canvas: of a control, of an empty cell, and of a band.
import $ from 'jquery';
import { getPropertyValues } from '../../data/properties/rows';
import { copyControl } from '../../data/report/controls';
import { placeOf } from '../../data/report/tables';
import { type MenuEntry, openMenu } from '../../kit/desktop/menu';
import type { Popup } from '../../kit/desktop/popup';
import type { DesignerOptions } from '../shell/types';
import { editorOptions } from '../support/control';
import { run } from '../support/designers';
import { caption, ownWords } from '../support/words';
import { placeOn } from './bands';
import type { CanvasPlace, ReportCanvas } from './canvas';
import { CELL, cellAround, cellOf, controlOf, itemAt, tableAt } from './draw';

/** The control that was copied last, in whichever designer of the page; gone with that control. */
let copied: JQuery | undefined;
/**
 * Reads the page itself, so nobody has to reset `copied` when its control is deleted; before the
 * first copy the answer is false as well.
 */
const isCopied = (): boolean => !!copied?.[0].isConnected;

/**
 * The keys serve three times: as caption, as the choice of icon and as prefix of the entry names,
 * so `add` gives `addRow` and `addColumn`. `row` and `column` are names of operations for `run`
 * and must match those in operations.ts.
 */
const LINES = {
  add: { iconCls: 'icon-add', row: 'addTableRow', column: 'addTableColumn' },
  remove: { iconCls: 'icon-delete', row: 'removeTableRow', column: 'removeTableColumn' },
} as const;

/** Entries for the rows and columns of a table; the rows of groups come and go with their groups. */
function lines({ set }: ReportCanvas, cell: JQuery, key: keyof typeof LINES): MenuEntry[] {
  const { table } = cell.length ? controlOf(tableAt(cell)) : {};
  // Without a `part` the whole submenu is left out, so from a group's row no column can be added
  // or removed either.
  if (!table || !placeOf(table, cellOf(cell))?.part) return [];
  const { iconCls, row, column } = LINES[key];
  return [
    {
      text: caption(key),
      iconCls,
      children: [
        { name: `${key}Row`, text: ownWords('Row'), onclick: () => void run(set, row, cell) },
        { name: `${key}Column`, text: ownWords('Column'), onclick: () => void run(set, column, cell) },
      ],
    },
  ];
}

function paste(canvas: ReportCanvas, place: CanvasPlace): MenuEntry[] {
  // Asked again on the click, since the copied control may have left the page while the menu was
  // open. A new copy is made for each click, so pasting twice gives two controls instead of moving
  // one.
  const onclick = (): void => void (copied && isCopied() && canvas.put(copyControl(controlOf(copied)), place));
  return isCopied() ? [{ name: 'paste', text: caption('paste'), iconCls: 'icon-paste', onclick }] : [];
}

function itemEntries(canvas: ReportCanvas, item: JQuery): MenuEntry[] {
  const hasValue = 'value' in getPropertyValues(controlOf(item).properties.rows);
  // Keeps the element, not its model: what is pasted is read from the control at the time of
  // pasting.
  const copy = (): void => {
    copied = item;
  };
  const edit = (): void => canvas.selection.edit(item);
  return [
    ...lines(canvas, cellAround(item), 'add'),
    ...(hasValue ? [{ name: 'copy', text: caption('copy'), iconCls: 'icon-copy', onclick: copy }] : []),
    { name: 'delete', text: caption('remove'), iconCls: 'icon-delete', onclick: () => void canvas.askToRemove() },
    ...(hasValue ? [{ name: 'edit', text: ownWords('value'), iconCls: 'icon-edit', onclick: edit }] : []),
  ];
}

const cellEntries = (canvas: ReportCanvas, cell: JQuery): MenuEntry[] => [
  ...lines(canvas, cell, 'add'),
  ...lines(canvas, cell, 'remove'),
  ...paste(canvas, { control: cell }),
];

function bandEntries(canvas: ReportCanvas, surface: JQuery, { clientX, clientY }: MouseEvent): MenuEntry[] {
  const { template } = editorOptions<DesignerOptions>(canvas.set, 'report');
  const describe = (): void => void run(canvas.set, 'editDescription');
  return [
    ...paste(canvas, { control: surface, ...placeOn(surface, { left: clientX, top: clientY }) }),
    {
      name: 'property',
      text: caption('report', 'property'),
      iconCls: 'icon-edit',
      onclick: () => canvas.selection.select(),
    },
    ...(template ? [{ name: 'desc', text: caption('description'), iconCls: 'icon-edit', onclick: describe }] : []),
  ];
}

/**
 * One listener on `place` serves whatever is drawn inside it later, too. The kind of menu follows
 * from the element under the pointer: a cell itself, an item, or else the band.
 */
export function openMenus(canvas: ReportCanvas, place: JQuery): { close(): void } {
  let open: Popup | undefined;
  place.on('contextmenu', (event) => {
    event.preventDefault();
    const target = $(event.target as Element) as JQuery;
    const item = itemAt(target);
    const surface = target.closest('.report-band');
    if (!surface.length) return;
    const isCell = target.is(CELL);
    // Choosing fails when the grid still holds an entry that must be put right; then no menu
    // opens, because its entries would act on another selection.
    if (!isCell && item.length && !canvas.selection.choose(item)) return;
    const mouse = event.originalEvent as MouseEvent;
    const entries = isCell
      ? cellEntries(canvas, target)
      : item.length
        ? itemEntries(canvas, item)
        : bandEntries(canvas, surface as JQuery, mouse);
    // The list may be empty: a cell in a group's row offers nothing as long as no control has been
    // copied.
    if (entries.length) open = openMenu({ left: mouse.clientX, top: mouse.clientY }, entries);
  });
  return { close: () => open?.close() };
}
