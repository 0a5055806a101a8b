// The calendar and the clock that open beside a date or time field, loaded when the first one opens.
import flatpickr from 'flatpickr';
import { Mandarin } from 'flatpickr/dist/l10n/zh';
import { MandarinTraditional } from 'flatpickr/dist/l10n/zh-tw';
import { text } from '../data/texts';
import { noteChange } from '../kit/doublePress';
import { loadSheet } from '../kit/sheets';
import { showPeriods } from './periods';

export interface DateRequest {
  /** With "month" and "year" the first day of the picked one. */
  kind: 'date' | 'datetime' | 'time' | 'month' | 'year';
  /** Where the picker starts; without it, now. */
  at?: Date;
  minuteStep?: number;
  /** Where the calendar opens beside the field, such as "top-right". */
  position?: string;
  /** The element that holds the calendar; without one, the field's dialog or the page. */
  container?: string;
  /** The button that settles a time; else it speaks the page's string table. */
  doneText?: string;
  /** Gets every date that the user chooses; nothing when the device's picker was emptied. */
  picked(date?: Date): void;
}

const GAP = 4;
const EDGE = 8;
let opened: { field: HTMLElement; close(): void } | undefined;
/** The field whose calendar is on its way. */
let awaited: HTMLElement | undefined;

function place(calendar: HTMLElement, field: HTMLElement, position = ''): void {
  const { top, bottom, left, right } = field.getBoundingClientRect();
  const { offsetWidth: width, offsetHeight: height } = calendar;
  const above = top > height + GAP && (position.startsWith('top') || bottom + GAP + height > window.innerHeight);
  const start = position.endsWith('left') ? right - width : left;
  calendar.style.top = `${Math.max(0, above ? top - GAP - height : Math.min(bottom + GAP, window.innerHeight - height))}px`;
  calendar.style.left = `${Math.max(EDGE, Math.min(start, window.innerWidth - width - EDGE))}px`;
}

/** The calendar's language; a page in any other one shows English. */
function language(): typeof Mandarin | 'default' {
  const { lang } = document.documentElement;
  if (!/^zh/i.test(lang)) return 'default';
  return /cn|sg|hans/i.test(lang) ? Mandarin : MandarinTraditional;
}

/** A day is picked with one press; a time is settled with this button. */
function doneButton(textContent: string, done: () => void): HTMLElement {
  return Object.assign(document.createElement('button'), {
    type: 'button',
    className: 'picker-done',
    textContent,
    onclick: done,
  });
}

interface Opened {
  calendar: HTMLElement;
  /** What the keyboard starts at. */
  first?: HTMLElement;
  end(): void;
}

/** As it closes, the clock drops the seconds of a time that nobody has touched. */
const minuteOf = (date?: Date): number | undefined => date && Math.floor(date.getTime() / 60_000);

function openDays(field: HTMLElement, button: HTMLElement, home: HTMLElement, request: DateRequest, close: () => void): Opened {
  const { kind, at, minuteStep, position, doneText, picked } = request;
  const now = new Date();
  let told: number | undefined;
  const tell = (date?: Date): void => {
    told = minuteOf(date);
    picked(date);
  };
  const spoken = language();
  const picker = flatpickr(document.createElement('input'), {
    appendTo: home,
    positionElement: field,
    position: (self) => place(self.calendarContainer, field, position),
    ignoredFocusElements: [button],
    disableMobile: true,
    enableTime: kind !== 'date',
    noCalendar: kind === 'time',
    time_24hr: true,
    minuteIncrement: minuteStep || 5,
    defaultHour: now.getHours(),
    defaultMinute: now.getMinutes(),
    defaultDate: at,
    locale: {
      ...(spoken === 'default' ? {} : spoken),
      yearAriaLabel: text('year').trim(),
      monthAriaLabel: text('month').trim(),
      hourAriaLabel: text('hour').trim(),
      minuteAriaLabel: text('minute').trim(),
    },
    onChange([date]) {
      if (!date || minuteOf(date) !== told) tell(date);
    },
    onClose([date]) {
      if (kind !== 'date' && date && minuteOf(shown()) !== (told ?? minuteOf(at))) tell(shown());
      window.setTimeout(close);
    },
  });
  /** The chosen day with the time that stands in the clock, which tells by itself only what was typed before, and later. */
  function shown(): Date {
    const time = new Date(picker.selectedDates[0] ?? at ?? now);
    const [hours, minutes] = [picker.hourElement, picker.minuteElement].map(
      (field) => Number.parseInt(`${field?.value.slice(-2)}`, 10) || 0,
    );
    time.setHours(hours % 24, minutes % 60, 0, 0);
    return time;
  }
  picker.timeContainer?.addEventListener('input', () => tell(shown()));
  const settle = (): void => {
    tell(shown());
    close();
  };
  if (kind !== 'date') picker.calendarContainer.append(doneButton(doneText ?? text('ok').trim(), settle));
  picker.open();
  return {
    calendar: picker.calendarContainer,
    first: kind === 'time' ? picker.hourElement : (picker.selectedDateElem ?? picker.todayDateElem),
    end: () => picker.destroy(),
  };
}

function openPeriods(field: HTMLElement, button: HTMLElement, home: HTMLElement, request: DateRequest, close: () => void): Opened {
  const { kind, at = new Date(), position, picked } = request;
  const calendar = Object.assign(document.createElement('div'), { className: 'flatpickr-calendar open' });
  home.append(calendar);
  showPeriods(calendar, kind === 'year' ? 'year' : 'month', at, language() === 'default' ? 'en' : document.documentElement.lang, (date) => {
    picked(date);
    close();
  });
  place(calendar, field, position);
  const pressed = ({ target }: Event): void => {
    if (!calendar.contains(target as Node) && !button.contains(target as Node)) close();
  };
  document.addEventListener('pointerdown', pressed, true);
  return {
    calendar,
    end() {
      document.removeEventListener('pointerdown', pressed, true);
      calendar.remove();
    },
  };
}

/** Opens beside the field; a second press on the button closes it again. */
export async function openCalendar(field: HTMLElement, button: HTMLElement, request: DateRequest): Promise<void> {
  const again = opened?.field === field;
  opened?.close();
  if (again || awaited === field) return;
  awaited = field;
  await loadSheet('picker', import.meta.url);
  if (awaited !== field) return; // another one was asked for
  awaited = undefined;
  const { kind, position, container } = request;
  const home =
    (container && document.querySelector<HTMLElement>(container)) || field.closest<HTMLElement>('dialog, .modal') || document.body;
  const open = kind === 'month' || kind === 'year' ? openPeriods : openDays;
  const { calendar, first, end } = open(field, button, home, request, close);
  calendar.setAttribute('role', 'dialog');
  calendar.setAttribute('aria-label', button.title || `${button.getAttribute('aria-label') ?? ''}`);
  const follow = (): void => place(calendar, field, position);
  // Whoever presses elsewhere finds there what he has seen, and may press twice.
  let isBeside = false;
  const pressed = ({ target }: Event): void => {
    isBeside = !calendar.contains(target as Node) && !button.contains(target as Node);
  };
  function close(): void {
    if (opened?.close !== close) return;
    opened = undefined;
    window.removeEventListener('scroll', follow, true);
    window.removeEventListener('pointerdown', pressed, true);
    // A picked day has been drawn anew, and nothing has the focus since.
    const isLeft = calendar.contains(document.activeElement) || document.activeElement === document.body;
    end();
    if (!isBeside) noteChange();
    if (isLeft) button.focus({ preventScroll: true });
  }
  calendar.addEventListener('keydown', (event) => {
    if (event.key !== 'Escape') return;
    event.stopPropagation(); // the dialog around the field stays open
    close();
  });
  window.addEventListener('scroll', follow, true);
  window.addEventListener('pointerdown', pressed, true);
  opened = { field, close };
  noteChange();
  first?.focus();
}
