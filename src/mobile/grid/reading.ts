// Reads a grid's rows, page by page. Only the newest read's answer is shown, with all the texts that its cells look up.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import { guard } from '../../kit/control/faults';
import { getParameter } from '../../platform/address';
import type { FailedRequest } from '../../platform/requests';
import { partsReady } from '../control/equipment';
import { kit } from '../control/kit';
import { call } from '../control/registry';
import { pageAround } from '../control/surroundings';
import type { Kept } from '../offline/answers';
import { noteSilence, setOnline } from '../offline/flag';
import { keeps } from '../offline/keeping';
import { takeOver } from '../offline/older';
import { settleSent } from '../offline/run';
import { putTexts, readAhead, type Sought } from '../server/lookups';
import { hasNetwork } from '../server/network';
import { type QueryWord, type RowsAnswer, readRows } from '../server/requests';
import { showFailedRead, showFailure } from '../texts/messages';
import { findAdded, markAdded } from './added';
import { soughtFor } from './cells';
import { forbid, NO_ROWS, navigation, presentation, queryFor } from './conditions';
import { drawnIn } from './drawn';
import { keepRows, keptAfterAll, keptFor, rowsToShow } from './kept';
import { defaults, drawRows, type GridOptions, optionsOfGrid, runHandler, stateOf } from './model';

/** A page that a workflow item has opened shows its row by itself, so long after the rows. */
const OPENING = 1500;

/** Whether the first answer since the last read has been seen: one row opens, whichever grid of the page it stands in. */
let isOpened = false;

/** Nothing opens over what the user has opened meanwhile. */
function open(grid: HTMLElement, operation: 'insertRow' | 'editRow' | 'viewRow', index?: number): void {
  if (grid.isConnected && kit().activePage() === pageAround(grid)) call('datagrid', grid, operation, index);
}

/** Until then the page says that something is on its way. */
function openLater(...form: Parameters<typeof open>): void {
  const end = kit().showLoading({ text: defaults.loadingMessage });
  window.setTimeout(async () => {
    await partsReady();
    end();
    open(...form);
  }, OPENING);
}

function openItem(grid: HTMLElement, isAtOnce: boolean): void {
  if (isOpened || optionsOfGrid(grid).parentObjectID) return;
  isOpened = true;
  const isPast = getParameter('FLNAVMODE') === '6';
  const operation = getParameter('NAVIGATOR_MODE') === '2' && !isPast ? 'editRow' : 'viewRow';
  if (!presentation()) return;
  if (isAtOnce) open(grid, operation, 0);
  else openLater(grid, operation, 0);
}

function show(...shown: [grid: HTMLElement, answer: RowsAnswer, isKept?: boolean, isGuess?: boolean, onTop?: Row]): void {
  const parts = partsReady();
  if (parts) void parts.then(() => show(...shown));
  else draw(...shown);
}

function draw(grid: HTMLElement, { rows, keys = '', total }: RowsAnswer, isKept = false, isGuess = false, onTop?: Row): void {
  const options = optionsOfGrid(grid);
  if (rows) {
    options.keys = keys ? keys.split(',') : [];
    options.pageCount = Math.ceil(Number(total) / options.pageSize) || 0;
    const state = stateOf(grid);
    const { pageNumber, whereString, isSearched, sought } = options;
    const isTurned = !!state.shown && state.shown.pageNumber !== pageNumber;
    state.shown = isGuess ? undefined : { pageNumber, whereString, isSearched, sought };
    state.isClosed ||= isGuess;
    drawRows(grid, rowsToShow(grid, onTop ? [onTop, ...rows] : rows));
    if (isTurned) drawnIn(grid)[0]?.scrollIntoView({ block: 'nearest' });
    markAdded(grid);
  }
  endLoading(grid);
  runHandler(grid, 'onLoadSuccess');
  openItem(grid, isKept);
}

/** What the device has kept, with the texts that belonged to it. */
function showKept(grid: HTMLElement, { answer, texts = [], isGuess }: Kept): void {
  putTexts(grid, texts);
  show(grid, answer, true, isGuess);
}

function endLoading(grid: HTMLElement): void {
  const state = stateOf(grid);
  state.endLoading?.();
  state.endLoading = undefined;
}

/** Whether nobody misses the rows: the page has been left, and reads its details anew with the next record. */
const isLeft = (grid: HTMLElement): boolean =>
  !grid.isConnected || (!!optionsOfGrid(grid).parentObjectID && pageAround(grid) !== kit().activePage());

/** The rows from before stay, with what was asked for to get them. A grid that has none yet offers to try again. */
function fail(grid: HTMLElement, request: FailedRequest, query: QueryWord): void {
  const [options, state] = [optionsOfGrid(grid), stateOf(grid)];
  const warn = (message: string): void => void (isLeft(grid) || call('datagrid', grid, 'warning', message));
  if (!hasNetwork()) setOnline(false);
  if (isUnanswered(request) && grid.isConnected) noteSilence();
  const kept = isUnanswered(request) ? keptAfterAll(grid, query) : undefined;
  if (kept) {
    showKept(grid, kept);
    if (hasNetwork()) showFailure(request, warn);
    return;
  }
  Object.assign(options, state.shown);
  if (!state.shown) {
    state.isUnread = true;
    call('datagrid', grid, 'createToolItem', []);
  }
  endLoading(grid);
  // Without a network nothing is said, unless other rows were wanted than those that stay.
  if (keeps(options) && state.shown) showFailure(request, warn);
  else showFailedRead(request, warn);
}

/** The lists that the form for its rows offers are on their way together with the rows; turning pages asks for none. */
function readLists({ editPage, pageNumber }: GridOptions, mustAsk = false, shownPage = pageNumber): void {
  const fields = $(editPage ?? '').find('.tarn-selects, .tarn-radiobuttons, .tarn-checkboxes, .tarn-refval');
  if (pageNumber === shownPage) call('selects', fields, 'readAhead', mustAsk);
}

/** A page whose last rows have been deleted, by whomever, gives way to the last one that exists. */
function isPast(options: GridOptions, { rows, total }: RowsAnswer): boolean {
  const last = Math.max(1, Math.ceil(Number(total) / options.pageSize));
  if (!rows || rows.length || !(options.pageNumber > last)) return false;
  options.pageNumber = last;
  return true;
}

/**
 * What the page puts in the place of the user's search, or adds to it, holds beside that. It finds the search in brackets: they tell it from a
 * condition of its own that begins alike, and keep an "or" in it together.
 */
function tellPage(grid: HTMLElement): void {
  const options = optionsOfGrid(grid);
  const { sought } = options;
  const group = `(${sought})`;
  if (sought && options.whereString === sought) options.whereString = group;
  runHandler(grid, 'onBeforeLoad');
  const { whereString } = options;
  if (!sought || !whereString) return;
  if (whereString === group) options.whereString = sought;
  else if (!whereString.includes(group)) options.whereString = `(${whereString}) and ${group}`;
}

function read(grid: HTMLElement): void {
  const { remoteName, tableName } = optionsOfGrid(grid);
  if (!remoteName || !tableName) return;
  tellPage(grid);
  const query = queryFor(grid);
  const options = optionsOfGrid(grid);
  const state = stateOf(grid);
  isOpened = false;
  forbid(options);
  if (navigation() === 'insert' && !options.parentObjectID && !state.started) openLater(grid, 'insertRow');
  void takeOver(grid).catch(() => undefined); // they stay where they are
  const kept = keptFor(grid, query);
  const { mustAsk } = state;
  Object.assign(state, { mustAsk: false, isClosed: query.whereString === NO_ROWS });
  if (kept) {
    state.reads.forget();
    showKept(grid, kept);
    return;
  }
  state.endLoading ??= kit().showLoading({ text: defaults.loadingMessage });
  readLists(options, mustAsk, state.shown?.pageNumber);
  let onTop: Row | undefined;
  let isGone = false;
  const steps = {
    success(answer: RowsAnswer): void {
      isGone = isPast(options, answer ?? {});
      if (isGone) return;
      if (answer?.rows) keepRows(grid, query, answer);
      show(grid, answer ?? {}, false, false, onTop);
    },
    failure: (request: FailedRequest) => fail(grid, request, query),
    completion() {
      endLoading(grid);
      if (isGone) call('datagrid', grid, 'load');
    },
  };
  state.reads.ask<RowsAnswer>(steps, (success, failure, completion) => {
    const turn = {};
    state.turn = turn;
    const ready = (answer: RowsAnswer): void => {
      try {
        success(answer);
      } finally {
        completion();
      }
    };
    readRows({ remoteName, tableName }, { page: options.pageNumber, rows: options.pageSize }, query, {
      success(answer) {
        const sought = (): Sought[] => soughtFor(grid, [...(onTop ? [onTop] : []), ...(answer?.rows ?? [])]);
        const goOn = (): void => {
          if (state.turn === turn) readAhead(grid, guard('lookups of datagrid', grid, sought, []), () => ready(answer));
        };
        const find = async (): Promise<void> => {
          onTop = await findAdded(grid, answer ?? {});
        };
        const waits = [keeps(options) && settleSent({ remoteName, tableName }), state.added && find()].filter(Boolean);
        if (waits.length) void Promise.allSettled(waits).then(goOn);
        else goOn();
      },
      failure(request) {
        failure(request);
        completion();
      },
    });
  });
}

export const load = (set: JQuery): void => set.get().forEach(read);

export function reload(set: JQuery): void {
  for (const grid of set.get()) {
    optionsOfGrid(grid).pageNumber = 1;
    call('datagrid', grid, 'load');
  }
}

export function setWhere(set: JQuery, whereString?: string): void {
  for (const grid of set.get()) {
    const options = optionsOfGrid(grid);
    options.whereString = whereString;
    options.sought = options.isSearched ? whereString : undefined;
    call('datagrid', grid, 'reload');
  }
}

/** Does nothing where there is no such page, nor before the first answer. */
const turnPage = (by: number) => (set: JQuery) => {
  for (const grid of set.get()) {
    const options = optionsOfGrid(grid);
    const page = options.pageNumber + by;
    if (page < 1 || (by > 0 && page > (options.pageCount ?? 0))) continue;
    options.pageNumber = page;
    stateOf(grid).added = undefined;
    call('datagrid', grid, 'load');
  }
};
export const [nextPage, previousPage] = [turnPage(1), turnPage(-1)];
