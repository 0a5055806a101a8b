// What a label prints, or an image shows: a text, or an expression that is put together from lists.
import $ from 'jquery';
import { replaceValue } from '../../data/reportValue';
import { call, start } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';
import '../../kit/desktop/tree';
import { selectedControl, valuesOf } from '../properties/controls';
import { propertyWindow } from '../properties/window';
import { ownWords } from '../support/words';
import { longText } from './longText';
import { fileFields, leafTree } from './picked';

const VARIABLES = [
  ...['reportId', 'reportName', 'user', 'userName', 'groups', 'database', 'solution'],
  ...['company', 'today', 'page', 'pageCount', 'queryCondition', 'computer', 'groupPage'],
];
/**
 * Only the entry shown in the list; it is turned into an empty format before it reaches
 * `replaceValue`.
 */
const NO_FORMAT = '(none)';
const FORMATS = [NO_FORMAT, 'T10', 'N2', 'yyyy/MM/dd', 'yyyy/MM/dd hh:mm:ss'];
const TOTALS = ['Sum', 'Avg', 'Count', 'Max', 'Min'];

/** From where the table has its rows in which the selected control lies. */
function remoteNameAround(grid: JQuery): unknown {
  // The search for the item starts at the table's parent because `closest` also tests the element
  // it starts from, and the item wanted is the one around the table.
  const table = selectedControl(call('propertygrid', grid, 'designer')).closest('.report-table');
  return valuesOf(table.parent().closest('.report-item')).remoteName;
}

/** A list under its name, of which each entry does something when it is pressed. */
function addList(place: JQuery, name: string, entries: readonly string[], press: (entry: string) => void): void {
  const list = $('<ul></ul>').attr('aria-label', name).appendTo(place);
  start('tree', list, {
    data: [{ text: name, children: entries.map((text) => ({ text })) }],
    // The root carries the name of the list and can't be selected. The entries have no `children`,
    // so they can.
    onBeforeSelect: (node: TreeNode) => !node.children,
    onClick: ({ text }: TreeNode) => press(`${text}`),
  });
}

const editor = propertyWindow<unknown>({
  title: 'Report Value Editor',
  width: 600,
  height: 400,
  build({ element, grid, options, ask }) {
    const { area, write, read, rewrite, ifNoTag } = longText('Value');
    const lists = $('<div class="value-lists"></div>');
    const column = (): JQuery => $('<div></div>').appendTo(lists);
    element.addClass('value-window').append(area, lists);
    const { controlType = 'label' } = options;
    const remoteName = remoteNameAround(grid);
    // The choice goes on by position: a sign or a total first, then a name, then a format.
    // `replace('$', 'user')` leaves the format undefined, and a format alone comes after two
    // undefined. When no text comes back, the area keeps what it has.
    const replace = (...choice: (string | undefined)[]): void => {
      const text = reportValue.replaceValue(read(), ...choice);
      if (text) rewrite(text);
    };
    const isLabel = controlType === 'label';
    // Columns stand in the order in which they are made: for a label with a remote name the
    // variables, the fields, then formats and totals. Where a column isn't needed an empty set
    // takes its place, and appending to that does nothing.
    const left = isLabel || controlType === 'image' ? column() : $();
    const fields = remoteName ? column() : $();
    if (isLabel) {
      const right = column();
      addList(left, '$Variable', VARIABLES, (name) => replace('$', name));
      // The empty text for no format differs from undefined, which the other lists pass when they
      // say nothing about the format.
      addList(right, 'Format', FORMATS, (format) => replace(undefined, undefined, format === NO_FORMAT ? '' : format));
      if (remoteName) addList(right, 'Total', TOTALS, (total) => replace(total));
    }
    const showPictures = (): void => {
      const pictures = $('<ul></ul>').attr('aria-label', ownWords('Pictures')).appendTo(left);
      // A picture replaces the whole text instead of being worked into it. An id of
      // `image\logo.png` becomes `../image/logo.png`.
      leafTree(pictures, fileFields('image'), left, { onClick: ({ id }) => rewrite(`../${`${id}`.replace(/\\/g, '/')}`) });
    };
    const showFields = (all: readonly { value: string }[]): void => {
      const names = all.map((field) => field.value);
      addList(fields, '#Field', names, (name) => replace('#', name));
    };
    return {
      write(value) {
        // This calls the `write` of the long text, not itself: a method in an object literal
        // doesn't bind its own name inside its body.
        write(value);
        if (controlType === 'image') showPictures();
        // Without a remote name there is no column for the fields, and so they aren't asked for.
        if (remoteName) ask<{ value: string }[]>({ type: 'schema', mode: 'getColumn', remoteName }, { done: showFields });
      },
      read,
      check: ifNoTag,
    };
  },
});

export const reportValue = Object.assign(editor, { replaceValue });
