// `flow`: the work list of phone pages, with what can be done with an item at once.
import type { FlowRow } from '../../data/workflow/item';
import { call, controlNamed, createControl } from '../control/registry';
import { countMessages, nameButtons } from '../pages/buttons';
import { sysmsgTable } from '../texts';
import { tell } from '../texts/messages';
import { type EntryOptions, entryMarkup, type ListType } from './entries';
import { aroundOf, closeMenu, listLeft, refresh } from './list';
import { act, fromForm, isList } from './sending';
import { captionsIn, label, labelTitles } from './texts';
import { readUser } from './user';

/**
 * The keys are looked up by composed names: a list type plus `Text` heads its list, a status code
 * leads to a text such as `ApproveText`, and a column name gives its caption. Renaming a key makes
 * the entry fall back to the bare code or column name.
 */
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
  RetakeText: 'Retake',
  DraftText: 'Draft',
  ValidateText: 'Validate',
  CloseText: 'Close',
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
  noPageText: 'This item has no page here that could be opened.',
  maybeDoneText: 'No answer came from the server, but this may have been done: the work list shows it.',
  listText: 'Work list',
};

/** The column captions that the server keeps in one text, by their place in it. */
const COLUMNS = { S_STEP_ID: 1, USERNAME: 3, STATUS: 6, REMARK: 4, UPDATE_WHOLE_TIME: 5 };

/**
 * Writes into the defaults that the registry holds, so the names apply to every work list. Place 4
 * of the server's text, counted from 0, names REMARK. A place that the text lacks gives an empty
 * caption, for which the entry shows the column name; without any text the English names stay.
 */
function nameColumns(): void {
  const captions = captionsIn('OrvoNetClient/FrmClientMain/ToDoListColumns', ',');
  const { defaults } = controlNamed('flow') ?? {};
  if (!captions || !defaults) return;
  for (const [column, place] of Object.entries(COLUMNS)) defaults[column] = captions[place]?.trim() ?? '';
}

/**
 * `listLeft` also forgets the list it returns, so it may be called only once per start. Captions
 * are looked up when entries are drawn, not when the list is asked for, so `nameColumns` can
 * follow the refresh. The numbers are places in the server's text; pop-ups are labelled through
 * the page around, as they lie outside the element.
 */
function initialize(element: JQuery): void {
  nameButtons();
  countMessages();
  readUser();
  call('flow', element, 'refresh', listLeft());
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

/**
 * The methods call each other by name through the registry. Those that act on an item take the
 * first element only, while `refresh` serves each one.
 */
const control = createControl('flow', {
  marker: 'tarn-flow',
  defaults,
  methods: {
    initialize,
    /** Shows the items of one kind: "ToDoList", "ToDoHis", "Notify" or "Delay". */
    refresh(set, type: ListType, quietly?: boolean) {
      for (const element of set.get()) refresh(element, type, quietly);
    },
    /** @internal */
    createItem: (set, entry: EntryOptions) => (set.length ? entryMarkup(entry, controlNamed('flow')?.defaults ?? {}) : undefined),
    /** @internal */
    pauseFlow([element], item: FlowRow) {
      // Without an element nothing is sent.
      if (!element) return;
      // The server's answer is not shown; a fixed text takes its place, and the form is left once
      // that message is done with.
      void act(element, 'Pause', item, () => {
        void tell(`${sysmsgTable('getValue', 'FLClientControls/FLNavigator/PauseSucceed') ?? ''}`).then(fromForm);
      });
    },
    /** @internal */
    retakeFlow([element], item: FlowRow) {
      if (!element) return;
      // Runs only on success. Retake is offered in the History menu alone, so that is the menu to
      // close and the list to read anew.
      void act(element, 'Retake', item, (answer) => {
        void tell(answer);
        closeMenu(element, 'ToDoHis');
        call('flow', element, 'refresh', 'ToDoHis');
      });
    },
    /** @internal */
    deleteFlow([element], item: FlowRow) {
      if (!element) return;
      void act(element, 'FlowDelete', item, () => {
        // The same action is used on an item's form, where there is no menu or list to bring up to
        // date; there the form is left instead.
        if (!isList(element)) {
          fromForm();
          return;
        }
        closeMenu(element, 'Notify');
        call('flow', element, 'refresh', 'Notify');
      });
    },
    /** @internal */
    rejectFlow([element], item: FlowRow) {
      // With an empty set the body stands in, so a rejection goes out even from a page without
      // this control.
      void act(element ?? document.body, 'Reject', item, (answer) => {
        // `alert` blocks, so the form is left only after the answer was read.
        window.alert(answer);
        fromForm();
      });
    },
  },
});

/**
 * Lets `call('flow', …)` check method names and arguments against this control.
 */
declare module '../control/registry' {
  interface Controls {
    flow: typeof control;
  }
}
