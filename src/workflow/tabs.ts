// Strips of tabs for the keyboard and for assistive technology: the page kit serves the mouse alone.
import $ from 'jquery';

const TAB = '[data-toggle="tab"]';
const STEPS: Record<string, (at: number, last: number) => number> = {
  ArrowRight: (at, last) => (at < last ? at + 1 : 0),
  ArrowLeft: (at, last) => (at ? at - 1 : last),
  Home: () => 0,
  End: (_at, last) => last,
};

/** The pane behind a tab, as the page kit finds it. */
export function paneOf(tab: HTMLElement): JQuery {
  const name = tab.dataset.target ?? tab.getAttribute('href') ?? '';
  return name.length > 1 ? $(name) : $();
}

/** The tab key reaches the shown one alone; the arrow keys lead on from there. */
function tell(strip: HTMLElement): void {
  for (const tab of $(strip).find(TAB).get()) {
    const isShown = !!tab.closest('li.active');
    $(tab).attr({ 'aria-selected': `${isShown}`, tabindex: isShown ? 0 : -1 });
  }
}

function press(strip: HTMLElement, event: JQuery.KeyDownEvent): void {
  const tabs = $(strip).find(TAB).filter(':visible');
  const to = STEPS[event.key]?.(tabs.index(event.currentTarget), tabs.length - 1);
  if (to === undefined) return;
  event.preventDefault();
  tabs.eq(to).tab('show').trigger('focus');
}

let names = 0;

export function dressTabs(strips: JQuery): void {
  for (const strip of strips.get()) {
    $(strip).attr('role', 'tablist').children().attr('role', 'presentation');
    for (const tab of $(strip).find(TAB).get()) {
      tab.id ||= `flowTab${++names}`;
      tab.setAttribute('role', 'tab');
      paneOf(tab).attr({ role: 'tabpanel', 'aria-labelledby': tab.id });
    }
    $(strip)
      .on('shown.bs.tab', ({ target }) => {
        tell(strip);
        target.scrollIntoView({ block: 'nearest' }); // a narrow strip scrolls
      })
      .on('keydown', TAB, (event) => press(strip, event));
    tell(strip);
  }
}
