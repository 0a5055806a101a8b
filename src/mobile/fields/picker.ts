// The pop-up in which a field's value is picked: its rows, and the buttons that page, search and clear.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { kit } from '../control/kit';
import { call, optionsOf, textOf } from '../control/registry';
import type { ValueRule, WhereValueItem } from '../values/named';
import type { ListOptions } from './choices';

export interface RefvalOptions extends Omit<ListOptions, 'whereItems' | 'onSelect'> {
  /** Nothing reads it in markup: the rows begin with their first page. */
  pageNumber: number;
  /** @internal */
  pageCount?: number;
  /**
   * Conditions on the rows that depend on the record: `whereItems:[{field:'Region',whereValue:{type:'row',value:['REGION']}}]`. A stored value that
   * doesn't meet them is shown without its text.
   */
  whereItems?: WhereValueItem[];
  /** Fields of the record that the chosen row fills as well: `columnMatches:[{field:'PRICE',matchValue:{type:'row',value:['UnitPrice']}}]`. */
  columnMatches?: { field: string; matchValue?: ValueRule }[];
  /** What each row shows besides its text and its value: `columns:[{field:'City'}]`. */
  columns?: { field: string }[];
  /** A selector: the query in whose fields the text beside the button `grid-query` is looked for. */
  queryObjectID?: string;
  /** A row has been chosen. */
  onSelect?: ((this: HTMLElement, value: unknown, row: Row) => void) | null;
}

export const optionsFor = (input: HTMLElement): RefvalOptions => optionsOf<RefvalOptions>($(input));
export const popupOf = ({ id }: Element): HTMLElement | null => document.getElementById(`${id}_popup`);

export function closePicker(input: Element): void {
  const popup = popupOf(input);
  if (popup) kit().closePopup(popup);
}

const bold = (value: unknown): JQuery => $('<p></p>').append($('<b></b>').text(`${value ?? ''}`));

function itemFor(input: HTMLInputElement, row: Row, index: number, choose: () => void): JQuery {
  const { displayMember, valueMember, columns = [] } = optionsFor(input);
  const link = $('<a href="#" class="list-select"></a>').append($('<h3></h3>').text(`${row[displayMember] ?? ''}`), bold(row[valueMember]));
  for (const { field } of columns) link.append(bold(row[field]));
  link.on('click', (event) => {
    event.preventDefault();
    choose();
  });
  return $('<li data-icon="check"></li>').attr('index', index).data('row', row).append(link);
}

/** Each link has one press, that of its newest rows. */
function arm(links: JQuery, title: string, isShown: boolean, press: (link: HTMLElement) => void): void {
  links.attr({ title, 'aria-label': title }).toggle(isShown).off('.refval');
  links.on('click.refval', (event) => {
    event.preventDefault();
    press(event.currentTarget);
  });
}

const searchField = (link: Element | undefined): JQuery => $(link?.parentElement?.parentElement ?? []).find('input.fuzzy-query');

export function showRows(input: HTMLInputElement, rows: readonly Row[], choose: (row: Row) => void): void {
  const popup = $(popupOf(input) ?? []);
  const [list] = popup.find<HTMLElement>('ul, ol, [data-role="listview"]').get();
  const { pageNumber, pageCount, queryObjectID } = optionsFor(input);
  if (list) {
    $(list)
      .empty()
      .append(rows.map((row, at) => itemFor(input, row, at, () => choose(row))[0]));
    if (!rows.length && pageCount !== undefined)
      $('<span role="status"></span>').text(textOf('datagrid', 'noRowsText')).appendTo($('<li></li>').appendTo(list));
    kit().enhance(list);
    list.firstElementChild?.scrollIntoView({ block: 'nearest' });
  }
  const run = (operation: 'previousPage' | 'nextPage') => (): void => void call('refval', input, operation);
  const links = (look: string): JQuery =>
    $(input.parentElement ?? [])
      .add(popup)
      .find(`a.${look}`);
  arm(popup.find('a.grid-previous'), textOf('datagrid', 'previousPageText'), pageNumber > 1, run('previousPage'));
  arm(popup.find('a.grid-next'), textOf('datagrid', 'nextPageText'), pageNumber < (pageCount ?? 0), run('nextPage'));
  const search = links('grid-query');
  arm(search, textOf('datagrid', 'queryText'), !!queryObjectID, (link) =>
    call('refval', input, 'fuzzyQuery', `${searchField(link).val() ?? ''}`),
  );
  searchField(search[0])
    .off('.refval')
    .on('keydown.refval', (event) => {
      if (event.key !== 'Enter') return;
      event.preventDefault();
      search[0].click();
    });
  arm(links('grid-clear'), textOf('query', 'clearText'), true, () => {
    if (input.disabled) return; // it may stand beside a locked field
    call('refval', input, 'setValue', '');
    closePicker(input);
  });
}
