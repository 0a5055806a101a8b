// `flow`: the work list of phone pages, with what can be done with an item at once.
import $ from 'jquery';
import type { FlowRow } from '../../data/workflow/item';
import { pageAround } from '../around';
import { countMessages, nameButtons } from '../buttons';
import { textOf } from '../form/children';
import { openItemPage, storeItem } from '../itemPage';
import { kit } from '../kit';
import { showFailure, tell } from '../messages';
import { call, controlNamed, createControl } from '../registry';
import { sysmsgTable } from '../texts';
import { columnsOf, type EntryOptions, entryMarkup, hiddenEntries, isRetakable, type ListType } from './entries';
import { act, askList, failureOn } from './sending';
import { captionsIn, label, labelTitles } from './texts';
import { loggedOnUser, readUser } from './user';

const defaults = {
  ToDoListText: 'Todo',
  ToDoHisText: 'History',
  NotifyText: 'Notify',
  DelayText: 'Delay',
  SubmitText: 'Submit',
  ApproveText: 'Approve',
  ReturnText: 'Return',
  RejectText: 'Reject',
  PlusText: 'Plus',
  FlowDeleteText: 'Delete',
  PauseText: 'Pause',
  CommentText: 'Comment',
  UploadText: 'Upload File',
  FLOW_DESC: 'flow',
  D_STEP_ID: 'work name',
  S_STEP_ID: 'work name',
  USERNAME: 'sender',
  SENDTO_NAME: 'send to',
  STATUS: 'status',
  FORM_PRESENT_CT: 'flow condition',
  REMARK: 'infomation',
  UPDATE_WHOLE_TIME: 'update date',
  URGENT: 'Urgent',
  IMPORTANT: 'Important',
  Info: ' ',
};

/** Page scripts may put their own in its place. */
const RetakeVisible = (item: FlowRow): boolean => isRetakable(item, item.S_USER_ID ? loggedOnUser() : '');
const own = Object.assign(window, { RetakeVisible });

/** In the form's place: the back key doesn't lead to an item that has moved on. */
const fromForm = (): void => window.location.replace('../mainflow.html');

/** The page of the item takes the place of the list. */
const open = (item: FlowRow): void => {
  if (openItemPage(item)) kit().showLoading({ isTextVisible: false });
};

const goTo = (page: string) => (item: FlowRow) => {
  storeItem(item);
  kit().changePage(`${page}.html`, { transition: 'slide' });
};

const aroundOf = (element: HTMLElement): JQuery => $(pageAround(element) ?? document.body);

/** The menu for what was pressed: its entries concern that item alone. */
function openMenu(element: HTMLElement, type: ListType, pressed: HTMLElement): void {
  const item = $(pressed).closest('li').data('row') as FlowRow | undefined;
  const [popup] = aroundOf(element).find<HTMLElement>(`.${type}PopUp`);
  if (!item || !popup) return;
  const steps: Record<string, (item: FlowRow) => void> = {
    open,
    approve: goTo('approve'),
    return: goTo('return'),
    hasten: goTo('hasten'),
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

const closeMenu = (element: HTMLElement, type: ListType): void => {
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

/** Shows a list anew, and marks its tab. */
function refresh(element: HTMLElement, type: ListType): void {
  const read = { type };
  reads.set(element, read);
  const isWanted = (): boolean => element.isConnected && reads.get(element) === read;
  const list = aroundOf(element).find('ul.flow').empty();
  $(element).find('a.todolist, a.todohis, a.notify, a.delay').removeClass('ui-btn-active');
  $(element).find(`a.${type.toLowerCase()}`).addClass('ui-btn-active');
  askList<FlowRow>(type, type === 'Delay' ? { Level: 0 } : {}, {
    success: (items) => isWanted() && showItems(element, list, type, items),
    failure: (request) => isWanted() && showFailure(request, () => failureOn(element)(request)),
    completion: kit().showLoading({ text: textOf('datagrid', 'loadingMessage') }),
  });
}

// Whoever goes back from an item finds the page as it was left; the item may have moved on.
window.addEventListener('pageshow', ({ persisted }) => {
  if (!persisted) return;
  for (const element of $<HTMLElement>('.tarn-flow').get()) {
    const read = reads.get(element);
    if (read) call('flow', element, 'refresh', read.type);
  }
});

/** The column captions that the server keeps in one text, by their place in it. */
const COLUMNS = { S_STEP_ID: 1, USERNAME: 3, STATUS: 6, REMARK: 4, UPDATE_WHOLE_TIME: 5 };

function nameColumns(): void {
  const captions = captionsIn('OrvoNetClient/FrmClientMain/ToDoListColumns', ',');
  const { defaults } = controlNamed('flow') ?? {};
  if (!captions || !defaults) return;
  for (const [column, place] of Object.entries(COLUMNS)) defaults[column] = captions[place]?.trim() ?? '';
}

function initialize(element: JQuery): void {
  nameButtons();
  countMessages();
  readUser();
  call('flow', element, 'refresh', 'ToDoList');
  const captions = captionsIn('Web/webClientMainFlow/UIText', ';');
  label(element, captions, { 'a.todolist': 2, 'a.todohis': 3, 'a.notify': 16, 'a.delay': 4 });
  label(aroundOf(element[0]), captions, {
    '.ToDoListPopUp a.open, .ToDoHisPopUp a.open, .NotifyPopUp a.open, .DelayPopUp a.open': 9,
    '.ToDoListPopUp a.approve': 6,
    '.ToDoListPopUp a.return': 8,
    '.ToDoHisPopUp a.retake': 14,
    '.ToDoHisPopUp a.hasten': 18,
    '.NotifyPopUp a.delete': 15,
  });
  nameColumns();
  labelTitles();
}

/** Whether an action was called from the work list, not from the form of an item. */
const isList = (element: HTMLElement): boolean => element.matches('.tarn-flow');

createControl('flow', {
  marker: 'tarn-flow',
  defaults,
  methods: {
    initialize,
    refresh(set, type: ListType) {
      for (const element of set.get()) refresh(element, type);
    },
    createItem: (set, entry: EntryOptions) => (set.length ? entryMarkup(entry, controlNamed('flow')?.defaults ?? {}) : undefined),
    pauseFlow([element], item: FlowRow) {
      if (!element) return;
      void act(element, 'Pause', item, () => {
        void tell(`${sysmsgTable('getValue', 'FLClientControls/FLNavigator/PauseSucceed') ?? ''}`).then(fromForm);
      });
    },
    retakeFlow([element], item: FlowRow) {
      if (!element) return;
      void act(element, 'Retake', item, (answer) => {
        void tell(answer);
        closeMenu(element, 'ToDoHis');
        call('flow', element, 'refresh', 'ToDoHis');
      });
    },
    deleteFlow([element], item: FlowRow) {
      if (!element) return;
      void act(element, 'FlowDelete', item, () => {
        if (!isList(element)) {
          fromForm();
          return;
        }
        closeMenu(element, 'Notify');
        call('flow', element, 'refresh', 'Notify');
      });
    },
    rejectFlow([element], item: FlowRow) {
      void act(element ?? document.body, 'Reject', item, (answer) => {
        window.alert(answer);
        fromForm();
      });
    },
  },
});
