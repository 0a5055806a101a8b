// The tabs in which the pages and editors of a workspace stand, each with the marks by which it is found again.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { worstOf } from '../../../data/unsaved';
import { callFrame } from '../../../platform/windows';
import { call } from '../control';
import { mayDrop } from '../messages';
import { enter, enterAgain } from './keyboard';
import { makeRoom } from './side';
import type { TabEntry, WorkspaceProfile } from './types';

const all = (): JQuery => $('#tabMain');
const titleOf = (panel: HTMLElement): string => $(`[role=tab][aria-controls="${panel.id}"]`).attr('title') ?? '';

/** A tab without a page of its own has none. */
const questionOf = (panel: HTMLElement): unknown => callFrame(panel.querySelector('iframe')?.contentWindow ?? null, 'leavingQuestion');

export const panels = (): HTMLElement[] => call('tabs', all(), 'panels').get();

/** The panel of the tab with this ID; an empty set when none is open. */
export const findTab = (id: string): JQuery => $(panels().filter((panel) => `${$(panel).data('id')}` === id)).first();

export function selectTab(panel: JQuery): void {
  call('tabs', all(), 'select', panel);
  makeRoom();
  enter(panel[0]);
}

/** Shows another page in a tab, or the same one afresh. */
export function showPage(panel: JQuery, address: string): void {
  call('tabs', all(), 'update', { tab: panel, frame: address });
  enter(panel[0]);
}

/** Without a question, whatever they hold. The keyboard goes on in the tab shown next, but stays in the strip for whoever uses it there. */
export function closeTabs(closed: JQuery): void {
  const isInStrip = !!document.activeElement?.matches('[role=tab]:focus-visible');
  for (const panel of closed.get()) call('tabs', all(), 'close', panel);
  if (!isInStrip && document.activeElement?.matches('body, [role=tab]')) enterAgain(call('tabs', all(), 'selected')[0]);
}

export function makeTabs({ holdsUnsaved }: WorkspaceProfile) {
  let asks = false;

  /** Goes on at once, or when the user gives up what nobody has saved in these tabs; false when he doesn't. */
  async function mayLeave(left: JQuery, goOn: () => void): Promise<boolean> {
    const unsaved = left.get().filter(holdsUnsaved);
    if (unsaved.length) {
      if (asks) return false;
      asks = true;
      selectTab($(unsaved[0]));
      const list = unsaved.length > 1 ? $('<ul></ul>').append(unsaved.map((panel) => $('<li></li>').text(titleOf(panel)))) : undefined;
      const question = worstOf(unsaved.map(questionOf)) ?? 'leaveUnsaved';
      // a request that is saved already stays so
      const answers = question === 'leaveUnsent' ? { answers: { yes: text('Yes'), no: text('No') } } : {};
      const agreed = await mayDrop(question, { content: list, title: list ? undefined : titleOf(unsaved[0]), ...answers });
      asks = false;
      if (!agreed) return false;
    }
    goOn();
    return true;
  }

  /** As the user closes it. */
  const closeTab = (panel: JQuery): void => void mayLeave(panel, () => closeTabs(panel));

  /** Adds a tab, shows it and answers its panel. */
  function addTab({ id, title, tip, iconCls, address, element, marks, onDestroy }: TabEntry): JQuery {
    const panel = call('tabs', all(), 'add', {
      title,
      tip,
      iconCls,
      closable: true,
      frame: address,
      content: element as JQuery,
      onBeforeClose() {
        closeTab(panel);
        return false;
      },
      onClose: () => onDestroy?.(panel),
    });
    makeRoom();
    enter(panel[0]);
    return panel.data({ id, ...marks });
  }

  return { findTab, addTab, selectTab, showPage, closeTab, closeTabs, mayLeave };
}
