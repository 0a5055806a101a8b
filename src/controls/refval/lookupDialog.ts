// The dialog of a lookup field: the rows that it offers, in pages, with a search over all columns. It loads at the first press.
import $ from 'jquery';
import { gridsOf } from '../../core/datagrid/grid';
import { family } from '../../core/family';
import { addButton } from '../../core/inputButton';
import { fuzzyItems, type LookupSource, lookupColumns } from '../../data/fields/lookup';
import type { LoadParams, Row } from '../../data/records';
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
  const search = (value: string): void => void table.datagrid('setWhere', fuzzyItems(columns, value));
  if (queryMode === 'fuzzy') body.prepend(searchLine(input.id, search));
  const dialog = $.createModal({ id: `${input.id}Lookup`, title: panelTitle || ' ', body }).addClass('lookup-dialog');
  const onSelect = (_index: number, row: Row): void => {
    picked(row);
    skin.form.close(dialog[0]);
  };
  skin.form.bindDialog(dialog[0], {
    opens() {
      const { heldText } = $.fn.refval.defaults;
      const given = (options.whereItems && heldText?.($(input))) || whereStr || undefined;
      /** Also for what the user looks for. */
      const hold = (params: LoadParams): void => {
        if (given) params.whereStr = given;
      };
      table.datagrid({
        remoteName,
        pagination: true,
        pageSize,
        whereStr: given,
        owner: heldText ? undefined : $(input),
        onBeforeLoad: hold,
      });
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
