// `flowpage`: the pages on which a workflow item is sent on. Each has the fields that its action needs.
import $ from 'jquery';
import type { FlowRow } from '../../data/workflow/item';
import { eachEnded, fileNames } from '../../data/workflow/receivers';
import { waitingIn } from '../../kit/waiting';
import { mayHoldEntries } from '../control/entered';
import { setCaption } from '../control/markup';
import { call, createControl, textOf } from '../control/registry';
import { takeItem } from '../pages/itemPage';
import { tell } from '../texts/messages';
import { addPhoto, attachedIn, fileAddress, preparePhotos, showFiles, showPicture } from './attachments';
import { askChoices, choicesReady } from './choices';
import type { Active, Entered } from './fields';
import { act, toList } from './sending';
import { captionsIn, label, labelTitles } from './texts';

/** The item that the page was opened for: another tab or a push message may put a new one in the store. */
const items = new WeakMap<Element, FlowRow>();

/** Whose user has pressed Cancel: that drops all without a question. */
const dropped = new WeakSet<Element>();

const ticked = (page: HTMLElement, list: string): string[] =>
  $(page)
    .find<HTMLInputElement>(`ul.${list} input.tarn-checkbox:checked`)
    .get()
    .map(({ id }) => id);

/** All that the user has chosen and written; a page has only some of it. */
function readPage(page: HTMLElement, active: Active): Entered {
  const find = (place: string): JQuery => $(page).find(place).first();
  const users = ticked(page, 'user');
  const isForOthers = active === 'Plus' || active === 'Notify';
  return {
    users: eachEnded(users.map((id) => `U:${id}`)),
    users1: eachEnded(users.map((id) => `${id}:UserId`)),
    roles: isForOthers ? eachEnded(ticked(page, 'role')) : `${find('select.role').val() ?? ''}`,
    important: !!find('input.important').prop('checked'),
    urgent: !!find('input.urgent').prop('checked'),
    ATTACHMENTS: eachEnded(attachedIn(page)),
    returnstep: `${find('select.step').val() ?? ''}`,
    returnsteptext: find('select.step').find('option:selected').text(),
    suggest: `${find('textarea.suggest').val() ?? ''}`,
  };
}

/** Lists and photos on their way come first; nothing goes out without them. */
async function ready(page: HTMLElement, item: FlowRow): Promise<boolean> {
  const [hasLists, hasPhotos] = await Promise.all([choicesReady(page, item), waitingIn(page) ?? true]);
  return hasLists && hasPhotos;
}

const sends =
  (active: Active, done: (page: HTMLElement, answer: string) => void) =>
  ([page]: JQuery): void => {
    const item = page && items.get(page);
    if (!item) return;
    const entered = async (): Promise<Entered | undefined> => ((await ready(page, item)) ? readPage(page, active) : undefined);
    void act(page, active, item, (answer) => done(page, answer), entered);
  };

const withLines = (answer: string): string => answer.replace(/<\/br>|<br\/>/g, '\r\n');

function end(page: HTMLElement, buttons: string): void {
  $(page).find(buttons).hide();
  items.delete(page);
}

/** The item has moved on: the list shows what is left to do. */
const sendsOn = (active: Active) =>
  sends(active, (page, answer) => {
    end(page, 'a.ok, a.preview, a.file');
    void tell(withLines(answer)).then(toList);
  });

const informs = (active: Active, then?: () => void) =>
  sends(active, (page, answer) => {
    end(page, 'a.ok');
    void tell(withLines(answer));
    then?.();
  });

function initialize(element: JQuery): void {
  const [page] = element;
  const item = takeItem();
  if (!item) {
    toList();
    return;
  }
  items.set(page, item);
  const first = { 'label.suggest': 'REMARK', 'label.important': 'IMPORTANT', 'label.urgent': 'URGENT' } as const;
  for (const [place, name] of Object.entries(first)) setCaption(element.find(place), textOf('flow', name));
  setCaption(element.find('a.ok'), textOf('form', 'okText'));
  setCaption(element.find('a.close'), textOf('form', 'cancelText'));
  const remark = element.find('textarea.suggest');
  element.find('a.close').on('click', () => {
    remark.val('');
    dropped.add(page);
  });
  element.on('input change', () => void dropped.delete(page));
  call('flowpage', element, 'load', item);
  label(element, captionsIn('FLClientControls/SubmitConfirm/UIText', ','), {
    'label.suggest': 3,
    'label.important': 1,
    'label.urgent': 2,
    'label.remark': 3,
    'label.role': 5,
    'label.returnTo': 10,
    'a.ok': 6,
    'a.close': 7,
    'a.preview': 14,
    'a.file': 12,
  });
  labelTitles();
  if (element.find('a.file').length) preparePhotos();
}

/** Whether something was written, ticked or attached. */
const isEntered = (page: HTMLElement, { ATTACHMENTS }: FlowRow): boolean =>
  !!$(page).find('textarea.suggest').val() ||
  !!waitingIn(page) ||
  ['user', 'role'].some((list) => ticked(page, list).length) ||
  `${attachedIn(page)}` !== `${fileNames(ATTACHMENTS)}`;

/** Once the action is done there is nothing left to send. */
mayHoldEntries('tarn-flowpage', (page) => {
  const item = items.get(page);
  return !!item && !dropped.has(page) && isEntered(page, item);
});

const control = createControl('flowpage', {
  marker: 'tarn-flowpage',
  methods: {
    initialize,
    /** @internal */
    load(set, item: FlowRow) {
      for (const page of set.get()) {
        $(page)
          .find('input.important')
          .prop('checked', `${item.FLOWIMPORTANT}` === '1');
        $(page)
          .find('input.urgent')
          .prop('checked', `${item.FLOWURGENT}` === '1');
        askChoices(page, item);
        showFiles(page, item.ATTACHMENTS);
      }
    },
    submitFlow: sendsOn('Submit'),
    approveFlow: sendsOn('Approve'),
    /** Shows the way of the item as a picture. */
    previewFlow: sends('Preview', (page, file) => file && showPicture(page, fileAddress('PreView', file), file)),
    returnFlow: sendsOn('Return'),
    plusFlow: informs('Plus', toList),
    notifyFlow: informs('Notify'),
    hastenFlow: informs('Hasten'),
    /** Takes a photo, which goes along with the item. */
    uploadFile([page]) {
      if (page) void addPhoto(page);
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    flowpage: typeof control;
  }
}
