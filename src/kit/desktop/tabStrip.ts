// The strip of tabs, and which of their panels shows. Panels are hidden and never moved: a frame that is moved loads anew.
import $ from 'jquery';
import { text } from '../../data/texts';
import { contextOf, guard } from '../control/registry';
import { type ContentOptions, fill } from './content';
import { optionsOf } from './control';

export interface TabOptions extends ContentOptions {
  /** What stands on the tab. */
  title?: string | Element | JQuery;
  /** The class of the sign before it, such as "icon-home". */
  iconCls?: string;
  /** What the user reads when he points at the tab, where its title says too little. */
  tip?: string;
  /** Puts a sign on the tab that closes it. */
  closable?: boolean;
  /** Nobody can choose the tab. */
  disabled?: boolean;
  /** The tab is the one that shows. `false` keeps a tab that a script adds in the background. */
  selected?: boolean;
  /** The user wants to close the tab; `false` as its answer keeps it. */
  onBeforeClose?(this: HTMLElement): boolean | undefined;
  /** The tab is being closed. */
  onClose?(this: HTMLElement): void;
}

export interface TabsOptions {
  /** Takes all the room of what it stands in. */
  fit?: boolean;
  /** `false` leaves out the lines around it. */
  border?: boolean;
  /** "bottom" puts the tabs below what they show. */
  position?: 'top' | 'bottom';
  /** Another tab shows; also the first one, when the page starts. */
  onSelect?(this: HTMLElement, title: string, index: number): void;
  /** A tab has been pressed with the right button. */
  onContextMenu?(this: HTMLElement, event: JQuery.ContextMenuEvent, title: string, index: number): void;
}

export interface Tab {
  tab: HTMLElement;
  panel: HTMLElement;
  options: TabOptions;
}

interface Strip {
  /** In their order on screen. */
  tabs: Tab[];
  /** The panels in the order in which they were shown last. */
  recent: HTMLElement[];
  list: HTMLElement;
  more: HTMLElement;
}

const strips = new WeakMap<Element, Strip>();
export const setStrip = (tabs: Element, list: HTMLElement, more: HTMLElement): void =>
  void strips.set(tabs, { tabs: [], recent: [], list, more });
export const tabsOf = (tabs?: Element): readonly Tab[] => (tabs && strips.get(tabs)?.tabs) || [];
export const titleOf = ({ tab }: Tab): string => tab.querySelector('.tab-title')?.textContent?.trim() ?? '';
export const current = (tabs?: Element): Tab | undefined => tabsOf(tabs).find(({ panel }) => !panel.hidden);

/** Tells the page, with the place of the tab. */
export function tellPage(tabs: HTMLElement, event: 'onSelect' | 'onContextMenu', tab: Tab, ...given: unknown[]): void {
  const handler = optionsOf<TabsOptions>(tabs, 'tabs')?.[event] as ((...given: unknown[]) => void) | undefined;
  guard('tabs', tabs, () => handler?.call(contextOf(tabs), ...given, titleOf(tab), tabsOf(tabs).indexOf(tab)), undefined);
}

/**
 * Many tabs stand closer, with their titles alone. Those that don't fit even so are reached by scrolling, and by the menu at the end of the
 * strip; the one that shows is in sight.
 */
export function fitStrip(tabs: HTMLElement): void {
  const { list, more } = strips.get(tabs) as Strip;
  const isTooLong = (): boolean => list.scrollWidth > list.clientWidth;
  list.classList.remove('tabs-tight');
  more.classList.remove('tabs-all');
  list.classList.toggle('tabs-tight', isTooLong());
  more.classList.toggle('tabs-all', isTooLong());
  const tab = current(tabs)?.tab;
  if (!tab) return;
  const { offsetLeft, offsetWidth } = tab;
  list.scrollLeft = Math.max(offsetLeft + offsetWidth - list.clientWidth, Math.min(list.scrollLeft, offsetLeft));
}

export function select(tabs: HTMLElement, chosen: Tab): void {
  const strip = strips.get(tabs) as Strip;
  if (!chosen.panel.hidden || chosen.options.disabled) return;
  for (const { tab, panel } of strip.tabs) {
    panel.hidden = panel !== chosen.panel;
    $(tab).attr({ 'aria-selected': `${!panel.hidden}`, tabindex: panel.hidden ? -1 : 0 });
  }
  strip.recent = [...strip.recent.filter((panel) => panel !== chosen.panel), chosen.panel];
  fitStrip(tabs);
  tellPage(tabs, 'onSelect', chosen);
}

export function close(tabs: HTMLElement, closed: Tab): void {
  const strip = strips.get(tabs) as Strip;
  const { tab, panel, options } = closed;
  const hadFocus = tab === document.activeElement || panel.contains(document.activeElement);
  guard('tabs', panel, () => options.onClose?.call(contextOf(panel)), undefined);
  strip.tabs = strip.tabs.filter((one) => one !== closed);
  strip.recent = strip.recent.filter((one) => one !== panel);
  $([tab, panel]).remove();
  const last = strip.recent[strip.recent.length - 1];
  const next = strip.tabs.find(({ panel }) => panel === last) ?? strip.tabs[0];
  if (next && !current(tabs)) select(tabs, next);
  fitStrip(tabs);
  if (hadFocus) current(tabs)?.tab.focus();
}

/** As a user does. */
export function dismiss(tabs: HTMLElement, closed: Tab): void {
  const { panel, options } = closed;
  if (guard('tabs', panel, () => options.onBeforeClose?.call(contextOf(panel)), undefined) !== false) close(tabs, closed);
}

/** Shows title and sign of a tab, and its way out. */
export function draw({ tab, options }: Tab): void {
  const { title = '', iconCls, tip, closable, disabled } = options;
  const shown = $('<span class="tab-title"></span>');
  if (typeof title === 'string') shown.text(title);
  else shown.append(title);
  const icon = iconCls ? $('<span aria-hidden="true"></span>').addClass(iconCls) : [];
  const end = closable
    ? $('<span class="tab-close" aria-hidden="true"><span class="icon-close"></span></span>').attr('title', text('close').trim())
    : [];
  $(tab)
    .empty()
    .append(icon, shown, end)
    .attr({ title: tip ?? shown.text(), 'aria-disabled': disabled ? 'true' : null });
}

let count = 0;

export function add(tabs: HTMLElement, panel: HTMLElement, options: TabOptions): Tab {
  const strip = strips.get(tabs) as Strip;
  const id = panel.id || `tab-panel-${++count}`;
  const tab = $('<div class="tab" role="tab" tabindex="-1" aria-selected="false"></div>').attr('aria-controls', id).get(0) as HTMLElement;
  $(panel).addClass('tab-panel').attr({ id, role: 'tabpanel' }).prop('hidden', true);
  const added = { tab, panel, options };
  strip.tabs.push(added);
  strip.list.append(tab);
  draw(added);
  fill(panel, options, titleOf(added));
  return added;
}
