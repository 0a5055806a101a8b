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

/** Forms may have tabs of the same names: each strip leads to the panes of its own form. The keyboard reaches entries that are no links, too. */
export function startTabs(entries: JQuery): void {
  for (const entry of entries.get()) {
    const context = entry.closest('.modal, form') ?? 'body';
    kit($(entry)).tab({ context, autoTabActivation: false, onLoad: () => tell($(entry).siblings().addBack()) });
  }
  entries.attr({ role: 'tab', tabindex: 0 }).parent().attr('role', 'tablist');
  for (const strip of entries.parent().get()) {
    if (!$(strip).children('.active').length) showTab($(strip).children('.item').first());
  }
  tell(entries);
  entries.off('keydown.tabs').on('keydown.tabs', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    event.currentTarget.click();
  });
}

export function showTab(entry: JQuery): void {
  const name = entry.attr('data-tab');
  if (name) kit(entry).tab('change tab', name);
}

/** The entry behind whose pane an element is hidden. */
export function tabOf(element: Element): JQuery {
  const pane = element.closest('.ui.tab:not(.active)')?.getAttribute('data-tab');
  if (!pane) return $();
  return $(element.closest('.modal, form') ?? document.body).find(`.item[data-tab="${CSS.escape(pane)}"]`);
}
