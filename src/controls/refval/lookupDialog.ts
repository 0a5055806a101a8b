// The dialog of a lookup field: the rows that it offers, in pages, with a search over all columns. It loads at the first press.
import $ from 'jquery';
import { gridsOf } from '../../core/datagrid/grid';
import type { GridOptions } from '../../core/datagrid/types';
import { family } from '../../core/family';
import { addButton } from '../../core/inputButton';
import { fuzzyItems, type LookupSource, lookupColumns } from '../../data/fields/lookup';
import type { Row, WhereItem } from '../../data/records';
import { text } from '../../data/texts';

export interface LookupDialogOptions extends LookupSource {
  /** The dialog's title. */
  panelTitle?: string;
  /** How many rows the dialog shows at a time; all of them without it. */
  pageSize?: number;
  /** A condition on the rows to choose from as SQL text; it holds in the dialog alone. */
  whereStr?: string | null;
  /** "fuzzy" gives the dialog a search over all its columns. */
  queryMode?: 'fuzzy' | (string & {});
}

export type Narrow = (
  field: JQuery,
  whereStr?: string | null,
  found?: WhereItem[],
) => Pick<GridOptions, 'owner' | 'whereStr' | 'whereItems'>;
const together: Narrow = (owner, whereStr, whereItems) => ({ owner, whereStr: whereStr ?? undefined, whereItems });

function searchLine(id: string, search: (value: string) => void): JQuery {
  const line = $('<div class="lookup-search"><input type="search" class="form-control" enterkeyhint="search" autocomplete="off"></div>');
  const box = line.children().attr({ id: `${id}queryObj`, 'aria-label': text('query').trim() });
  const button = addButton(box, { icon: 'search', title: text('query').trim() }).on('click', () => search(`${box.val()}`));
  box.on('keydown', (event) => {
    if (event.key === 'Enter' && !event.originalEvent?.isComposing) button.trigger('click');
  });
  return line;
}

/** Opens a dialog that lives until it is closed; `picked` gets the row that the user chooses. */
export function openLookup(input: HTMLInputElement, options: LookupDialogOptions, picked: (row: Row) => void): void {
  const { remoteName, pageSize, whereStr, panelTitle, queryMode } = options;
  const columns = lookupColumns(options);
  const { marker, skin } = family();
  const body = $('<div></div>').append(skin.grid.plain(`${marker}datagrid lookup-table`));
  const table = body.find('table');
  for (const { field, title = field } of columns)
    $('<th></th>').text(title).attr('data-options', JSON.stringify({ field, title })).appendTo(table.find('tr'));
  /** What the user looks for holds beside the field's own conditions. */
  const narrowed = (found?: WhereItem[]): ReturnType<Narrow> => ($.fn.refval.defaults.narrow ?? together)($(input), whereStr, found);
  const search = (value: string): void => {
    Object.assign(table.datagrid('options'), narrowed(fuzzyItems(columns, value)));
    table.datagrid('load');
  };
  if (queryMode === 'fuzzy') body.prepend(searchLine(input.id, search));
  const dialog = $.createModal({ id: `${input.id}Lookup`, title: panelTitle || ' ', body }).addClass('lookup-dialog');
  const onSelect = (_index: number, row: Row): void => {
    picked(row);
    skin.form.close(dialog[0]);
  };
  skin.form.bindDialog(dialog[0], {
    opens() {
      table.datagrid({ remoteName, pagination: true, pageSize, ...narrowed() });
      for (const grid of gridsOf(table)) grid.options[grid.profile.events.select] = onSelect;
    },
    opened() {
      if (!window.matchMedia('(pointer: coarse)').matches) dialog.find('.lookup-search input').trigger('focus');
    },
    // What was focused before is noted on the dialog, and gets the focus back first.
    closed: () => void window.setTimeout(() => skin.form.remove(dialog[0])),
  });
  skin.form.open(dialog[0], false);
}
