// A jump from a row of a grid to another page, which then shows what belongs to that row.
import $ from 'jquery';
import { escapeText } from '../../data/markup';
import type { Row, WhereItem } from '../../data/records';
import { contextOf, guard, optionsOf } from '../../kit/control/registry';
import { holdsUnsaved } from '../../kit/desktop/content';
import { controlNamed } from '../../kit/desktop/control';
import { openDialog } from '../../kit/desktop/dialog';
import { indexAt } from '../../kit/desktop/grid/grid';
import { askBeforeDrop } from '../../kit/desktop/messages';
import { storePageParameters } from '../../platform/address';
import { openPage } from '../../platform/fileWindow';
import { callWindow } from '../../platform/windows';
import { gridsOf } from '../grid/grid';
import { common, install } from './group';

export interface DrillOptions {
  /** The file of the page that opens, in the same folder. */
  page?: string;
  /** The `remoteName` of the grid or form there that shows the rows. */
  targetRemoteName?: string;
  /** Which rows it shows: those with this row's `field` in their `targetField`, as in `[{field:'CustomerID',targetField:'CUSTOMER_ID'}]`. */
  columns?: { field: string; targetField: string }[];
  /** The title of the tab or the dialog. */
  pageTitle?: string;
  /** Where the page opens: "tab" in a tab of the main page, "dialog" over this one; else in a window of its own. */
  mode?: 'tab' | 'dialog' | 'window' | (string & {});
  /** The field whose value is the link. */
  textField?: string;
  /** Answers the link's text in place of that value; an empty one makes no link. */
  onFormat?(this: JQuery, text: string, row: Row): string;
  /** A link has been pressed. Only `true` as its answer opens the page. */
  onClick?(this: JQuery, row: Row): unknown;
}

const optionsFor = (source: Element): DrillOptions => optionsOf<DrillOptions>($(source as HTMLElement), 'drilldown');

/** The row in whose line an element stands. */
function rowOf(link: Element): Row | undefined {
  const [grid] = gridsOf($(link).closest('.datagrid').find('.datagrid-main'));
  return grid?.set.rows[indexAt(grid, link)];
}

function open(key: string, { page = '', pageTitle = ' ', mode }: DrillOptions): void {
  const form = `${page}${page.includes('?') ? '&' : '?'}p=${key}`;
  if (mode === 'tab') callWindow('top', 'openForm', key, pageTitle, '', { form });
  else if (mode === 'dialog') {
    const size = { width: window.innerWidth, height: window.innerHeight };
    const dialog = openDialog({ title: pageTitle, draggable: false, ...size, frame: `./${form}` });
    askBeforeDrop(dialog, () => holdsUnsaved(dialog[0]));
  } else openPage(`./${form}`);
}

const methods = {
  ...common<DrillOptions>('drilldown', (source) => void $(source).hide()),

  /** @internal The link that a row shows; nothing for a row without a text. */
  createLink(set: JQuery, row: Row): string {
    const [source] = set.get();
    const { textField, onFormat } = source ? optionsFor(source) : {};
    const text = `${row[textField ?? ''] ?? ''}`;
    const shown = onFormat ? guard('drilldown onFormat', source, () => onFormat.call(contextOf(source), text, row), text) : text;
    return shown ? `<a href="#" class="drilldown-link">${escapeText(shown)}</a>` : '';
  },

  /** @internal */
  click(set: JQuery, link: Element): void {
    const row = rowOf(link);
    for (const source of row ? set.get() : []) {
      const options = optionsFor(source);
      const { page, targetRemoteName, columns = [], onClick } = options;
      if (!row || !page || !targetRemoteName) continue;
      if (onClick && !guard('drilldown onClick', source, () => onClick.call(contextOf(source), row), false)) continue;
      const whereItems: WhereItem[] = columns.map(({ field, targetField }) => ({ field: targetField, operator: '=', value: row[field] }));
      open(storePageParameters({ targetRemoteName, whereItems }), options);
    }
  },
};

install('drilldown', methods);

// Links find their control again when they are pressed, by the selector with which they were made.
$(document).on('click', '[data-drilldown] a', (event) => {
  event.preventDefault();
  const selector = event.currentTarget.closest('[data-drilldown]')?.getAttribute('data-drilldown') ?? '';
  controlNamed('drilldown')?.call($(selector), 'click', event.currentTarget);
});

declare module '../../kit/desktop/control' {
  interface Controls {
    drilldown: typeof methods;
  }
}
