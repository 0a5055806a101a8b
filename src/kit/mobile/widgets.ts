// Makes widgets of a page's own elements. They get classes and attributes, at most a neighbour, and the style sheet does the rest: nothing is
// wrapped or moved, since places in the markup have a meaning.
import $ from 'jquery';
import { showLabel, showSlider, showSwitch, tellPlace } from './fields';
import { showItems } from './lists';
import { showTitles } from './tables';

interface Widget {
  /** What becomes one. */
  of: string;
  /** Class words, which pages and controls look for. */
  look: string;
  /** Brings its looks in line with the element, at first and whenever it is asked to. */
  refresh?(element: HTMLElement): void;
}

/** Links without an address are buttons to the keyboard, too. */
function makePressable(link: HTMLElement): void {
  if (!link.matches('a:not([href])')) return;
  link.setAttribute('role', 'button');
  link.tabIndex = 0;
}

const notTyped = ['hidden', 'image', 'color'].map((type) => `:not([type="${type}"])`).join('');

/** An element is the first of these that it can be. */
const WIDGETS = {
  button: {
    of: '[data-role="button"], button, [type="submit"], [type="button"], [type="reset"], [data-role="header"] > a, [data-role="footer"] > a',
    look: 'ui-btn',
    refresh: makePressable,
  },
  switch: { of: 'select[data-role="slider"], select[data-role="flipswitch"]', look: 'ui-slider-switch', refresh: showSwitch },
  select: { of: 'select', look: 'ui-select' },
  slider: { of: 'input[type="range"]', look: 'ui-slider-input', refresh: showSlider },
  check: { of: 'input[type="checkbox"], input[type="radio"]', look: 'ui-check', refresh: showLabel },
  text: { of: `input${notTyped}, textarea`, look: 'ui-input-text' },
  list: {
    of: '[data-role="listview"]',
    look: 'ui-listview',
    refresh(list) {
      showItems(list);
      for (const link of list.querySelectorAll<HTMLElement>('li > a')) makePressable(link);
    },
  },
  table: { of: 'table[data-role="table"]', look: 'ui-table', refresh: (table) => showTitles(table as HTMLTableElement) },
  popup: { of: '[data-role="popup"]', look: 'ui-popup', refresh: (popup) => void popup.setAttribute('tabindex', '-1') },
  group: { of: '[data-role="controlgroup"]', look: 'ui-controlgroup' },
  field: { of: '[data-role="fieldcontain"]', look: 'ui-field' },
  header: { of: '[data-role="header"]', look: 'ui-header', refresh: tellPlace },
  content: { of: '[data-role="content"]', look: 'ui-content' },
  footer: { of: '[data-role="footer"]', look: 'ui-footer' },
} satisfies Record<string, Widget>;

export type Kind = keyof typeof WIDGETS;

const widgets = Object.entries(WIDGETS) as [Kind, Widget][];
const ANY = widgets.map(([, { of }]) => of).join();
/** The one record of what an element is; a copy made with its data has it, too. */
const RECORD = 'widget';

/** Says what has been made of the element: nothing, as long as nothing has. */
export const widgetOf = (element?: Element | null): Kind | undefined => (element ? $.data(element, RECORD) : undefined);

/** Brings a widget in line with what its element says now; touches no other, and nothing that is no widget. */
export function refresh(element: HTMLElement): void {
  const kind = widgetOf(element);
  if (kind) (WIDGETS[kind] as Widget).refresh?.(element);
}

function make(element: HTMLElement): void {
  const found = widgetOf(element) ? undefined : widgets.find(([, { of }]) => element.matches(of));
  if (found) {
    const [kind, { look }] = found;
    $.data(element, RECORD, kind);
    element.classList.add(look);
  }
  refresh(element);
}

/** Makes widgets of the element and of all within it; those that are widgets already are refreshed. */
export function enhance(root: HTMLElement): void {
  for (const element of [root, ...root.querySelectorAll<HTMLElement>(ANY)]) {
    if (element.matches(ANY) && element.dataset.role !== 'none') make(element);
  }
}

function setEnabled(element: HTMLElement, isEnabled: boolean): void {
  if ('disabled' in element) element.disabled = !isEnabled;
  else {
    element.classList.toggle('ui-disabled', !isEnabled);
    element.setAttribute('aria-disabled', `${!isEnabled}`);
  }
  refresh(element);
}

export const enable = (element: HTMLElement): void => setEnabled(element, true);
export const disable = (element: HTMLElement): void => setEnabled(element, false);

$(document).on('keydown.widgets', 'a[role="button"]:not([href])', (event) => {
  if (event.key !== 'Enter' && event.key !== ' ') return;
  event.preventDefault();
  event.currentTarget.click();
});
