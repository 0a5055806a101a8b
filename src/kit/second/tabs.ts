// Tabs of the second page kit: the entries of a strip, each with the pane that has its name.
import $ from 'jquery';

interface Kit {
  tab(settings: object): JQuery;
  tab(call: 'change tab', name: string): JQuery;
}
const kit = (entries: JQuery): Kit => entries as unknown as Kit;

const tell = (entries: JQuery): void => {
  for (const entry of entries.get()) entry.setAttribute('aria-selected', `${entry.classList.contains('active')}`);
};

/** The keyboard reaches entries that are no links, too. */
export function startTabs(entries: JQuery): void {
  if (!entries.length) return;
  kit(entries).tab({ onLoad: () => tell(entries) });
  entries.attr({ role: 'tab', tabindex: 0 }).parent().attr('role', 'tablist');
  tell(entries);
  entries.off('keydown.tabs').on('keydown.tabs', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    event.currentTarget.click();
  });
}

export const showTab = (entry: JQuery): void => void kit(entry).tab('change tab', `${entry.data('tab')}`);

/** The entry behind whose pane an element is hidden. */
export function tabOf(element: Element): JQuery {
  const pane = element.closest('.ui.tab:not(.active)')?.getAttribute('data-tab');
  return $('.item[data-tab]').filter((_i, entry) => pane !== null && pane !== undefined && entry.getAttribute('data-tab') === pane);
}
