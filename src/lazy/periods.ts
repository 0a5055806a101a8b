// The months of a year, or a dozen years, to pick one from: what the calendar shows for a field that needs no day.
import { text } from '../data/texts';

/**
 * Serves as the months of a year and as the years on one page, so both views share the grid and
 * its key handling.
 */
const COUNT = 12;
const COLUMNS = 3;
const STEPS: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -COLUMNS, ArrowDown: COLUMNS };

const button = (className: string, textContent: string, press: () => void): HTMLButtonElement =>
  Object.assign(document.createElement('button'), { type: 'button', className, textContent, onclick: press });

/** `picked` gets the first day of the month or year. */
export function showPeriods(panel: HTMLElement, kind: 'month' | 'year', at: Date, language: string, picked: (date: Date) => void): void {
  // Months counted through, so one number compares year and month: March 2024 is 2024 * 12 + 2 =
  // 24290.
  const chosen = at.getFullYear() * COUNT + at.getMonth();
  const names = new Intl.DateTimeFormat(language, { month: 'short' });
  let view = kind;
  let year = at.getFullYear();

  const press = (of: number, month: number): void => {
    year = of;
    // `kind` is what was asked for and `view` what is shown. They differ only when years are open
    // on the way to a month; a year then leads back to its months.
    if (view === kind) {
      picked(new Date(year, month, 1));
      return;
    }
    view = kind;
    draw(at.getMonth());
  };

  /** Shows the page that a period stands on; one before or after a year's months turns the page. */
  function draw(focused: number): void {
    const isMonths = view === 'month';
    const step = isMonths ? 1 : COUNT;
    // Pages of years start at multiples of 12: for 2024 the rest is 8, so the page runs from 2016
    // to 2027.
    const first = isMonths ? year : year - (year % COUNT);
    const turn = (to: number) => (): void => {
      year += to * step;
      draw(focused);
      // `draw` has replaced the buttons and focused an entry, so the focus is put on the new arrow
      // for repeated presses.
      panel.querySelector<HTMLElement>(to < 0 ? '.before' : '.after')?.focus();
    };
    const title = button('title', isMonths ? `${year}` : `${first} – ${first + COUNT - 1}`, () => {
      view = 'year';
      draw(year % COUNT);
    });
    title.disabled = !isMonths;
    const head = Object.assign(document.createElement('div'), { className: 'periods-head' });
    const [before, after] = [button('before', '‹', turn(-1)), button('after', '›', turn(1))];
    before.ariaLabel = text('previous').trim();
    after.ariaLabel = text('next').trim();
    head.append(before, title, after);
    const list = Object.assign(document.createElement('div'), { className: 'periods' });
    for (let i = 0; i < COUNT; i++) {
      const [of, month] = isMonths ? [year, i] : [first + i, 0];
      const entry = button('', isMonths ? names.format(new Date(of, month, 1)) : `${of}`, () => press(of, month));
      const isChosen = isMonths ? of * COUNT + month === chosen : of === at.getFullYear();
      if (isChosen) entry.setAttribute('aria-current', 'date');
      list.append(entry);
    }
    list.onkeydown = (event) => {
      // Other keys give NaN and keep their usual effect.
      const to = [...list.children].indexOf(event.target as Element) + (STEPS[event.key] ?? Number.NaN);
      if (Number.isNaN(to)) return;
      event.preventDefault();
      if (to < 0 || to >= COUNT) year += Math.sign(to) * step;
      // Up from February is 1 - 3 = -2: the year goes back by one and (-2 + 12) % 12 = 10 is
      // November.
      draw((to + COUNT) % COUNT);
    };
    panel.replaceChildren(head, list);
    // Only an element in the document can take the focus, so this follows `replaceChildren`.
    (list.children[focused] as HTMLElement).focus();
  }
  draw(kind === 'month' ? at.getMonth() : year % COUNT);
}
