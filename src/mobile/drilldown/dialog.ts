// The rows that belong to a link, in a dialog over the page. The document has one: what a link within it leads to comes in its place.
import $ from 'jquery';
import { readKeys } from '../../data/conditions';
import { messageMarkup } from '../../data/markup';
import { kit } from '../control/kit';
import { quotedOption } from '../control/options';
import { start } from '../control/registry';
import { NO_ROWS } from '../grid/conditions';
import { optionsOfGrid } from '../grid/model';
import type { Source } from '../server/requests';

export interface DisplayField {
  /** The field that the column shows. */
  field: string;
  /** The column's heading. */
  caption?: string;
  /** The id of the drilldown to which the column leads on. */
  drillObjectID?: string;
  /** The fields of the row that go along: `drillFields:[{field:'PRODUCT_ID'}]`. */
  drillFields?: { field: string }[];
}

export interface DialogOptions extends Source {
  /** The heading of the dialog. */
  formCaption?: string;
  /** The columns of the dialog: `displayFields:[{field:'QUANTITY',caption:'Quantity'}]`. */
  displayFields?: DisplayField[];
}

const ID = 'dataFormMaster';

function dialog(): JQuery {
  const found = $(`#${ID}`);
  if (found.length) return found;
  return $(`<div data-role="dialog" id="${ID}" data-theme="b" data-overlay-theme="b">
    <div data-role="header" data-theme="b"><h1></h1></div><div data-role="content" data-theme="b"></div>
    <div data-role="popup" id="${ID}_popup" data-theme="d" data-overlay-theme="a"><p></p></div>
    <div id="${ID}_tools" hidden><a class="grid-previous" data-icon="carat-l" data-iconpos="notext"></a><a class="grid-next" data-icon="carat-r" data-iconpos="notext"></a><a class="grid-refresh" data-icon="refresh" data-iconpos="notext"></a></div>
    </div>`).appendTo('body');
}

function headOf({ field, caption = '', drillObjectID, drillFields = [] }: DisplayField): JQuery {
  const fields = drillFields.map((one) => one.field).join(';');
  const format = `drilldown,drillobjectid:${drillObjectID},drillfields:${fields}`;
  const leadsOn = drillObjectID && fields ? `,format:${quotedOption(format)},formatParameters:'fullRow'` : '';
  return $('<th nowrap></th>')
    .attr('tarnic-options', `field:${quotedOption(field)}${leadsOn}`)
    .text(caption);
}

/** Whoever has all rows before them needs no buttons for more. */
function showPager(this: HTMLElement): void {
  $(this)
    .siblings('.grid-footer')
    .toggle((optionsOfGrid(this).pageCount ?? 0) > 1);
}

/** Does nothing when no column is to be shown. */
export function showRows({ remoteName, tableName, formCaption, displayFields = [] }: DialogOptions, keys: string): void {
  if (!displayFields.length) return;
  const page = dialog();
  const table = $('<table class="table-stripe tarnic-breakpoint is-plain" data-role="table" data-mode="reflow" data-theme="b"></table>');
  table.append($('<thead></thead>').append($('<tr></tr>').append(displayFields.map(headOf))));
  page.children('[data-role="content"]').empty().append(table);
  kit().changePage(page[0], { transition: 'pop', role: 'dialog' });
  kit().enhance(table[0]);
  start('datagrid', table, {
    remoteName,
    tableName,
    title: messageMarkup(formCaption || 'Drill Down Dialog'),
    whereString: keys && (readKeys(keys) ?? NO_ROWS),
    isAside: true,
    toolItemObjectID: `#${ID}_tools`,
    // The dialog has no form for its rows.
    allowView: false,
    allowUpdate: false,
    allowDelete: false,
    onLoadSuccess: showPager,
  });
}
