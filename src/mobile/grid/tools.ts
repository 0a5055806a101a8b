// The bars of tools above and below a grid's rows.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { kit } from '../control/kit';
import { call } from '../control/registry';
import { pageAround } from '../control/surroundings';
import { refreshButtons } from '../offline/buttons';
import { isBelowNew, keeps } from '../offline/keeping';
import { defaults, type GridOptions, optionsOfGrid, stateOf } from './model';

/**
 * The tests are asked whenever a tool is prepared, which createToolItem does at each drawing; a
 * tool without a test stays visible or enabled.
 */
interface Tool {
  title?: keyof typeof defaults;
  isHidden?(options: GridOptions, grid: HTMLElement): boolean;
  /** It would lead nowhere now. */
  isIdle?(options: GridOptions): boolean;
  press(grid: HTMLElement, options: GridOptions): void;
}

const runs = (operation: 'insertRow' | 'previousPage' | 'nextPage' | 'openQuery' | 'export' | 'offlineSend') => (grid: HTMLElement) =>
  void call('datagrid', grid, operation);

/**
 * Keyed by the class that marks an anchor as this tool. An anchor with two of these classes
 * becomes the one that stands first here, since toolOf takes the first match.
 */
const TOOLS: Record<string, Tool> = {
  'grid-insert': {
    title: 'insertText',
    // A missing allowAdd permits inserting; only an explicit false hides the button.
    isHidden: (options, grid) => options.allowAdd === false || !!stateOf(grid).isUnread || (isBelowNew(grid) && !keeps(options)),
    press: runs('insertRow'),
  },
  'grid-previous': { title: 'previousPageText', isIdle: ({ pageNumber }) => pageNumber < 2, press: runs('previousPage') },
  'grid-next': {
    title: 'nextPageText',
    // A missing page count is taken as 0, so the button is idle then. On page 2 of 3 it works, on
    // page 3 of 3 it is idle.
    isIdle: ({ pageNumber, pageCount = 0 }) => pageNumber >= pageCount,
    press: runs('nextPage'),
  },
  'grid-query': {
    title: 'queryText',
    isHidden: ({ queryObjectID, queryMode }) => !queryObjectID || queryMode === 'panel',
    press: runs('openQuery'),
  },
  'grid-refresh': {
    title: 'refreshText',
    press(grid) {
      // Set before the call, so that the mark is already there when load runs.
      stateOf(grid).mustAsk = true;
      call('datagrid', grid, 'load');
    },
  },
  'grid-export': { press: runs('export') },
  'grid-exportreport': { press: (grid, { reportFileName }) => void call('datagrid', grid, 'exportReport', reportFileName) },
  'grid-return': {
    title: 'backText',
    isHidden: ({ parentObjectID }) => !parentObjectID,
    press: (_grid, { parentObjectID }) => kit().changePage(`${parentObjectID}`, { transition: 'slide', isReverse: true, role: 'page' }),
  },
  'grid-offlineSend': { title: 'offlineSendText', isHidden: (options) => !keeps(options), press: runs('offlineSend') },
};

const toolOf = ({ classList }: Element): Tool | undefined => Object.entries(TOOLS).find(([look]) => classList.contains(look))?.[1];

function prepare(anchor: HTMLElement, grid: HTMLElement): void {
  // The role comes before the early return: an anchor of the template that is no known tool still
  // becomes a button when its bar is enhanced.
  anchor.dataset.role = 'button';
  const tool = toolOf(anchor);
  if (!tool) return;
  const options = optionsOfGrid(grid);
  if (tool.title) anchor.title = defaults[tool.title] as string;
  if (tool.isIdle) kit()[tool.isIdle(options) ? 'disable' : 'enable'](anchor);
  // The page's own tools stay in place and are prepared again at each drawing. Without taking off
  // the earlier handler, one press would run the operation several times.
  $(anchor)
    .toggle(!tool.isHidden?.(options, grid))
    .off('click.tool')
    .on('click.tool', (event) => {
      event.preventDefault();
      // Read again at the press, because options such as the page number may have changed since
      // the tool was prepared.
      tool.press(grid, optionsOfGrid(grid));
    });
}

const templateOf = (grid: HTMLElement): JQuery =>
  guard('toolItemObjectID of datagrid', grid, () => $(optionsOfGrid(grid).toolItemObjectID ?? ''), $());

/** Tools that the page brings beside the grid, or in a block there, serve the next grid, else the last one. */
function ownTools(grid: HTMLElement): HTMLElement[] {
  // The template is left out because its tools are only copied from, and the grid's bars because
  // createToolItem prepares those itself.
  const blocks = $(grid).siblings().not(templateOf(grid)).not('.grid-header, .grid-footer, [data-role="popup"]');
  const grids = $(grid).parent().children('.tarn-datagrid').get();
  const isAhead = (tool: Element) => (other: Element) => tool.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING;
  // With grids A and B side by side, a tool before A serves A, one between them serves B, and one
  // after B also serves B, as no grid follows it.
  return blocks
    .filter('a')
    .add(blocks.children('a'))
    .get()
    .filter((tool) => toolOf(tool) && (grids.find(isAhead(tool)) ?? grids[grids.length - 1]) === grid);
}

/** What stands beside the grid for good: the page's own tools, and the words for a grid without rows, which are read out when they come. */
export function dress(grid: HTMLElement, count = 0): HTMLElement {
  const state = stateOf(grid);
  for (const anchor of ownTools(grid)) {
    prepare(anchor, grid);
    kit().enhance(anchor);
  }
  state.note ??= $('<p class="grid-note" role="status"></p>')[0];
  if (!state.note.isConnected) $(grid).after(state.note);
  // An empty page among several gets no words: with no rows but a page count of 2, the text stays
  // blank.
  const text = count || state.isUnread || state.isClosed || (optionsOfGrid(grid).pageCount ?? 0) > 1 ? '' : defaults.noRowsText;
  // Writing the same text would still replace the node, and a status region could be read out
  // again.
  if (state.note.textContent !== text) state.note.textContent = text;
  return state.note;
}

/** Where bars stand; the lower one of both only under rows. */
function placesFor({ toolItemsPosition: place }: GridOptions, rows: readonly Row[]): ('header' | 'footer')[] {
  if (place === 'both') return rows.length ? ['header', 'footer'] : ['header'];
  // Without a position the bar goes below; a value other than these three gives no bar at all.
  return place === 'top' ? ['header'] : !place || place === 'bottom' ? ['footer'] : [];
}

/** Whoever works with the keyboard goes on with the same button, of a bar or of a row. Answers what finds it when that one has gone. */
export function keepFocus(places: readonly HTMLElement[]): (made: readonly HTMLElement[]) => void {
  const { activeElement } = document;
  // Has to run while the old elements still stand, since removing them loses the focus. The result
  // is -1 when the focus is elsewhere, and nothing is moved later.
  const at = places.findIndex((place) => place.contains(activeElement));
  const [look] = /\bgrid-\w+/.exec(activeElement?.className ?? '') ?? [];
  return (made) => {
    // When the focus was in the footer, at 1, and the new drawing has just a header, the first
    // place is searched instead.
    if (at >= 0 && look && !activeElement?.isConnected)
      (made[at] ?? made[0])?.querySelector<HTMLElement>(`.${look}`)?.focus({ preventScroll: true });
  };
}

/** A page without a button that sends what waits gets one, which shows while something does. */
function addSender(grid: HTMLElement): void {
  const [bar] = stateOf(grid).bars;
  if (!bar || !keeps(optionsOfGrid(grid)) || $(pageAround(grid) ?? bar).find('.grid-offlineSend').length) return;
  $('<a class="grid-offlineSend is-added"></a>').appendTo(bar);
}

export function createToolItem(set: JQuery, rows: readonly Row[] = []): void {
  for (const grid of set.get()) {
    const state = stateOf(grid);
    const options = optionsOfGrid(grid);
    const items = templateOf(grid).contents();
    // Must precede the bars: the footer is put after this note, which gives the order header,
    // grid, note, footer.
    const note = dress(grid, rows.length);
    const giveFocus = keepFocus(state.bars);
    $(state.bars).remove();
    state.bars = placesFor(options, rows).map((place) => {
      // Copies go into the bars, so the template keeps its content for the second bar and for
      // later drawings.
      const bar = $(`<div class="grid-${place}"><div></div></div>`).append(items.clone());
      if (place === 'header') bar.insertBefore(grid);
      else bar.insertAfter(note);
      return bar[0];
    });
    // Before the loop, so that an added button gets its role and handler like the others.
    addSender(grid);
    for (const bar of state.bars) {
      for (const anchor of $(bar).find('a').get()) prepare(anchor, grid);
      kit().enhance(bar);
    }
    giveFocus(state.bars);
    // Comes last because it looks for anchors that already have the button role, and because it
    // hides an added sender again when nothing waits, which prepare has just shown.
    if (keeps(options)) refreshButtons();
  }
}
