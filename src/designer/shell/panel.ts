// The panel with the properties of what is selected: a list of all controls over it, and a search among the properties.
import $ from 'jquery';
import type { PropertyRow } from '../../data/properties/rows';
import { text } from '../../data/texts';
import { call, start } from '../../kit/desktop/control';
import '../../kit/desktop/fields/combobox';
import { showProperties } from '../properties/grid';
import { run } from '../support/designers';
import { endEditing, watchTyping } from '../support/editing';
import { caption, ownWords } from '../support/words';
import { noteDropped } from './document';
import { designerOf } from './state';

/** Stands for the properties of the page itself. */
const OWN = 'report_property';

export interface PropertyPlaces {
  list: JQuery;
  search: JQuery;
  grid: JQuery;
}

/** `edited` runs when the user has changed a value. */
export function showPanel(place: JQuery, set: JQuery, edited: (row: PropertyRow) => void): PropertyPlaces {
  const list = $('<input>').attr('aria-label', ownWords('Controls'));
  const search = $('<input type="search" class="field designer-property-search">').attr({
    placeholder: ownWords('Search'),
    'aria-label': ownWords('Search'),
  });
  const top = $(`<div data-options="region:'north',border:false"></div>`).append(
    $('<div class="designer-control-search"></div>').append(list),
  );
  const center = $(`<div data-options="region:'center',border:false"></div>`);
  const layout = $('<div></div>').append(top, center).appendTo(place);
  start('layout', layout, { fit: true });
  start('combobox', list, {
    editable: false,
    data: [],
    onSelect: ({ value }: { value?: unknown }) =>
      void run(set, 'selectControl', value === OWN ? undefined : run(set, 'getControlByID', value)),
  });
  call('panel', center, 'setTitle', caption('property'));
  call('panel', center, 'head').children('.panel-tools').prepend(search);
  const grid = showProperties(center, {
    data: [],
    onAfterEdit: (_index, row, changes) => {
      if ('value' in changes) edited(row as PropertyRow);
      else noteDropped(set);
    },
    onCancelEdit: () => noteDropped(set),
  });
  watchTyping(grid, () => void run(set, 'change'));
  search.on('input', () => showRows(set));
  return { list, search, grid };
}

/** Shows the properties of the selected control, else those of the page: the very rows, which the grid changes in place. */
export function showRows(set: JQuery): void {
  const { canvas, grid, search } = designerOf(set);
  const selected = set.data('selectedControl') as JQuery | undefined;
  const own = (selected ? (selected.data('properties') as PropertyRow[]) : canvas.ownRows?.()) ?? [];
  const rows = canvas.filter?.(own) ?? own;
  const begin = `${search.val() ?? ''}`.trim().toLowerCase();
  const found = rows.filter(({ name }) => name.toLowerCase().startsWith(begin));
  grid.closest('.region').toggleClass('designer-idle', !own.length);
  endEditing(grid, () => call('propertygrid', grid, 'loadData', found));
}

export const idOf = (control: Element): string =>
  `${($(control).data('properties') as PropertyRow[]).find(({ name }) => name === 'id')?.value ?? ''}`;

/** Lists the controls by their ids, and the page itself where it has properties. */
export function listControls(set: JQuery): void {
  const { canvas, list } = designerOf(set);
  const own = canvas.ownRows ? [{ value: OWN, text: `${text('report')}${text('property')}` }] : [];
  const ids = canvas.controls().get().map(idOf).filter(Boolean);
  const data = ids.sort((one, other) => one.localeCompare(other)).map((id) => ({ value: id, text: id }));
  start('combobox', list, { data: [...own, ...data] });
  showChoice(set);
}

export function showChoice(set: JQuery): void {
  const { canvas, list } = designerOf(set);
  const [selected] = (set.data('selectedControl') as JQuery | undefined)?.get() ?? [];
  call('combobox', list, 'setValue', selected ? idOf(selected) : canvas.ownRows ? OWN : '');
}
