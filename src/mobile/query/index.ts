// The query panel of phone pages: what the user enters becomes the condition of a grid or of a lookup.
import $ from 'jquery';
import { entriesText, type QueryEntry } from '../../data/conditions';
import type { Row } from '../../data/records';
import { searchByEnter } from '../../kit/searchKey';
import { kit } from '../control/kit';
import { call, createControl, keepOptions, optionsOf, readMarkup, textOf } from '../control/registry';
import { pageAround, pageObject } from '../control/surroundings';
import { unreadableIn } from '../form/checks';
import { buildChildren, buildFooter, type ChildName, createButtons } from '../form/children';
import { clearComplaints, complain } from '../form/complaints';
import { type FieldOptions, fieldsIn, readField, VALUES } from '../form/fields';

export interface QueryOptions {
  /** What the `queryMode` of a grid says, for a query that only a lookup has. */
  queryMode?: 'panel' | 'fuzzy' | 'window' | (string & {});
  /**
   * Of the grid's page; else `refval` names the lookup that the panel belongs to.
   * @internal
   */
  viewPage?: string;
  /** @internal */
  refval?: string;
}

/** There is nothing to close then. */
const isInPage = (queryMode?: string): boolean => queryMode === 'panel' || queryMode === 'fuzzy';

const CHILDREN: readonly ChildName[] = ['selects', 'refval', 'mdatebox', 'mtimebox', 'scan'];
/** What opens something that helps to fill its field. */
const HELPERS: readonly ChildName[] = ['scan', 'capture', 'refval', 'place'];

const optionsFor = (panel: HTMLElement): QueryOptions => optionsOf<QueryOptions>($(panel));

/** The search field in the page's header. */
const headerField = (panel: HTMLElement): JQuery<HTMLInputElement> =>
  $(pageAround(panel) ?? [])
    .find<HTMLInputElement>('input.header-query')
    .first();

function reset(panel: HTMLElement): void {
  clearComplaints(panel);
  call('form', panel, 'clear');
  call('form', panel, 'updateRow', call('form', panel, 'loadDefault') as Row);
}

function initialize(set: JQuery, options?: object): void {
  const [panel] = set.get();
  const { queryMode } = keepOptions<QueryOptions>(set, readMarkup(panel), options);
  buildChildren(panel, CHILDREN);
  if (queryMode !== 'window') createButtons(panel, isInPage(queryMode) ? HELPERS : ['scan']);
  call('query', set, 'load');
  searchByEnter(set, () => call('query', set, 'query'));
  reset(panel);
}

function buildButtons(panel: HTMLElement): void {
  const { queryMode } = optionsFor(panel);
  const [ok, cancel] =
    queryMode === 'panel'
      ? [textOf('datagrid', 'queryText') || 'Query', textOf('query', 'clearText')]
      : [textOf('form', 'okText'), textOf('form', 'cancelText')];
  const leave = (): void => {
    if (!isInPage(queryMode)) call('query', panel, 'close');
    else {
      headerField(panel).val('');
      reset(panel);
    }
  };
  buildFooter(panel, { text: ok, press: () => call('query', panel, 'query') }, { text: cancel, press: leave });
}

/** A search text for all fields: that of the page's header, else the first that the panel holds, which then shows in all its fields. */
function searchText(panel: HTMLElement, values: readonly string[]): string {
  const [search] = headerField(panel).get();
  if (search) return search.value;
  const [first = ''] = values;
  $(panel).find('input').not('[type="radio"], [type="checkbox"]').val(first);
  return first;
}

export function whereOf(panel: HTMLElement): string {
  const isFuzzy = optionsFor(panel).queryMode === 'fuzzy';
  const fields = fieldsIn(panel, `${VALUES}, fieldset`).filter(({ options }) => options.queryField);
  const values = fields.map((field) => `${readField(field)}`);
  const search = isFuzzy ? searchText(panel, values) : undefined;
  const entryOf = ({ queryTable, queryField, ...options }: FieldOptions, value: string): QueryEntry => ({
    ...options,
    column: `${queryTable ? `${queryTable}.` : ''}${queryField}`,
    value,
  });
  return entriesText(
    fields.map(({ options }, at) => entryOf(options, search ?? values[at])),
    isFuzzy ? 'or' : 'and',
  );
}

/** The grids that the panel is for; where none of them names it, all of the page. */
function gridsOf(panel: HTMLElement, viewPage: string): HTMLElement[] {
  const grids = $(viewPage).find('.tarn-datagrid').get();
  const own = grids.filter((grid) => {
    const { queryObjectID } = optionsOf<{ queryObjectID?: string }>($(grid));
    return !!queryObjectID && $(panel).closest(queryObjectID).length > 0;
  });
  return own.length ? own : grids;
}

const control = createControl('query', {
  marker: 'tarn-query',
  defaults: { clearText: 'Clear' },
  methods: {
    initialize,
    /** @internal */
    opened(set) {
      for (const panel of set.get()) createButtons(panel, HELPERS);
    },
    options: (set) => optionsOf(set),
    pageObject,
    /** @internal */
    load(set) {
      for (const panel of set.get()) buildButtons(panel);
    },
    /** Has the grid read what the fields ask for. */
    query(set) {
      const [panel] = set.get();
      if (!panel) return;
      const { viewPage, refval, queryMode } = optionsFor(panel);
      if (queryMode !== 'fuzzy' && complain(panel, unreadableIn(panel))) return;
      const where = whereOf(panel);
      for (const grid of viewPage ? gridsOf(panel, viewPage) : []) {
        Object.assign(optionsOf($(grid)), { isSearched: true });
        call('datagrid', grid, 'setWhere', where);
      }
      if (!viewPage && refval) call('refval', $(refval), 'setWhere', where, true);
      call('query', set, 'close');
    },
    /** Closes it, where it is a dialog. */
    close(set) {
      const { viewPage, refval, queryMode } = optionsOf<QueryOptions>(set);
      if (!viewPage) call('refval', refval ? $(refval) : $(), 'closeQuery');
      else if (!isInPage(queryMode)) kit().closeDialog();
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    query: typeof control;
  }
}
