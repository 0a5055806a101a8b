// A part of the page under a title of its own, which can be closed, and folded up to that title.
import $ from 'jquery';
import { text } from '../../data/texts';
import { contextOf, guard } from '../control/registry';
import { type Box, type BoxOptions, boxMethods, boxOf, dress, makeBox, signButton } from './box';
import { defineControl, optionsOf, start } from './control';

/** What a page is told of its panels and dialogs. */
export interface OpeningOptions {
  /** It is out of sight until the operation `open` shows it. */
  closed?: boolean;
  /** It has been opened. */
  onOpen?(this: HTMLElement): void;
  /** Before it closes; `false` as its answer keeps it open. */
  onBeforeClose?(this: HTMLElement): boolean | undefined;
  /** It has been closed. */
  onClose?(this: HTMLElement): void;
}

export interface PanelOptions extends BoxOptions, OpeningOptions {
  /** Takes all the room of what it stands in. */
  fit?: boolean;
  /** Puts a sign into the heading that closes it. */
  closable?: boolean;
  /** Puts a sign into the heading that folds it up to that. */
  collapsible?: boolean;
  /** It is folded up. */
  collapsed?: boolean;
}

/** Tells the page; its answer counts only before something closes. */
export function tellPage(control: string, body: HTMLElement, event: 'onOpen' | 'onDismiss' | 'onBeforeClose' | 'onClose'): unknown {
  const handler = optionsOf(body, control)?.[event] as (() => unknown) | undefined;
  return guard(control, body, () => handler?.call(contextOf(body)), undefined);
}

const change = (body: Element, options: PanelOptions): void => start('panel', body, options);

/** The signs at the end of the head. */
function addSigns(body: HTMLElement, { head }: Box, { closable, collapsible }: PanelOptions): void {
  const fold = (): void => change(body, { collapsed: !optionsOf<PanelOptions>(body, 'panel')?.collapsed });
  if (collapsible)
    signButton({ iconCls: 'icon-up', text: text('hide'), handler: fold })
      .addClass('panel-fold')
      .appendTo(head);
  if (closable) signButton({ iconCls: 'icon-close', text: text('close'), handler: () => methods.close($(body)) }).appendTo(head);
  if (closable || collapsible) head.hidden = false;
}

function show(body: HTMLElement, options: PanelOptions): void {
  let box = boxOf(body);
  if (!box) {
    box = makeBox(body, 'div');
    addSigns(body, box, options);
  }
  dress(box, options);
  const { closed, collapsed, fit } = options;
  const { outer } = box;
  outer.hidden = !!closed;
  outer.classList.toggle('panel-fit', !!fit);
  outer.classList.toggle('panel-folded', !!collapsed);
  $(box.head).children('.panel-fold').attr('aria-expanded', `${!collapsed}`);
}

const methods = {
  ...boxMethods<PanelOptions>('panel'),
  open(set: JQuery): void {
    for (const body of set.get()) {
      if (!optionsOf<PanelOptions>(body, 'panel')?.closed) continue;
      change(body, { closed: false });
      tellPage('panel', body, 'onOpen');
    }
  },
  close(set: JQuery): void {
    for (const body of set.get()) {
      if (optionsOf<PanelOptions>(body, 'panel')?.closed || tellPage('panel', body, 'onBeforeClose') === false) continue;
      change(body, { closed: true });
      tellPage('panel', body, 'onClose');
    }
  },
};

defineControl('panel', { show, methods });

declare module './control' {
  interface Controls {
    panel: typeof methods;
  }
}
