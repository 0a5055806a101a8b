// Lets the user pick rows of another table and adds them to a grid as new rows. This part loads at the first press.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import { type Row, splitRemoteName, type WhereItem } from '../../data/records';
import { rowSets } from '../../data/rowset/rowset';
import { text } from '../../data/texts';
import { parseOptions } from '../../kit/control/registry';

interface ColumnMatch {
  targetField: string;
  sourceField?: string;
  sourceValue?: string;
}

export interface MoveOptions {
  /** The server's source of the rows to choose from, as "module.command". */
  remoteName?: string;
  /** The dialog's title. */
  title?: string;
  /** The columns of the dialog. */
  columns?: { field: string; title?: string }[];
  /** The id of the grid that gets the chosen rows. */
  targetDataGrid?: string;
  /** Conditions on the rows to choose from. Each value is a rule for default values, such as `constant['A']` or `parent['CUSTOMER_ID']`. */
  whereItems?: { field: string; operator: string; value: string }[];
  /** The fields by which a row is known: one that the grid has already is not added again. Their values go into the new row. */
  keyFields?: { targetField: string; sourceField: string }[];
  /** Adds every chosen row, also one that the grid has already. Without `keyFields` it is needed: else a grid that has rows gets no others. */
  alwaysInsert?: boolean;
  /** What goes into the new row: from a field of the chosen one, or without a `sourceField` by a rule for default values in `sourceValue`. */
  columnMatchs?: ColumnMatch[];
}

const headCell = ({ field, title = '' }: { field: string; title?: string }): string =>
  `<th data-options="${escapeText(JSON.stringify({ field, title }))}">${escapeText(title)}</th>`;

function sourceTable(columns: NonNullable<MoveOptions['columns']>): JQuery {
  return $(`<table id="dgclientmove" class="bootstrap-datagrid table table-bordered table-hover table-striped table-condensed table-xsblock">
    <thead><tr>${columns.map(headCell).join('')}</tr></thead><tbody></tbody></table>`);
}

/** The rules look at the target grid, and through it at its master. */
const setContext = (target: JQuery): void => {
  $.fn.defaultValue.defaults.datagrid = target;
};

function newRow(target: JQuery, { columnMatchs = [], keyFields = [], alwaysInsert }: MoveOptions, picked: Row): Row {
  setContext(target);
  const given = target.datagrid('getParentValues') ?? {};
  const { editForm } = target.datagrid('options');
  const form = $((editForm ? document.getElementById(editForm) : null) ?? []);
  const row = form.length ? form.form('getDefaultValues', given) : target.datagrid('getDefaultValues', given);
  for (const { targetField, sourceField, sourceValue } of columnMatchs) {
    row[targetField] = sourceField ? picked[sourceField] : $.getDefaultValue(sourceValue);
  }
  if (!alwaysInsert) for (const { targetField, sourceField } of keyFields) row[targetField] = picked[sourceField];
  return row;
}

/** Adds a row through an edit of its own, so that formulas follow and the checks run. */
function addRow(target: JQuery, row: Row): void {
  const index = target.datagrid('getRows').length;
  target.datagrid('appendRow', row);
  target.datagrid('beginEdit', index);
  for (const field of Object.keys(row)) $.triggerValueChanged(target.attr('id'), field);
  if (target.datagrid('endEdit') !== false) return;
  // It stays as text with its error marks, and waits until the user has put it right.
  Object.assign(row, target.datagrid('getRow'));
  rowSets.get(target[0])?.faulty.add(row);
  target.datagrid('cancelEdit');
}

function moveRows(target: JQuery, options: MoveOptions, picked: Row[]): void {
  const { keyFields = [], alwaysInsert } = options;
  const existing = [...target.datagrid('getRows')];
  const isThere = (row: Row): boolean =>
    existing.some((shown) =>
      keyFields.every(({ targetField, sourceField }) => `${shown[targetField] ?? ''}` === `${row[sourceField] ?? ''}`),
    );
  for (const row of picked) if (alwaysInsert || !isThere(row)) addRow(target, newRow(target, options, row));
}

/** The user's own edit ends first; what is wrong with it can only be mended while no dialog covers it. */
export function openMove(element: Element): void {
  const options = parseOptions(element) as MoveOptions;
  const target = $(document.getElementById(options.targetDataGrid ?? '') ?? []);
  if (target.length) target.datagrid('endEdit', () => showDialog(target, options));
  else showDialog(target, options);
}

function showDialog(target: JQuery, options: MoveOptions): void {
  const { remoteName = '', title = '', columns = [] } = options;
  const table = sourceTable(columns);
  const ok = (): void => {
    const picked = table.datagrid('getChecked');
    if (target.length && target.datagrid('endEdit') !== false) moveRows(target, options, picked);
    dialog.modal('hide');
  };
  const dialog = $.createModal({
    id: 'movedialog1',
    title,
    body: $('<div class="table-responsive"></div>').append(table),
    buttons: [
      { text: text('ok').trim(), btnCls: 'btn-primary form-submit', handler: ok },
      { text: text('cancel').trim(), btnCls: 'btn-default form-close', handler: () => dialog.modal('hide') },
    ],
  });
  dialog.attr('aria-labelledby', 'movedialog1_modalLabel').find('.modal-title').attr('id', 'movedialog1_modalLabel');
  dialog.addClass('move-dialog').find('.modal-dialog').addClass('modal-lg');
  dialog.on('hidden.bs.modal', () => {
    dialog.remove();
    // The dialog below keeps its scrolling.
    if ($('.modal.in').length) $(document.body).addClass('modal-open').css('padding-right', 17);
  });
  dialog.modal('show');
  setContext(target);
  const whereItems: WhereItem[] = (options.whereItems ?? []).map(({ field, operator, value }) => ({
    field,
    operator,
    value: $.getDefaultValue(value),
  }));
  table.datagrid({
    remoteName,
    tableName: splitRemoteName(remoteName).command,
    whereStr: '',
    whereItems,
    showCheckbox: true,
    pagination: false,
    rownumbers: false,
    pageSize: 20,
    viewCommandVisible: false,
    editCommandVisible: false,
    deleteCommandVisible: false,
    autoApply: true,
    recordLock: false,
    queryMode: 'dialog',
    editForm: '',
    parentObject: '',
    queryObj: '',
    title: '',
    reportFileName: '',
  });
}
