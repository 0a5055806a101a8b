// Dates and times as users enter them: typed, picked from the calendar or from the device's picker, or chosen from lists.
import $ from 'jquery';
import { afterEach, describe, expect, it, vi } from 'vitest';
import '../core/model';
import '../core/dialogs';
import '../core/rules';
import { formatDate } from '../data/formats/dates';
import { pickDate } from '../kit/datePicker';
import './datebox';
import './dateselect';
import './timebox';

const place = (markup = '<input type="text">'): JQuery => $(markup).appendTo(document.body);
const buttonOf = (field: JQuery): JQuery => field.closest('.input-group').find('button');
/**
 * Searched in the whole document, since a calendar may stand in the page or in a dialog. It leaves
 * the document when it closes, so its count tells whether one is open.
 */
const calendar = (): JQuery => $('.flatpickr-calendar');

// The faked media queries have to go, or later fields would open the picker of a touch screen.
// Emptying the body also takes away a calendar that a test left open, which would spoil the next
// count.
afterEach(() => {
  vi.restoreAllMocks();
  document.body.textContent = '';
});

describe('datebox', () => {
  // The pattern "YYY" counts years from 1911, so 113 is 2024, and it does not pad them: 99 stays
  // 99. A text that can't be read as a date, such as "next week", is left as typed.
  it.each([
    ['20240503', {}, '2024-05-03'],
    ['2024/5/3', {}, '2024-05-03'],
    ['1130503', { format: 'YYY/mm/dd' }, '113/05/03'],
    ['99/5/3', { format: 'YYY/mm/dd' }, '99/05/03'],
    ['202405030815', { format: 'yyyy-mm-dd hh:ii', minView: 'hour' }, '2024-05-03 08:15'],
    ['next week', {}, 'next week'],
    ['830', { format: 'hh:ii', minView: 'time' }, '08:30'],
  ])('writes a typed %s as the field has it', (typed, options, text) => {
    const field = place();
    field.datebox(options);
    field.val(typed).trigger('change');
    expect(field.datebox('getValue')).toBe(text);
    // The first event has already rewritten the text, so it is typed afresh to see that the enter
    // key tidies it too, without a change event.
    field.val(typed).trigger($.Event('keydown', { key: 'Enter' }));
    expect(field.datebox('getValue')).toBe(text);
  });

  it('leaves a stored text alone when the enter key is pressed in it', () => {
    const field = place();
    field.datebox({ format: 'YYY/mm/dd' });
    // This text could be read and would become 99/01/02, as the typed 99/5/3 does above. It stays
    // because it equals what the field itself wrote last.
    field.datebox('setValue', '99/1/2');
    field.trigger($.Event('keydown', { key: 'Enter' }));
    expect(field.datebox('getValue')).toBe('99/1/2');
  });

  // Each row gives the typed text, the options, the stored value and whether the entry is
  // accepted. 2027 is no leap year, so its 29 February is refused. "next week" passes only because
  // the same text was stored, and an emptied field has nothing to report.
  it.each([
    ['28.03.2027', { dataType: 'varchar8' }, '20260102', false],
    ['28.03.2027', {}, '', false],
    ['2027-02-29', {}, '', false],
    ['next week', {}, 'next week', true], // as it was stored
    ['2027/3/28', { dataType: 'varchar8' }, '', true],
    ['', {}, '2026-01-02', true],
    ['2027-03', { format: 'yyyy-mm', minView: 'year' }, '', true],
    ['9:05', { format: 'hh:ii', minView: 'time' }, '', true],
    ['25:00', { format: 'hh:ii', minView: 'time' }, '', false],
  ])('%s typed into a field %o that held "%s" is in order: %s', (typed, options, stored, isRight) => {
    const field = place();
    field.datebox(options);
    // The stored value must be set before the typing: the field compares the two, and only a text
    // that differs from the stored one has to be a date.
    field.datebox('setValue', stored);
    field.val(typed).trigger('change');
    expect(field.datebox('fault')).toBe(isRight ? '' : `This cannot be entered here: ${typed}`);
  });

  it('reports its text when it is left and when a day is picked, in the dialog of its form', async () => {
    const told: unknown[] = [];
    const dialog = place('<div class="modal" style="display:block"><input type="text" value="2024-05-03"></div>');
    const field = dialog.find('input');
    field.datebox({
      selectOnly: true,
      onSelect(this: JQuery & HTMLInputElement, text: string) {
        // The callback's context is both the element, with its value, and the jQuery set, with the
        // control's methods; the two have to agree.
        told.push([this.value === this.datebox('getValue'), text]);
      },
    });
    expect(field.prop('readonly')).toBe(true);
    field.trigger('focus').trigger('blur');
    // Leaving the field reports its text even though nothing changed, and focus alone opens no
    // calendar.
    expect([told, calendar().length]).toEqual([[[true, '2024-05-03']], 0]);
    const changes = vi.fn();
    // Bound only now, so that the count covers nothing but the picking.
    field.on('change', changes);
    buttonOf(field).trigger('click');
    // The calendar comes some time after the press. It is looked for inside the dialog, not just
    // anywhere on the page.
    await vi.waitFor(() => expect(dialog.find('.flatpickr-calendar.open')).toHaveLength(1));
    dialog
      .find('.flatpickr-day[aria-label="May 20, 2024"]')
      .get(0)
      ?.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
    dialog.find('.flatpickr-day[aria-label="May 20, 2024"]').trigger('click');
    // The new text is written before the change event and the callback, so the callback already
    // sees 2024-05-20. One pick makes one change event.
    expect([field.val(), told.pop(), changes.mock.calls.length]).toEqual(['2024-05-20', [true, '2024-05-20'], 1]);
    await vi.waitFor(() => expect(calendar()).toHaveLength(0));
    expect(document.activeElement).toBe(buttonOf(field).get(0)); // the keyboard goes on from here
  });

  // The place is given as a function because a day of the calendar exists only once the calendar
  // is open.
  it.each([
    ['beside it', true, () => place('<button>Next</button>')],
    ['on one of its days', false, () => calendar().find('.flatpickr-day:not(.selected)').first()],
  ])('closes its calendar with a double press %s, whose second half counts there: %s', async (_, isTaken, placeOf) => {
    const field = place();
    field.datebox({});
    buttonOf(field).trigger('click');
    await vi.waitFor(() => expect(calendar()).toHaveLength(1));
    const pressed = placeOf();
    // The detail of a mouse event is its click count: 1 for the first half of a double press, 2
    // for the second.
    const press = (detail: number): void => {
      // A day is gone from the document once the calendar has closed, so the second half lands on
      // what lies below, here the body.
      const below = pressed[0].isConnected ? pressed[0] : document.body;
      for (const type of ['mousedown', 'mouseup', 'click']) {
        if (type === 'mousedown') below.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
        below.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, detail }));
      }
    };
    press(1);
    await vi.waitFor(() => expect(calendar()).toHaveLength(0));
    const further = vi.fn();
    // Bound between the two halves, so only the second can be counted. It gets through after a
    // press beside the calendar, and is swallowed after a press on a day, where the user never
    // meant what lies beneath.
    $(document.body).on('click.test', further);
    press(2);
    $(document.body).off('.test');
    expect(further).toHaveBeenCalledTimes(isTaken ? 1 : 0);
  });

  it('closes its calendar with a second press, and alone with Escape', async () => {
    const field = place();
    field.datebox({});
    const keys = vi.fn();
    $(document.body).on('keydown.test', keys);
    // The calendar is opened anew for each way of closing, which also shows that it can be opened
    // again after the first.
    for (const close of [
      () => buttonOf(field).trigger('click'),
      () =>
        calendar()
          .get(0)
          ?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })),
    ]) {
      buttonOf(field).trigger('click');
      await vi.waitFor(() => expect(calendar()).toHaveLength(1));
      close();
      await vi.waitFor(() => expect(calendar()).toHaveLength(0));
    }
    $(document.body).off('.test');
    // Escape is used up by the calendar. If it went on to the body, whatever else listens there
    // would react to the same key.
    expect(keys).not.toHaveBeenCalled();
  });

  // The device's picker has its own notation, with a "T" between date and time, and the field
  // writes the value by its own pattern. The row with an empty value stands for clearing the
  // picker, which empties the field.
  it.each([
    ['datebox', { minView: 'hour', format: 'yyyy-mm-dd hh:ii' }, 'datetime-local', '2024-05-03T08:15', '2024-05-03 08:15'],
    ['datebox', {}, 'date', '2024-05-03', '2024-05-03'],
    ['datebox', {}, 'date', '', ''],
    ['timebox', { minuteStep: 15 }, 'time', '08:15', '08:15'],
  ] as const)('%s %o takes the picker of a touch screen', (type, options, kind, picked, text) => {
    // Every media query now answers yes, so the controls take the screen for a touch screen.
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
    const field = place('<input type="text" value="2020-01-01">');
    (field[type] as (options: object) => void).call(field, options);
    buttonOf(field).trigger('click');
    const own = field.closest('.input-group').find<HTMLInputElement>('.device-picker');
    expect(own.attr('type')).toBe(kind);
    // Setting a value by script fires no event, so the change that the device would send is sent
    // by hand.
    own.val(picked).get(0)?.dispatchEvent(new Event('change'));
    expect(field.val()).toBe(text);
  });

  // These conversions use only their argument, so an empty set will do. Blanks around the digits
  // are dropped, fewer than eight digits give the empty text, and mixed separators are accepted.
  it('reads and writes eight digits for others', () => {
    expect([
      $().datebox('char8ToDate', ' 20240503 '),
      $().datebox('char8ToDate', '2024'),
      $().datebox('dateToChar8', '2024/05-03'),
    ]).toEqual(['2024-05-03', '', '20240503']);
  });
});

it('lists of a date whose years begin later or end earlier than now show nothing until somebody chooses', () => {
  const field = place();
  field.dateselect({ format: 'yyyy-mm-dd', yearRangeFrom: -90, yearRangeTo: -15 });
  // The lists stand in the order of the pattern, here year, month, day.
  const [year, month, day] = field.siblings('select').get() as unknown as HTMLSelectElement[];
  expect([year.value, month.value, day.value, field.dateselect('getValue')]).toEqual(['', '', '', '']);
  for (const [list, value] of [
    [year, '1950'],
    [month, '2'],
    [day, '28'],
  ] as const) {
    // Checked before each choice, so the full date must not appear while a list is still unset.
    // The lists hold plain numbers, such as 2, and the field pads them to 02.
    expect(field.dateselect('getValue')).not.toBe('1950-02-28');
    $(list).val(value).trigger('change');
  }
  expect([field.dateselect('getValue'), field.dateselect('fault')]).toEqual(['1950-02-28', '']);
});

describe('a month or a year', () => {
  const press = (caption: string): void =>
    void calendar()
      .find('button')
      .filter((_i, { textContent }) => textContent === caption)
      .trigger('click');
  // Keys go to whatever has the focus, as they do for a user, so these rows depend on the focus
  // moving along in the calendar.
  const key = (name: string): void => {
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }));
  };

  // All rows start from May 2024. Months stand three to a row, so two steps up go back six months,
  // to November 2023. A picked month or year is given as its first day.
  it.each([
    ['month', () => press('Feb'), '2024-02-01'],
    ['month', () => ['ArrowUp', 'ArrowUp'].forEach(key), '2023-11-01'],
    ['month', () => ['2024', '‹', '2015', 'Dec'].forEach(press), '2015-12-01'],
    ['year', () => ['›', '2030'].forEach(press), '2030-01-01'],
    ['year', () => key('ArrowLeft'), '2023-01-01'],
  ] as const)('%s: picked with a few presses', async (kind, choose, expected) => {
    vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList); // phones have no such picker of their own
    const [field, button] = place('<input><button></button>').get();
    const picked = vi.fn();
    // Months count from zero in this constructor: 4 is May.
    pickDate(field, button, { kind, at: new Date(2024, 4, 3), picked });
    await vi.waitFor(() => expect(document.activeElement?.textContent).toBe(kind === 'month' ? 'May' : '2024'));
    choose();
    // Arrow keys only move the focus, so the focused button still has to be pressed. The rows that
    // press a month or year have picked already and must not pick twice.
    if (!picked.mock.calls.length) (document.activeElement as HTMLElement).click();
    expect(picked.mock.calls.map(([date]) => formatDate(date, 'yyyy-MM-dd'))).toEqual([expected]);
    expect(calendar()).toHaveLength(0);
  });
});

describe('timebox', () => {
  const elsewhere = (): boolean => document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }));
  // The old key code is given as well because flatpickr goes by it.
  const byEscape = (): boolean | undefined =>
    document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', keyCode: 27, bubbles: true }));
  // A row gives the numbers typed into the clock, the way it is closed, the text expected and the
  // least number of change events. Untouched, the clock must not rewrite 9:05:30, which would lose
  // its seconds.
  it.each([
    ['that was typed last, whoever goes on at once', ['17', '45'], elsewhere, '17:45', 1],
    ['that was typed last, also when Escape closes the clock', ['17', '45'], byEscape, '17:45', 1],
    ['that stood there, when nobody touches it', [], elsewhere, '9:05:30', 0],
  ])('has the time %s', async (_, typed, end, text, count) => {
    const field = place();
    field.timebox({});
    field.val('9:05:30');
    const changes = vi.fn();
    field.on('change', changes);
    buttonOf(field).trigger('click');
    // Typing has to wait until the clock is there and has put the focus on its hours.
    await vi.waitFor(() => expect(document.activeElement?.className).toContain('flatpickr-hour'));
    for (const [i, number] of typed.entries()) {
      const [part] = calendar()
        .find<HTMLInputElement>(['.flatpickr-hour', '.flatpickr-minute'][i] as never)
        .get() as HTMLInputElement[];
      part.focus();
      part.value = number;
      // Only an input event follows, and the minutes are never left. So the clock has to take over
      // the 45 while it closes.
      part.dispatchEvent(new Event('input', { bubbles: true }));
    }
    end();
    // Read at once, as by somebody who saves with the very press that closes the clock, and again
    // below, once the clock is gone, in case its removal wrote something else.
    expect(field.val()).toBe(text);
    await vi.waitFor(() => expect(calendar()).toHaveLength(0));
    expect(changes.mock.calls.length).toBeGreaterThanOrEqual(count);
    expect(field.val()).toBe(text);
  });

  // A row with a third text is one that is refused: the value stays at the stored "noon", while
  // the field goes on showing what was typed.
  it.each([
    ['815', '08:15'],
    ['8:15pm', '20:15'],
    ['half nine', 'noon', 'half nine'],
    ['25:00', 'noon', '25:00'],
    ['', ''],
  ])('takes a typed "%s" for "%s", and refuses what is no time', (typed, text, refused = '') => {
    const field = place();
    field.timebox({});
    field.timebox('setValue', 'noon');
    field.trigger($.Event('keydown', { key: 'Enter' }));
    expect(field.val()).toBe('noon'); // stored texts stay
    field.val(typed);
    // Read before any change event, so the value must come from the text as it stands, not from a
    // tidied one.
    expect(field.timebox('getValue')).toBe(text);
    field.trigger('change');
    expect([field.val(), field.timebox('fault')]).toEqual(refused ? [refused, `This cannot be entered here: ${refused}`] : [text, '']);
    // Storing a value anew takes the complaint away, even though "noon" is no time either.
    field.timebox('setValue', 'noon');
    expect(field.timebox('fault')).toBe('');
  });
});

describe('dateselect', () => {
  const start = (options: object): { field: JQuery; lists: JQuery<HTMLSelectElement>; choose(at: number, value: number): void } => {
    const field = place();
    field.dateselect(options);
    const lists = field.siblings('select') as unknown as JQuery<HTMLSelectElement>;
    // The position follows the pattern: in "YYY/mm/dd" 0 is the year, 1 the month and 2 the day.
    return { field, lists, choose: (at, value) => void lists.eq(at).val(`${value}`).trigger('change') };
  };
  const range = (list: JQuery): string => `${list.find('option').first().text()}-${list.find('option').last().text()}`;

  // The years run from 50 before 2024 to 10 after it; less 1911 that makes 63 to 123. The order of
  // the lists follows the pattern, and an empty pattern writes the parts with words.
  it.each([
    ['yyyy/mm/dd', '1974-2034,1-12,1-31', '2024/05/03'],
    ['YYY/mm/dd', '63-123,1-12,1-31', '113/05/03'],
    ['dd.mm.yyyy', '1-31,1-12,1974-2034', '03.05.2024'],
    ['yyyy-mm', '1974-2034,1-12', '2024-05'],
    ['', '1974-2034,1-12,1-31', '2024Year 05Month 03Day '],
  ])('lays out "%s"', (format, ranges, value) => {
    const { field, lists } = start({ format, year: 2024, month: 5, day: 3, yearRangeFrom: 0 });
    expect([
      lists
        .get()
        .map((list) => range($(list)))
        .join(),
      field.dateselect('getValue'),
    ]).toEqual([ranges, value]);
  });

  it('keeps the days to the month, and the day where the month has it', () => {
    const { field, lists, choose } = start({ format: 'YYY/mm/dd', year: 2024, month: 1, day: 31 });
    choose(1, 2);
    // February 2024 has 29 days, so the chosen 31 has no entry left and the day falls empty, which
    // is a fault until another is chosen.
    expect([range(lists.eq(2)), field.dateselect('getValue')]).toEqual(['1-29', '113/02/']);
    expect(field.dateselect('fault')).toBe('This cannot be entered here: 113/02/');
    choose(2, 28);
    choose(0, 112);
    // The year 112 is 2023, whose February has 28 days. The chosen 28 is still among them and
    // stays.
    expect([range(lists.eq(2)), field.dateselect('getValue'), field.dateselect('fault')]).toEqual(['1-28', '112/02/28', '']);
    // The same incomplete text is no fault when it was stored and not chosen.
    field.dateselect('setValue', '113/02/');
    expect([field.dateselect('getValue'), field.dateselect('fault')]).toEqual(['113/02/', '']); // as it was stored
  });

  it('gives an older year its place in the list, and a year before 2011 its own form', () => {
    const { field, lists, choose } = start({ format: 'YYY/mm/dd', year: 2024, month: 5, day: 3 });
    field.dateselect('setValue', '20/07/08');
    // The list normally begins at 63; it is lengthened down to 20 so that the stored year can be
    // shown.
    expect([range(lists.eq(0)), field.dateselect('getValue')]).toEqual(['20-123', '20/07/08']);
    field.dateselect('setValue', '099/07/08');
    expect(field.dateselect('getValue')).toBe('099/07/08');
    // Choosing a month writes the whole date again, and the year must keep the leading zero with
    // which it was stored.
    choose(1, 8);
    expect(field.dateselect('getValue')).toBe('099/08/08');
    field.dateselect('setValue', '');
    // An empty value brings back the date of the options, and the list loses the years added for
    // the older one.
    expect([range(lists.eq(0)), field.dateselect('getValue')]).toEqual(['63-123', '113/05/03']);
  });
});
