// Picks a date or a time for a field: on a touch screen with the device's own picker, elsewhere with a calendar beside the field.
import { formatDate, readDate } from '../data/formats/dates';
import type { DateRequest } from '../lazy/calendarPicker';
import { late } from './late';

/** The device's inputs, and how they write their values. */
const NATIVE = {
  date: ['date', 'yyyy-MM-dd'],
  datetime: ['datetime-local', 'yyyy-MM-ddThh:mm'],
  time: ['time', 'hh:mm'],
} as const;

type Native = keyof typeof NATIVE;
const hasNative = (kind: DateRequest['kind']): kind is Native => kind in NATIVE;

function openNative(button: HTMLElement, kind: Native, { at, minuteStep, picked }: DateRequest): void {
  const [type, pattern] = NATIVE[kind];
  const input = Object.assign(document.createElement('input'), { className: 'device-picker', tabIndex: -1, type });
  button.parentElement?.querySelector('.device-picker')?.remove();
  input.dataset.role = 'none'; // it stays behind: page kits must not take it for a field
  button.after(input);
  if (minuteStep) input.step = `${minuteStep * 60}`;
  if (at) input.value = formatDate(at, pattern);
  input.onchange = () => picked(readDate(kind === 'time' && input.value ? `2000-01-01 ${input.value}` : input.value));
  input.focus();
  try {
    input.showPicker();
  } catch {
    input.click(); // older web views open the picker with the focus
  }
}

const calendar = late(() => import('../lazy/calendarPicker'));

export function pickDate(field: HTMLElement, button: HTMLElement, request: DateRequest): void {
  const { kind } = request;
  if (hasNative(kind) && window.matchMedia('(pointer: coarse)').matches) openNative(button, kind, request);
  else calendar.press(button, ({ openCalendar }) => void openCalendar(field, button, request));
}
