// The items of the work list, and the menu of each.
import $ from 'jquery';
import type { FlowRow } from '../../data/workflow/item';
import { session } from '../../platform/storage';
import { kit } from '../control/kit';
import { call, controlNamed, textOf } from '../control/registry';
import { pageAround } from '../control/surroundings';
import { handItem, openItemPage } from '../pages/itemPage';
import { showFailure } from '../texts/messages';
import { columnsOf, hiddenEntries, isRetakable, type ListType } from './entries';
import { askList, failureOn } from './sending';
import { loggedOnUser } from './user';

/** Page scripts may put their own in its place. */
const RetakeVisible = (item: FlowRow): boolean => isRetakable(item, item.S_USER_ID ? loggedOnUser() : '');
const own = Object.assign(window, { RetakeVisible });

const LEFT = 'flowList';

/** The page of the item takes the place of the list. */
const openFrom =
  (type: ListType) =>
  (item: FlowRow): void => {
    if (openItemPage(item)) session.set(LEFT, type);
  };

/** The list from which an item was opened, for whoever comes back from there. */
export function listLeft(): ListType {
  const type = session.get(LEFT) as ListType | '';
  session.remove(LEFT);
  return type || 'ToDoList';
}

// Who finds the list as it was left needs no hint any more.
$(document).on('pageshown', ({ target }) => void ($(target).find('.tarn-flow').length && session.remove(LEFT)));

const goTo = (page: string, type: ListType) => (item: FlowRow) => {
  handItem(item);
  session.set(LEFT, type);
  kit().changePage(`${page}.html`, { transition: 'slide' });
};

export const aroundOf = (element: HTMLElement): JQuery => $(pageAround(element) ?? document.body);

/** The menu for what was pressed: its entries concern that item alone. */
function openMenu(element: HTMLElement, type: ListType, pressed: HTMLElement): void {
  const item = $(pressed).closest('li').data('row') as FlowRow | undefined;
  const [popup] = aroundOf(element).find<HTMLElement>(`.${type}PopUp`);
  if (!item || !popup) return;
  const steps: Record<string, (item: FlowRow) => void> = {
    open: openFrom(type),
    approve: goTo('approve', type),
    return: goTo('return', type),
    hasten: goTo('hasten', type),
    retake: (row) => call('flow', element, 'retakeFlow', row),
    delete: (row) => call('flow', element, 'deleteFlow', row),
  };
  const hidden = hiddenEntries(item, own.RetakeVisible);
  for (const [name, step] of Object.entries(steps)) {
    const link = $(popup).find(`a.${name}`).off('click.flow');
    link.closest('li').add(link).toggle(!hidden.includes(name));
    link.on('click.flow', (event) => {
      event.preventDefault();
      step(item);
    });
  }
  kit().openPopup(popup, { near: pressed });
}

export const closeMenu = (element: HTMLElement, type: ListType): void => {
  for (const popup of aroundOf(element).find<HTMLElement>(`.${type}PopUp`)) kit().closePopup(popup);
};

/** The newest list that each control has asked for. */
const reads = new WeakMap<Element, { type: ListType }>();

function showItems(element: HTMLElement, list: JQuery, type: ListType, items: FlowRow[]): void {
  const head = $('<li data-role="list-divider"></li>').text(`${controlNamed('flow')?.defaults[`${type}Text`] ?? ''} `);
  head.append($('<span class="ui-li-count"></span>').text(items.length));
  list.empty().append(head);
  for (const row of items) {
    if (type === 'ToDoHis') Object.assign(row, { FLNAVMODE: 6, NAVMODE: 0 });
    const entry = { row, titleColumn: 'FLOW_DESC', columns: columnsOf(type) };
    $(`${call('flow', element, 'createItem', entry)}`)
      .data('row', row)
      .appendTo(list);
  }
  list.off('click.flow').on('click.flow', 'li > a', (event) => {
    event.preventDefault();
    openMenu(element, type, event.currentTarget);
  });
  for (const one of list) kit().refresh(one);
}

/** Shows a list anew, and marks its tab. One that is read `quietly` has something else to tell than why it can't be had. */
export function refresh(element: HTMLElement, type: ListType, quietly = false): void {
  const read = { type };
  reads.set(element, read);
  const isWanted = (): boolean => element.isConnected && reads.get(element) === read;
  const list = aroundOf(element).find('ul.flow').empty();
  $(element).find('a.todolist, a.todohis, a.notify, a.delay').removeClass('ui-btn-active');
  $(element).find(`a.${type.toLowerCase()}`).addClass('ui-btn-active');
  askList<FlowRow>(type, type === 'Delay' ? { Level: 0 } : {}, {
    success: (items) => isWanted() && showItems(element, list, type, items),
    failure: (request) => isWanted() && !quietly && showFailure(request, () => failureOn(element)(request)),
    completion: kit().showLoading({ text: textOf('datagrid', 'loadingMessage') }),
  });
}

/** An item may have moved on: its list is read anew, at once or as soon as it is seen again. */
function readAgain(quietly: boolean): void {
  for (const element of $<HTMLElement>('.tarn-flow').get()) {
    const read = (): void => {
      const { type } = reads.get(element) ?? {};
      if (type) call('flow', element, 'refresh', type, quietly);
    };
    if (element.getClientRects().length) read();
    else pageAround(element)?.addEventListener('pageshown', read, { once: true });
  }
}
$(document).on('flowchanged', () => readAgain(true));
// Whoever goes back from an item finds the page as it was left.
window.addEventListener('pageshow', ({ persisted }) => persisted && readAgain(false));
