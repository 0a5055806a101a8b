// A field for the key of a row in another table, which is chosen there in a dialog.
import $ from 'jquery';
import type { ColumnMatch } from '../../data/fields/lookup';
import type { FilledField } from '../../data/fields/typedCode';
import { watch } from '../../data/recordform/filled';
import type { Row, WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { call, start } from '../../kit/desktop/control';
import { openDialog } from '../../kit/desktop/dialog';
import { fieldsOf } from '../../kit/desktop/fields/form';
import { marked, markerOf } from '../../kit/desktop/names';
import { watchTyping } from '../../kit/typing';
import type { DataColumn } from '../grid/types';
import { type LookupOptions, whereItemsFor } from '../lookups';
import { installField, markUser } from './group';
import { type LookedOptions, lookedMethods } from './looked';

export interface RefvalOptions extends Omit<LookedOptions, 'multiple' | 'separator' | 'items'> {
  /** The heading of the `valueField` in the dialog; its name without it. */
  valueTitle?: string;
  /** The heading of the `textField` in the dialog; its name without it. */
  textTitle?: string;
  /** The columns of the dialog's list, as those of a grid: `[{field:'CompanyName',title:'Company',width:220}]`. Without it the two fields above. */
  columns?: DataColumn[];
  /**
   * Fields of the chosen row that other fields of the same record take over, `[{sourceField:'UnitPrice',targetField:'PRICE'}]`. They must stand in the
   * same form, or be edited in the same row of a grid.
   */
  columnMatchs?: ColumnMatch[];
}

const WIDTH = 120;
const SIZE = 450;

const columnsOf = ({ columns = [], valueField = '', textField = '', valueTitle, textTitle }: RefvalOptions): DataColumn[] =>
  columns.length
    ? columns
    : [
        { field: valueField, title: valueTitle ?? valueField, width: WIDTH },
        { field: textField, title: textTitle ?? textField, width: WIDTH },
      ];

function choose(source: HTMLElement, options: RefvalOptions): void {
  const grid = $('<table class="refval-grid"></table>').addClass(markerOf('datagrid'));
  const take = (row?: Row): void => {
    if (!row) return;
    call('dialog', dialog, 'close');
    markUser(source);
    call('refval', source, 'setRow', row);
    call('refval', source, 'showValue');
  };
  const { panelTitle = ' ', panelWidth: width = SIZE, panelHeight: height = SIZE, remoteName } = options;
  const buttons = [
    { text: text('ok').trim(), iconCls: 'icon-ok', main: true, width: 80, onclick: () => take(call('datagrid', grid, 'getSelected')) },
  ];
  const dialog = openDialog({ title: panelTitle, width, height, content: grid, buttons }).addClass('refval-dialog');
  /** The keyboard goes to the rows when they are there; not from the pager, nor back to them. */
  const enter = (): void => {
    const box = grid.closest('.datagrid');
    if (!box.is(':has(:focus)')) box.find('tbody [tabindex="0"]').first().trigger('focus');
  };
  start('datagrid', grid, {
    remoteName,
    columns: columnsOf(options),
    fit: true,
    border: false,
    pagination: true,
    pageSize: 10,
    fitColumns: !options.columns?.length,
    onDblClickRow: (_index: number, row: Row) => take(row),
    onLoad: enter,
  });
  call('datagrid', grid, 'init', { whereItems: whereItemsFor(source, options) });
}

interface Beside {
  caption?: string;
  /** What the user types in. */
  part?: Element;
  read(): unknown;
}

const gridAround = (source: Element): JQuery => $(source).closest('.datagrid').find('.datagrid-main');
const formAround = (source: Element): JQuery => $(source).closest(marked('form')) as JQuery;

/** The other cells in edit of that name, or the fields of the form around. */
function besides(source: Element, field: string): Beside[] {
  const grid = gridAround(source);
  if (!grid.length)
    return fieldsOf(formAround(source)).flatMap(({ name, element, read }) => {
      const part = element.nextElementSibling ?? undefined;
      const caption = $(element).closest('td').prev().text();
      return name === field ? { caption, part, read } : [];
    });
  const editor = call('datagrid', grid, 'getEditor', field);
  return editor ? [{ caption: editor.column.title, part: editor.cell, read: editor.read }] : [];
}

/** The matched fields, watched from now on: a row that comes late fills those in which nobody has typed, and that still read the same. */
const filled = (source: Element): FilledField[] =>
  matchesOf(source).flatMap(({ targetField: field }) =>
    besides(source, field).map(({ caption, part, read }) => {
      const [isTyped, isSame] = [watchTyping(part), watch({ read })];
      return { field, caption: caption?.trim() || field, isOpen: () => !isTyped() && isSame() };
    }),
  );

const matchesOf = (source: Element): ColumnMatch[] => ($(source).data('refval') as { options: RefvalOptions }).options.columnMatchs ?? [];

/** In a row of a grid the other cells in edit get the values, in a form its fields; what has no editor or field is left alone. */
function matchColumns(source: Element, row: Row | undefined, entered: readonly string[] = []): void {
  const matches = matchesOf(source).filter(({ targetField }) => !entered.includes(targetField));
  if (!matches.length) return;
  const grid = gridAround(source);
  const given = (field: string): unknown => row?.[field] ?? '';
  if (grid.length) for (const match of matches) call('datagrid', grid, 'getEditor', match.targetField)?.write(given(match.sourceField));
  else {
    const form = formAround(source);
    const values = matches.map(({ sourceField, targetField }) => [targetField, given(sourceField)]);
    if (form.length) call('form', form, 'load', Object.fromEntries(values));
  }
}

const methods = {
  ...lookedMethods<RefvalOptions>({
    type: 'refval',
    group: 'refval',
    openDialog: choose,
    filled,
    changed: (source, found, entered) => matchColumns(source, found as Row | undefined, entered),
  }),
  /** @internal */
  getWhereItem: (set: JQuery, options: LookupOptions): WhereItem[] => whereItemsFor(set[0], options),
  /** @internal */
  doColumnMatch: (set: JQuery, row?: Row): void => set.get().forEach((source) => void matchColumns(source, row)),
};

installField('refval', methods);

declare module '../../kit/desktop/control' {
  interface Controls {
    refval: typeof methods;
  }
}
