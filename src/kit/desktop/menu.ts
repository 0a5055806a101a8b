// Menus with one level below the first: of the page's markup, or of entries that a control has.
import $ from 'jquery';
import { contextOf, guard, parseOptions } from '../control/registry';
import { defineControl, optionsOf } from './control';
import { openPopup, type Point, type Popup } from './popup';

export interface MenuEntry {
  /** By which the page knows it. */
  name?: string;
  /** What the user reads. An entry without a text is a line between others. */
  text?: string;
  /** The class of its sign, such as "icon-copy". */
  iconCls?: string;
  /** Nobody can choose it. */
  disabled?: boolean;
  /** Entries that open beside it, as a list. In the markup they stand in a `<div>` behind the text, which then has a `<span>` of its own. */
  children?: MenuEntry[];
  /** The user has chosen it. */
  onclick?(entry: MenuEntry): void;
}

/** So long the pointer may cross other entries on its way to a menu beside its own. */
const HOVER = 150;

function drawEntry({ text = '', iconCls, disabled, children }: MenuEntry): JQuery {
  if (!text) return $('<hr>');
  const entry = $('<div class="menu-entry" role="menuitem" tabindex="-1"></div>');
  entry.append($('<span class="menu-icon" aria-hidden="true"></span>').addClass(iconCls ?? ''), $('<span></span>').text(text));
  if (children) entry.attr('aria-haspopup', 'menu').append('<span class="menu-more icon-right" aria-hidden="true"></span>');
  return entry.attr('aria-disabled', disabled ? 'true' : null);
}

/** The entry that the keyboard goes to from the present one: the next by an arrow, or the next that begins with the letter. */
function goTo(key: string, entries: HTMLElement[]): HTMLElement | undefined {
  const at = entries.indexOf(document.activeElement as HTMLElement);
  const { length } = entries;
  if (key === 'ArrowDown') return entries[(at + 1) % length];
  if (key === 'ArrowUp') return entries[(Math.max(at, 0) + length - 1) % length];
  if (key === 'Home') return entries[0];
  if (key === 'End') return entries[length - 1];
  const after = [...entries.slice(at + 1), ...entries.slice(0, at + 1)];
  return key.length === 1 ? after.find(({ textContent }) => textContent?.trim().toLowerCase().startsWith(key.toLowerCase())) : undefined;
}

function openLevel(opener: HTMLElement | Point, entries: readonly MenuEntry[], choose: (entry: MenuEntry) => void, beside = false): Popup {
  const drawn = entries.map((entry) => ({ entry, element: drawEntry(entry).get(0) as HTMLElement }));
  const list = $('<div class="menu" role="menu" tabindex="-1"></div>').append(drawn.map(({ element }) => element));
  const elements = drawn.filter(({ entry }) => entry.text).map(({ element }) => element);
  const entryOf = (target: EventTarget | null): MenuEntry | undefined =>
    drawn.find(({ element }) => element.contains(target as Node))?.entry;
  let below: Popup | undefined;
  let timer = 0;
  const enter = (element: HTMLElement, byKey: boolean): void => {
    const entry = entryOf(element);
    below?.close();
    element.focus({ preventScroll: !byKey });
    if (!entry?.children || entry.disabled) return;
    below = openLevel(element, entry.children, choose, true);
    if (byKey) below.element.querySelector<HTMLElement>('.menu-entry')?.focus();
  };
  const take = (element: HTMLElement, byKey: boolean): void => {
    const entry = entryOf(element);
    if (!entry || entry.disabled) return;
    if (entry.children) enter(element, byKey);
    else choose(entry);
  };
  list.on('click', '.menu-entry', ({ currentTarget }) => take(currentTarget, false));
  list.on('pointerenter', '.menu-entry', ({ currentTarget }) => {
    window.clearTimeout(timer);
    timer = window.setTimeout(() => currentTarget.isConnected && enter(currentTarget, false), HOVER);
  });
  list.on('keydown', (event) => {
    const { key, target } = event;
    const next = goTo(key, elements);
    if (next) next.focus();
    else if (key === 'Enter' || key === ' ') take(target, true);
    else if (key === 'ArrowRight' && entryOf(target)?.children) enter(target, true);
    else if (key === 'ArrowLeft' && beside) popup.close();
    else return;
    event.preventDefault();
    event.stopPropagation();
  });
  const popup = openPopup(opener, list.get(0) as HTMLElement, { beside, closed: () => below?.close() });
  list.trigger('focus');
  return popup;
}

/** Opens a menu below an element or at a place in the window. `chosen` runs when it has closed. */
export function openMenu(opener: HTMLElement | Point, entries: readonly MenuEntry[], chosen?: (entry: MenuEntry) => void): Popup {
  const popup = openLevel(opener, entries, (entry) => {
    popup.close();
    entry.onclick?.(entry);
    chosen?.(entry);
  });
  return popup;
}

export interface MenuOptions {
  /** The entries as a list, in place of those in the markup. */
  entries?: MenuEntry[];
  /** The user has chosen an entry, whose `name` says which. */
  onClick?(this: HTMLElement, entry: MenuEntry): void;
}

export interface MenuPlace extends Point {
  /** The names of entries that are left out this time. */
  hidden?: readonly string[];
}

/** `<div data-options="name:'copy',iconCls:'icon-copy'">Copy</div>`; one with a level below has its text in a span and its entries in a div. */
function readEntries(list: HTMLElement): MenuEntry[] {
  return $(list)
    .children()
    .get()
    .map((element) => {
      const below = $(element).children('div').get(0);
      const own = $(below ? $(element).children('span') : element);
      return { text: own.text().trim(), ...(below && { children: readEntries(below) }), ...parseOptions(element) };
    });
}

const open = new WeakMap<Element, Popup>();

const methods = {
  options: (set: JQuery): MenuOptions => optionsOf<MenuOptions>(set, 'menu') ?? {},

  /** Opens it at a place of the page, `{left:event.pageX,top:event.pageY}`, without the entries that `hidden` names in a list. */
  show(set: JQuery, { left, top, hidden = [] }: MenuPlace): void {
    const menu = set.get(0);
    const { entries = [], onClick } = methods.options(set);
    if (!menu) return;
    const isShown = ({ name }: MenuEntry): boolean => name === undefined || !hidden.includes(name);
    const shown = entries.filter(isShown).map((entry) => (entry.children ? { ...entry, children: entry.children.filter(isShown) } : entry));
    methods.hide(set);
    const place = { left: left - window.scrollX, top: top - window.scrollY };
    const popup = openMenu(place, shown, (entry) => guard('menu', menu, () => onClick?.call(contextOf(menu), entry), undefined));
    open.set(menu, popup);
  },

  hide(set: JQuery): void {
    for (const menu of set.get()) open.get(menu)?.close();
  },
};

defineControl<MenuOptions>('menu', {
  show(menu, options) {
    menu.hidden = true;
    options.entries ??= readEntries(menu);
  },
  methods,
});

declare module './control' {
  interface Controls {
    menu: typeof methods;
  }
}
