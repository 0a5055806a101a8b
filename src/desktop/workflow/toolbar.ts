// The buttons for the workflow item that a page was opened with. The item is read anew at each press.
import $ from 'jquery';
import { presentationOf } from '../../data/conditions';
import { keyFields } from '../../data/records';
import { text } from '../../data/texts';
import { mayHoldUnsaved } from '../../data/unsaved';
import { type Action, visibleActions } from '../../data/workflow/item';
import { call, start } from '../../kit/desktop/control';
import { found } from '../../kit/desktop/grid/grid';
import { marked } from '../../kit/desktop/names';
import { callWindow } from '../../platform/windows';
import { isUnsaved } from '../form/closing';
import { type Form, formsOf } from '../form/form';
import { page } from '../page';
import { flow, type LinkMembers, type ToolbarMembers } from './members';
import type { FlowCallResult, FlowItem } from './types';

/** In their order, with the keys of their texts. */
const BUTTONS: Record<Action, string> = {
  pause: 'pause',
  submit: 'submit',
  approve: 'approve',
  return: 'back',
  plus: 'plus',
  notify: 'notify',
  delete: 'remove',
  comment: 'comment',
  reject: 'reject',
};

const itemNow = (): FlowItem => page.getEncryptParameters() ?? {};

/** The keys of the stored record: a key may have no field. */
function describeRecord({ options: { keys, remoteName }, record }: Form): FlowItem {
  const names = keyFields(keys);
  return { FORM_KEYS: names.join(';'), FORM_PRESENTATION: presentationOf(names, record.opened), PROVIDER_NAME: remoteName };
}

/** What has been decided is only looked at from then on, and free for whoever has it next. */
const endEdit = ({ set }: Form): void => call('form', set, 'leave', () => undefined);

interface Outcome {
  hides: readonly Action[];
  reloads: string;
  next(form: Form, result: FlowCallResult): void;
}

/** What follows an action that was done; a refused one leaves everything as it is. */
const OUTCOMES: Partial<Record<Action, Outcome>> = {
  pause: {
    hides: ['pause'],
    reloads: '#gridTodo',
    next({ options: { toolbar, autoSubmit } }, { Row }) {
      if (Row) page.setEncryptParameters(Row);
      if (autoSubmit) found(toolbar).find('.flow_submit:visible').trigger('click'); // its dialog stands below the message
    },
  },
  delete: { hides: ['delete'], reloads: '#gridNotify', next: endEdit },
  reject: { hides: ['submit', 'reject'], reloads: '#gridTodo', next: endEdit },
};

function tellOutcome(form: Form, action: Action, result: FlowCallResult): void {
  if (result.Status !== 'Normal') {
    page.alert(result.Message, 'danger');
    return;
  }
  const outcome = OUTCOMES[action];
  if (outcome) {
    form.waitsToGo = false;
    flow.hideToolItems(outcome.hides);
    flow.reloadGrid([outcome.reloads]);
    outcome.next(form, result);
  }
  page.alert(text(BUTTONS[action]) + text('success'), 'info');
}

function act(form: Form, action: Action): void {
  const item = { ...itemNow(), ...(DESCRIBING.includes(action) && describeRecord(form)) };
  const closed = (finished?: true): void => {
    if (!finished) return;
    endEdit(form);
    if (form.options.autoPageClose) flow.closeCurrentTab();
  };
  if (action === 'submit' || action === 'approve' || action === 'return') flow.showDialog(item, action, closed);
  else if (action === 'notify') flow.showUserRoleDialog(item, action);
  // At once: without an answer they may have been asked all the same.
  else if (action === 'plus') flow.showUserRoleDialog(item, action, () => endEdit(form));
  else flow[`${action}Flow`](item, (result) => tellOutcome(form, action, result));
}

/** These need a stored record. */
const DESCRIBING: readonly Action[] = ['submit', 'pause'];

/** Whoever forgets such a request, and begins it anew, has it twice. */
const waitsToGo = ({ waitsToGo, options }: Form): boolean =>
  !!waitsToGo && found(options.toolbar).find('.flow_submit').css('display') !== 'none';

mayHoldUnsaved(() => formsOf($(marked('form'))).some(waitsToGo), 'leaveUnsent');

/** An edit in which nothing has changed holds nobody up. */
function press(form: Form, action: Action): void {
  const isMissing = DESCRIBING.includes(action) && !Object.keys(form.record.opened).length;
  if (isMissing || form.options.status === 'inserted' || isUnsaved(form)) page.alert(text('saveData'), 'info');
  else act(form, action);
}

export const toolbar: ToolbarMembers = {
  showToolItems(place, element) {
    const [bar, [form]] = [$(place), formsOf($(element))];
    const visible = flow.getVisibleItems();
    for (const [action, key] of Object.entries(BUTTONS) as [Action, string][]) {
      const button = $(`<button type="button" class="flow_${action}"></button>`).toggle(visible.includes(action)).appendTo(bar);
      const onclick = (): void => press(form, action);
      start('linkbutton', button, { text: text(key).trim(), iconCls: `icon-flow-${action}`, plain: true, onclick });
    }
    bar.append('<button type="button" class="button button-plain flow-end" disabled></button>');
    bar.attr('tabindex', -1); // takes the keyboard from a button that goes away
  },
  hideToolItems: (names) => void $(names.map((name) => `.flow_${name}`).join()).hide(),
  /** What a page knows only under other names counts for nothing here. */
  getVisibleItems: () => visibleActions({ ...itemNow(), FLNAVMODE: undefined }),
};

export const links: LinkMembers = {
  reloadGrid: (grids) => {
    for (const grid of grids) callWindow('top', 'reloadGrid', grid);
  },
  closeCurrentTab: () => void callWindow('top', 'closeCurrentTab', window),
};
