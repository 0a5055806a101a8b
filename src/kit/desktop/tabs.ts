// Tabs over, or under, what they show.
import $ from 'jquery';
import { text } from '../../data/texts';
import { parseOptions } from '../control/registry';
import { signButton } from './box';
import { fill } from './content';
import { defineControl, optionsOf } from './control';
import { openMenu } from './menu';
import {
  add,
  close,
  current,
  dismiss,
  draw,
  fitStrip,
  select,
  setStrip,
  type Tab,
  type TabOptions,
  type TabsOptions,
  tabsOf,
  tellPage,
  titleOf,
} from './tabStrip';

/** How a tab is named: its place, its title or its panel. */
type Which = number | string | Element | JQuery;

/**
 * Makes tabs out of the children of an element and offers the operations on them. `show` sets the
 * classes and, the first time, calls `build`, which makes the strip, binds its events and adds a
 * tab for each child. Events look up their tab by the element that was hit, operations by `find`,
 * and both leave the change to tabStrip, which holds the list of tabs. A place counts from 0, a
 * title must match as a whole, and a tab that is not found changes nothing.
 */
function find(tabs: Element | undefined, which: Which): Tab | undefined {
  const all = tabsOf(tabs);
  if (typeof which === 'number') return all[which];
  if (typeof which === 'string') return all.find((tab) => titleOf(tab) === which.trim());
  return all.find(({ panel }) => panel === $(which as Element).get(0));
}

function press(tabs: HTMLElement, event: JQuery.KeyDownEvent): void {
  const all = tabsOf(tabs);
  const at = all.findIndex(({ tab }) => tab === event.target);
  const { length } = all;
  // Goes round at both ends: with three tabs, right from 2 gives 3 % 3 = 0, and left from 0 gives
  // 2 % 3 = 2.
  const next = { ArrowRight: (at + 1) % length, ArrowLeft: (at + length - 1) % length, Home: 0, End: length - 1 }[event.key];
  // The key came from something inside the strip that is not itself a tab.
  if (at < 0) return;
  if (next !== undefined) {
    select(tabs, all[next]);
    // A disabled tab gets the focus although `select` does not show it, so the arrows can go on
    // past it.
    all[next].tab.focus();
  } else if (event.key === 'Delete' && all[at].options.closable) dismiss(tabs, all[at]);
  else return;
  event.preventDefault();
}

function bind(tabs: HTMLElement, list: HTMLElement): void {
  // Looks into the present list at each event, since tabs come and go after the binding.
  const tabAt = (target: Element): Tab | undefined => tabsOf(tabs).find(({ tab }) => tab.contains(target));
  $(list)
    .on('click', ({ target }) => {
      const tab = tabAt(target);
      // The sign lies inside its tab, so it is looked for first; otherwise a press on it would
      // show the tab instead of closing it.
      if (tab && target.closest('.tab-close')) dismiss(tabs, tab);
      else if (tab) select(tabs, tab);
    })
    .on('keydown', (event) => press(tabs, event))
    .on('contextmenu', (event) => {
      const tab = tabAt(event.target);
      // Without a handler the browser's own menu opens as usual.
      if (!tab || !optionsOf<TabsOptions>(tabs, 'tabs')?.onContextMenu) return;
      event.preventDefault();
      tellPage(tabs, 'onContextMenu', tab, event);
    });
}

function build(tabs: HTMLElement): void {
  // Taken before the bar is put in, which would otherwise become a panel of its own.
  const panels = $(tabs).children().get();
  const list = $('<div class="tabs-list" role="tablist"></div>').get(0) as HTMLElement;
  const showAll = (): void => {
    // Gathered at each opening, so the menu lists the tabs as they are then.
    const entries = tabsOf(tabs).map((one) => ({ text: one.tab.title, iconCls: one.options.iconCls, onclick: () => select(tabs, one) }));
    openMenu(more, entries);
  };
  const more = signButton({ iconCls: 'icon-down', text: text('all'), handler: showAll })
    .addClass('tabs-more')
    .get(0) as HTMLElement;
  // Must come before the first `add` and `select`, which look up the strip by this element.
  setStrip(tabs, list, more);
  $(tabs).prepend($('<div class="tabs-bar"></div>').append(list, more));
  bind(tabs, list);
  const added = panels.map((panel) => add(tabs, panel, parseOptions(panel) as TabOptions));
  // `add` hides each panel, so one has to be chosen: the first that is marked as selected, or else
  // the first of all.
  const first = added.find(({ options }) => options.selected) ?? added[0];
  if (first) select(tabs, first);
  // Whether the tabs fit depends on the width of the list, so they are measured anew whenever its
  // size changes.
  new ResizeObserver(() => fitStrip(tabs)).observe(list);
}

const methods = {
  options: (set: JQuery): TabsOptions => optionsOf<TabsOptions>(set, 'tabs') ?? {},

  /** Adds a tab at the end: `{title:'Lines',closable:true,frame:'lines.html'}`. Answers the element below it. */
  add(set: JQuery, options: TabOptions): JQuery {
    const tabs = set.get(0);
    if (!tabs) return $();
    const panel = $('<div></div>').appendTo(tabs);
    const added = add(tabs, panel.get(0) as HTMLElement, options);
    // The new tab is already counted here: a length of 1 means that it is alone, and it is shown
    // even with `selected: false`, as nothing else could be.
    if (options.selected !== false || tabsOf(tabs).length === 1) select(tabs, added);
    else fitStrip(tabs);
    return panel;
  },

  /** What stands below the tabs, in their order. */
  panels: (set: JQuery): JQuery => $(tabsOf(set.get(0)).map(({ panel }) => panel)),
  /** What stands below one tab, which is named by its position, its title or that element. */
  panel: (set: JQuery, which: Which): JQuery => $(find(set.get(0), which)?.panel ?? []),
  /** What shows. */
  selected: (set: JQuery): JQuery => $(current(set.get(0))?.panel ?? []),
  // A tab that is not found gives -1.
  indexOf: (set: JQuery, which: Which): number => tabsOf(set.get(0)).indexOf(find(set.get(0), which) as Tab),

  /** Shows another tab. */
  select(set: JQuery, which: Which): void {
    for (const tabs of set.get()) {
      const tab = find(tabs, which);
      if (tab) select(tabs, tab);
    }
  },

  /** Changes a tab: `{tab:0,title:'Lines',iconCls:'icon-edit'}`. */
  update(set: JQuery, { tab: which, ...options }: TabOptions & { tab: Which }): void {
    for (const tabs of set.get()) {
      const tab = find(tabs, which);
      if (!tab) continue;
      // `which` has been taken out of the changes, so it does not end up among the options of the
      // tab.
      Object.assign(tab.options, options);
      draw(tab);
      // Comes after `draw`, because `titleOf` reads the title from the drawn tab. It is given the
      // changes alone, not all options of the tab.
      fill(tab.panel, options, titleOf(tab));
      fitStrip(tabs);
    }
  },

  /** Closes a tab; `onBeforeClose` is not asked. */
  close(set: JQuery, which: Which): void {
    for (const tabs of set.get()) {
      const tab = find(tabs, which);
      if (tab) close(tabs, tab);
    }
  },
};

defineControl<TabsOptions>('tabs', {
  show(tabs, { fit, border, position }, standing) {
    $(tabs)
      .addClass('tabs')
      .toggleClass('tabs-fit', !!fit)
      .toggleClass('tabs-plain', border === false)
      .toggleClass('tabs-bottom', position === 'bottom');
    // Building twice would take the bar itself for a panel; later calls change the classes only.
    if (!standing) build(tabs);
  },
  methods,
});

type Methods = typeof methods;

/** Who adds operations adds them here, too. */
export interface TabsOperations extends Methods {}

declare module './control' {
  interface Controls {
    tabs: TabsOperations;
  }
}
