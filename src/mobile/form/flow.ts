// The buttons for the workflow item that a page was opened with, or that it starts.
import $ from 'jquery';
import { presentationOf } from '../../data/conditions';
import type { Row } from '../../data/records';
import { type Action, type ActionTable, decide, type FlowRow, visibleActions } from '../../data/workflow/item';
import { getParameter, getWholeParameter } from '../../platform/address';
import { local, readRecord } from '../../platform/storage';
import { mayHoldEntries } from '../control/entered';
import { kit } from '../control/kit';
import { call } from '../control/registry';
import { stateOf } from '../grid/model';
import { handItem } from '../pages/itemPage';
import { hasNetwork } from '../server/network';
import { sysmsgTable } from '../texts';
import { tell } from '../texts/messages';
import { formOptions, keysOf, setFlowButtons } from './state';

/** Drafts, and items that were taken or sent back. */
const BACK = ['NP', 'NF', '取回', 'Retake', 'NR', '退回', 'Return'];
const withPlus = (may: boolean, item: Action[]): Action[] => (may ? [...item, 'plus'] : item);
const approve = ({ PLUSAPPROVE }: FlowRow): Action[] => withPlus(PLUSAPPROVE === '1', decide('approve', 'return'));

/** What the server of phone pages lets a user do with an item, by the mode in which its page was opened. */
const ACTIONS: ActionTable = {
  0(item) {
    if (BACK.includes(`${item.STATUS}`)) return decide('approve', 'reject');
    return item.LISTID && !item.FLOWFILENAME ? approve(item) : ['submit', 'pause'];
  },
  1: approve,
  2: () => ['submit', 'reject', 'notify'],
  3: () => ['delete', 'comment'],
  5: () => decide('approve'),
  7: ({ STATUS }) => withPlus(STATUS === 'AA', decide('approve', 'return')),
  8: () => ['notify'],
  other: () => ['comment'],
};

interface Button {
  name: string;
  action: Action;
  /** The caption's place in the server's list. */
  caption: number;
  /** The row has to be saved before. */
  afterSave?: boolean;
  /** Not for an item that waits for added approvals. */
  decides?: boolean;
  press(form: HTMLElement): void;
}

/**
 * The item that the page was opened with, as its address names it: the store has one place for the whole phone, where another tab or a
 * push message may have put a new one. Values that the item lacks stand there as "null".
 */
function ownItem(): FlowRow | undefined {
  const named = [...new URLSearchParams(window.location.search)].filter(([name, value]) => name !== 'IsWorkflow' && value !== 'null');
  return getParameter('IsWorkflow') && getParameter('LISTID') ? Object.fromEntries(named) : readRecord<FlowRow>(local, 'flowrow');
}

/** The pages of the workflow client find the item in the store. */
const go = (page: string) => (): void => {
  const item = ownItem();
  if (item) handItem(item);
  changeTo(page);
};

const changeTo = (page: string): void => kit().changePage(`../${page}.html`, { transition: 'slide' });

/** The item as the page's row starts it. */
function startedItem(form: HTMLElement): FlowRow {
  const keys = keysOf(form).filter(Boolean);
  const row = call('form', form, 'getRow') as Row;
  return {
    FLOWFILENAME: getWholeParameter('FLOWFILENAME'),
    PROVIDER_NAME: formOptions(form).remoteName,
    FORM_KEYS: keys.map((key) => `${key};`).join(''),
    FORM_PRESENTATION: presentationOf(
      keys.filter((key) => (row[key] ?? '') !== ''),
      row,
    ),
    LISTID: '',
    FLOWPATH: '',
    STATUS: '',
    SENDTO_ID: '',
  };
}

/** Hands the item that the page was opened with to the workflow client; without one there is nothing to act on. */
const act = (operation: 'rejectFlow' | 'deleteFlow') => (form: HTMLElement) => {
  const item = ownItem();
  if (item) call('flow', form, operation, item);
};

const BUTTONS: readonly Button[] = [
  {
    name: 'Submit',
    action: 'submit',
    caption: 16,
    afterSave: true,
    press(form) {
      handItem(startedItem(form));
      changeTo('submit');
    },
  },
  { name: 'Approve', action: 'approve', caption: 17, afterSave: true, decides: true, press: go('approve') },
  { name: 'Return', action: 'return', caption: 18, afterSave: true, decides: true, press: go('return') },
  { name: 'Reject', action: 'reject', caption: 19, press: act('rejectFlow') },
  { name: 'Plus', action: 'plus', caption: 22, decides: true, press: go('plus') },
  { name: 'Notify', action: 'notify', caption: 20, press: go('notify') },
  { name: 'FlowDelete', action: 'delete', caption: 21, press: act('deleteFlow') },
  {
    name: 'Pause',
    action: 'pause',
    caption: 23,
    afterSave: true,
    press: (form) => void call('flow', form, 'pauseFlow', startedItem(form)),
  },
  { name: 'Comment', action: 'comment', caption: 24, press: go('comment') },
];

/** What the address says of the item. */
const given = (name: string): string => {
  const value = getParameter(name);
  return value === 'null' ? '' : value;
};

/** Whether the page was opened with a workflow item that allows this. */
function isVisible(name: string): boolean {
  const [mode, pageMode] = [
    ['FLNAVMODE', 'FLNAVIGATOR_MODE'],
    ['NAVIGATOR_MODE', 'NAVMODE'],
  ].map(([one, other]) => given(one) || given(other));
  if (!mode || !pageMode) return false;
  const button = BUTTONS.find((one) => one.name === name);
  if (!button) return true;
  const [LISTID, FLOWFILENAME, STATUS, PLUSAPPROVE] = ['LISTID', 'FLOWFILENAME', 'STATUS', 'PLUSAPPROVE'].map(given);
  const item = { LISTID, FLOWFILENAME, STATUS, PLUSAPPROVE, FLNAVIGATOR_MODE: mode === 'Submit' ? '0' : mode };
  return visibleActions(item, ACTIONS).includes(button.action);
}

function press(form: HTMLElement, { afterSave, press }: Button): void {
  if (afterSave && call('form', form, 'status') !== 'view') tell(sysmsgTable('getValue', 'Quillmere/CheckHasSaved') as string);
  else press(form);
}

/** Once in a page's life, when there is a network: without one nothing could be done with the item. */
function build(form: HTMLElement): void {
  if (local.get('onLineState') === 'false' || !hasNetwork() || $(form).find('table.flowbuttons').length) return;
  const cell = $('<td>');
  const bar = $('<table class="flowbuttons"></table>').append($('<tr>').append(cell)).prependTo(form);
  const shown = BUTTONS.filter(({ name, decides }) => call('form', form, 'getFlowButtonVisible', name) && !(decides && given('PLUSROLES')));
  bar.prop('hidden', !shown.length);
  if (!shown.length) return;
  const captions = `${sysmsgTable('getValue', 'FLClientControls/FLNavigator/NavText') ?? ''}`.split(';');
  for (const button of shown) {
    const link = $('<a href="#" data-role="button" data-inline="true" data-mini="true" data-theme="b"></a>');
    link.text(captions[button.caption]?.trim() || button.name).on('click', (event) => {
      event.preventDefault();
      press(form, button);
    });
    cell.append(link);
  }
  kit().enhance(cell[0]);
}

/** Whoever forgets such a record, and begins it anew, has it twice. */
mayHoldEntries(
  'tarn-datagrid',
  (grid) => !!stateOf(grid).started && !!call('datagrid', grid, 'getData')?.length && isVisible('Submit'),
  'leaveUnsent',
);

setFlowButtons({ isVisible, build });
