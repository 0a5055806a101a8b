// The views of rows other than the grid, as a user meets them in the running app.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

/**
 * All tests of this file share one running app; each opens a page of its own, so what a test needs
 * in the tables it prepares itself through `query`.
 */
let app: App;
beforeAll(async () => {
  app = await startApp();
});
// If `startApp` fails, `app` stays undefined; the `?.` keeps this hook from adding a TypeError to
// the failure that counts.
afterAll(() => app?.close());

/**
 * Playwright's `tap` throws unless the page has `hasTouch`, so a test that taps has to spread
 * these options into `newPage`.
 */
const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true };
/**
 * Runs SQL behind the page's back, with `values` filling the question marks in order. `T` is only
 * claimed, not checked, so it has to fit the columns that the statement selects. UPDATE and DELETE
 * go this way too, and their answers are ignored.
 */
const query = <T>(page: Page, sql: string, values: unknown[] = []): Promise<T[]> => tell<T[]>(page, 'query', { sql, values });

test('a user scrolls a long list, edits a row and deletes one', async () => {
  const page = await app.newPage({ user: 'demo', ...PHONE });
  await page.goto('/PVQ/PVQMovements.html');
  // A locator looks the elements up anew at each use, so `items` stays valid when the list is read
  // again or grows.
  const items = page.locator('.list-item');
  await expect.poll(() => items.count()).toBe(20);
  await page.tap('.datalist-next');
  await expect.poll(() => items.count()).toBe(40);

  // Picks a command for the second item, index 1, which is the record with MOVE_NO 2 until it is
  // deleted. The menu is looked for in the whole page, not inside the item.
  const command = async (name: string): Promise<void> => {
    await items.nth(1).locator('[command=showCommand]').tap();
    await page.locator('.command-menu').getByText(name).tap();
  };
  await command('Edit');
  await page.fill('[name=QUANTITY]', '3');
  await page.fill('[name=PRICE]', '19.9');
  // Tab leaves the price, and the amount has to follow: 3 * 19.9. A bare JavaScript product would
  // read 59.699999999999996, so the expected 59.7 also proves that the amount is rounded.
  await page.press('[name=PRICE]', 'Tab');
  await expect.poll(() => page.inputValue('[name=AMOUNT]')).toBe('59.7');
  await page.tap('.form-submit');
  // The count falls from 40 to 20 when the list has been read again from its first page. Without
  // this wait the next line could still read the old row.
  await expect.poll(() => items.count()).toBe(20);
  expect(await items.nth(1).textContent()).toContain('$59.70');
  expect(await query(page, 'SELECT QUANTITY, AMOUNT FROM MOVEMENTS WHERE MOVE_NO = 2')).toEqual([{ QUANTITY: 3, AMOUNT: 59.7 }]);

  await command('Delete');
  await page.tap('#alertModal .btn-ok');
  // The deleted row just drops out, 20 - 1 = 19; nothing is fetched to fill its place yet.
  await expect.poll(() => items.count()).toBe(19);
  expect(await query(page, 'SELECT MOVE_NO FROM MOVEMENTS WHERE MOVE_NO = 2')).toEqual([]);
  // After the deletion the first step onwards gives 20 items, not 39: the page that was left one
  // short is completed before another is added.
  await page.tap('.datalist-next');
  await expect.poll(() => items.count()).toBe(20);

  // The server has it as the last of thousands.
  await page.getByRole('button', { name: 'Add' }).tap();
  await page.fill('[name=PRODUCT_NAME]', 'Newest');
  await page.selectOption('[name=WAREHOUSE]', { index: 1 });
  await page.fill('[name=QUANTITY]', '7');
  await page.fill('[name=PRICE]', '1');
  await page.tap('.form-submit');
  // The new record is recognised by its selection, not by its place in the list.
  const added = page.locator('.list-item.selected');
  await expect.poll(async () => [await added.count(), await added.textContent()]).toEqual([1, expect.stringContaining('Newest')]);
  // `boundingBox` gives null for an element that is not visible; -1 then keeps the poll going. A
  // `y` above 0 means that the list has not left the new item above the top edge of the screen.
  await expect.poll(async () => (await added.boundingBox())?.y ?? -1).toBeGreaterThan(0);
  await page.tap('.datalist-next');
  // 20 items, the added one and the next 20 make 41: the new record stays in the list while later
  // pages are appended.
  await expect.poll(() => items.count()).toBe(41);
});

test('a user moves an appointment, edits it and deletes it', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1200, height: 900 } });
  await page.goto('/PVQ/PVQSchedule.html');
  // The date comes from the browser, not from Node, so that it is in the page's time zone and in
  // the form the table holds, such as 20300305. `Format` is no standard method of `Date`; the page
  // has to be loaded before it can be called.
  const today = await page.evaluate(() => new Date().Format('yyyyMMdd'));
  const stored = (): Promise<object[]> =>
    query(page, 'SELECT TITLE, MEET_DATE, TIME_FROM, TIME_TO FROM APPOINTMENTS WHERE APPOINTMENT_NO = 5');
  // With only number 5 left, the updates below need no WHERE, and `.schedule-item` matches a
  // single element, as Playwright demands for a click.
  await query(page, 'DELETE FROM APPOINTMENTS WHERE APPOINTMENT_NO <> 5');
  await query(page, `UPDATE APPOINTMENTS SET TITLE = '<b>Visit', MEET_DATE = ?, MEET_DATE_TO = ?, TIME_FROM = '09:00', TIME_TO = '10:00'`, [
    today,
    today,
  ]);
  // The page read its appointments before the SQL changed them, so it has to load again.
  await page.reload();
  await page.click('[data-view=week]');
  // The heading of a day has no leading zeros: 20300305 is looked for as "3 / 5". A click on it
  // leads from the week to that day.
  await page.locator('.schedule-date', { hasText: `${Number(today.slice(4, 6))} / ${Number(today.slice(6))}` }).click();
  await expect.poll(() => page.getAttribute('[data-view=day]', 'class')).toContain('active');
  const event = page.locator('.schedule-item');
  // The tag has to show up as text. Were the title put in as HTML, `<b>` would become an element
  // and vanish from `textContent`.
  expect(await event.textContent()).toContain('<b>Visit');

  // Drags the appointment vertically by `by` pixels. In the day view 60 pixels are an hour, so 120
  // takes 09:00 to 11:00 and -120 takes it back. The box is measured on each call because the last
  // drag has moved it.
  const drag = async (by: number): Promise<void> => {
    const { x, y } = (await event.boundingBox()) as { x: number; y: number };
    await page.mouse.move(x + 60, y + 12);
    await page.mouse.down();
    // The way is split into many small moves, so that the page sees a drag under way and not a
    // single jump from start to end.
    await page.mouse.move(x + 60, y + 12 + by / 3, { steps: 4 });
    await page.mouse.move(x + 60, y + 12 + by, { steps: 8 });
    await page.mouse.up();
  };
  const note = (text: string): Promise<object[]> => query(page, 'UPDATE APPOINTMENTS SET NOTE = ?', [text]);
  const noted = (): Promise<object[]> => query(page, 'SELECT NOTE FROM APPOINTMENTS');
  // The page has loaded the appointment without this note. The drag must store only the dates and
  // times it changes; sending back the whole row as once read would wipe the note out.
  await note('Somebody has entered this since');
  await drag(120);
  await expect.poll(stored).toEqual([{ TITLE: '<b>Visit', MEET_DATE: today, TIME_FROM: '11:00', TIME_TO: '12:00' }]);
  expect(await noted()).toEqual([{ NOTE: 'Somebody has entered this since' }]);
  await event.click();
  // The same rule for the dialog: the note changes after the dialog was opened, and a submit with
  // nothing edited must leave it alone.
  await note('And this');
  await page.locator('#scAppointments_modal [command=submit]').click();
  await page.locator('#scAppointments_modal').waitFor({ state: 'hidden' });
  expect(await noted()).toEqual([{ NOTE: 'And this' }]);

  await event.click();
  const dialog = page.locator('#scAppointments_modal');
  // The complete list in its order, so an additional label fails here as well as a lost one.
  expect(await dialog.locator('label').allTextContents()).toEqual(['Title', 'Text', 'Start Datetime', 'End Datetime']);
  expect(await dialog.locator('[name=start]').inputValue()).toMatch(/^\d{4}\/\d\d\/\d\d 11:00$/);
  await dialog.locator('[name=title]').fill('Call');
  await dialog.locator('[command=submit]').click();
  await expect.poll(() => event.textContent()).toContain('Call');
  expect(await stored()).toEqual([{ TITLE: 'Call', MEET_DATE: today, TIME_FROM: '11:00', TIME_TO: '12:00' }]);

  await event.click();
  // Prepares the answer to the next request that matches, so it has to come before the submit. The
  // title given here is the message the user gets to see.
  await tell(page, 'next', { match: 'mode=update', title: 'The room is taken' });
  await dialog.locator('[name=title]').fill('Refused');
  await dialog.locator('[command=submit]').click();
  await page.getByText('The room is taken').waitFor();
  await page.click('#alertModal .btn-ok:visible');
  // A refused save leaves the dialog open with what was typed; it has to be dismissed before the
  // appointment can be dragged again.
  await dialog.locator('[data-dismiss=modal]').last().click();
  await dialog.waitFor({ state: 'hidden' });
  // This save comes after a refused one and has to store the times alone: the title is still
  // 'Call', so 'Refused' was not carried along.
  await drag(-120);
  await expect.poll(stored).toEqual([{ TITLE: 'Call', MEET_DATE: today, TIME_FROM: '09:00', TIME_TO: '10:00' }]);

  await event.click();
  await dialog.locator('[command=delete_row]').click();
  await page.click('#alertModal .btn-ok:visible');
  await expect.poll(() => event.count()).toBe(0);
  expect(await stored()).toEqual([]);
});

test('on a slow line, a view chosen early is shown, and an appointment opened while others are read can be changed', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1200, height: 900 } });
  // The executor of a promise runs at once, so `arrive` is already the real resolver when the
  // route below is set up. The empty function only gives the variable a value before that.
  let arrive = (): void => undefined;
  const line = new Promise<void>((done) => {
    arrive = done;
  });
  // Holds the calendar script back until `arrive` is called. The route has to be in place before
  // `goto`, or the script could be loaded already.
  await page.route('**/lazy/calendar.js*', async (route) => {
    await line;
    await route.continue();
  });
  await page.goto('/PVQ/PVQSchedule.html');
  // The button is clicked while the script is still held, and the choice has to outlast its
  // arrival.
  await page.click('[data-view=day]');
  arrive();
  await expect.poll(() => page.getAttribute('[data-view=day]', 'class')).toContain('active');

  await page.locator('.schedule-item, .schedule-event').first().waitFor();
  // Click and reload happen in one call inside the page, so the reload starts before the test can
  // type anything. The dialog is then open on an appointment whose list is being replaced, and its
  // save must still find the record.
  await page.evaluate(() => {
    document.querySelector<HTMLElement>('.schedule-item, .schedule-event')?.click();
    (window as unknown as { $(id: string): { schedule(operation: string): void } }).$('#scAppointments').schedule('load');
  });
  const dialog = page.locator('#scAppointments_modal');
  await dialog.locator('[name=title]').fill('Early bird');
  await dialog.locator('[command=submit]').click();
  await expect.poll(() => query(page, `SELECT COUNT(*) N FROM APPOINTMENTS WHERE TITLE = 'Early bird'`)).toEqual([{ N: 1 }]);
});

/**
 * Pieces of JavaScript source, not objects: they are put into the text of the page below, so their
 * quotes and commas count.
 */
const TIMES = `timeFromField:'TIME_FROM',timeToField:'TIME_TO'`;
const DATES = `dateField:'MEET_DATE',dateToField:'MEET_DATE_TO'`;

/** The options of the schedule, what is stored, what its dialog shows, and what is stored after the end was picked anew. */
test.each([
  {
    options: `${DATES},${TIMES},dateFormat:'varchar8'`,
    row: ['20300305', '20300305', '0905', '1030', null],
    shown: ['2030/03/05 09:05', '2030/03/05 10:30'],
    saved: ['20300305', '20300306', '0905', '1145', null],
  },
  {
    options: `${DATES},dateFormat:'varchar8'`,
    row: ['20300305', '20300305', null, null, null],
    shown: ['2030/03/05 00:00', '2030/03/05 00:00'],
    saved: ['20300305', '20300306', null, null, null],
  },
  {
    options: `${DATES},${TIMES},dateFormat:'datetime',timeFormat:'HH:mm'`,
    row: ['2030-03-05T00:00:00', '2030/3/5', '9:05', '10:30', null],
    shown: ['2030/03/05 09:05', '2030/03/05 10:30'],
    saved: ['2030-03-05T00:00:00', '2030-03-06', '9:05', '11:45', null], // nobody has touched the start
  },
  {
    options: `dateField:'START_AT',dateToField:'MEET_DATE_TO',dateFormat:'datetime'`,
    row: [null, '', null, null, '2030-03-05T09:05:00'],
    shown: ['2030/03/05 09:05', ''],
    saved: [null, '2030-03-06 11:45:00', null, null, '2030-03-05T09:05:00'],
  },
])('an appointment stored as $row is picked anew', async ({ options, row, shown, saved }) => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1200, height: 900 } });
  // Months count from 0, so this is 5 March 2030, 08:00. With the clock there the schedule opens
  // on the day of the stored appointments without any navigation.
  await page.clock.setFixedTime(new Date(2030, 2, 5, 8));
  // Swaps the options in the page's own source, from the first `dateField:` to the nearest
  // `timeFormat:'HH:mm'` after it. If the page no longer holds that text, `replace` changes
  // nothing and every case runs with the page's own options.
  await page.route('**/PVQSchedule.html', async (route) => {
    const answer = await route.fetch();
    await route.fulfill({ response: answer, body: (await answer.text()).replace(/dateField:[\s\S]*?timeFormat:'HH:mm'/, options) });
  });
  await query(page, 'DELETE FROM APPOINTMENTS WHERE APPOINTMENT_NO <> 5');
  // The order of `row` is the order of these columns. The SELECT at the end names them in the same
  // order, since `Object.values` follows it.
  await query(page, 'UPDATE APPOINTMENTS SET MEET_DATE = ?, MEET_DATE_TO = ?, TIME_FROM = ?, TIME_TO = ?, START_AT = ?', row);
  await page.goto('/PVQ/PVQSchedule.html');
  await page.locator('.schedule-item').click();
  const dialog = page.locator('#scAppointments_modal');
  const [start, end] = ['start', 'end'].map((name) => dialog.locator(`[name=${name}]`));
  // The dialog shows one format whatever is stored: '0905' and '9:05' both appear as 09:05, a date
  // without time fields as 00:00, and an empty end as an empty field.
  expect([await start.inputValue(), await end.inputValue()]).toEqual(shown);

  await end.locator('xpath=following-sibling::*').click();
  await page.getByLabel('March 6, 2030', { exact: true }).click();
  await page.fill('.flatpickr-hour', '11');
  await page.fill('.flatpickr-minute', '45');
  await page.click('.picker-done');
  expect(await end.inputValue()).toBe('2030/03/06 11:45');
  await dialog.locator('[command=submit]').click();
  await expect.poll(() => dialog.isVisible()).toBe(false);
  const [stored] = await query<object>(page, 'SELECT MEET_DATE, MEET_DATE_TO, TIME_FROM, TIME_TO, START_AT FROM APPOINTMENTS');
  // Only the end was picked, so the start must come back exactly as stored, even '9:05'. The end
  // takes on the form of its columns: 11:45 becomes '1145' beside '0905', '11:45' beside '9:05',
  // part of the date where one column holds both, and is dropped where there is no time column.
  expect(Object.values(stored)).toEqual(saved);
});

test('an appointment can lose its title; a stray key or a way out loses nothing typed, and nothing can be done before it is saved', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1200, height: 900 } });
  await page.goto('/PVQ/PVQSchedule.html');
  const today = await page.evaluate(() => new Date().Format('yyyyMMdd'));
  await query(page, 'DELETE FROM APPOINTMENTS WHERE APPOINTMENT_NO <> 5');
  await query(page, "UPDATE APPOINTMENTS SET MEET_DATE = ?, MEET_DATE_TO = ?, TIME_FROM = '09:00', TIME_TO = '10:00'", [today, today]);
  await page.reload();
  await page.click('[data-view=day]');
  const event = page.locator('.schedule-item');
  await event.click();
  const dialog = page.locator('#scAppointments_modal');
  const title = dialog.locator('[name=title]');
  // Asks the page's own global `hasUnsaved`, so it covers the whole page and not just this dialog.
  const isUnsaved = () => page.evaluate(() => (window as unknown as { hasUnsaved(): boolean }).hasUnsaved());
  const isOpen = () => page.locator('#scAppointments_modal:focus').waitFor(); // until it takes the focus nobody can type there
  await isOpen();
  expect(await isUnsaved()).toBe(false);
  await title.fill('');
  // Escape must neither close the dialog nor drop the emptied title, which already counts as
  // unsaved.
  await page.keyboard.press('Escape');
  expect([await isUnsaved(), await dialog.isVisible()]).toEqual([true, true]);
  await dialog.locator('.close').click();
  await page.locator('#alertModal').getByRole('button', { name: 'Keep editing' }).click();
  // The question has to be gone from the document before the next click on the close button, which
  // it could otherwise cover.
  await page.locator('#alertModal').waitFor({ state: 'detached' });
  expect([await title.inputValue(), await dialog.isVisible()]).toEqual(['', true]);
  await dialog.locator('.close').click();
  await page.locator('#alertModal').getByRole('button', { name: 'Discard changes' }).click();
  await dialog.waitFor({ state: 'hidden' });
  // Opened again after discarding, the dialog has to count as untouched. Had a question come up
  // here, the dialog would stay open and the wait for 'hidden' would fail.
  await event.click();
  await isOpen();
  await dialog.locator('.close').click(); // nothing was entered
  await dialog.waitFor({ state: 'hidden' });
  await event.click();
  await isOpen();
  await title.fill('');
  // The answer to the save is held until 'release', which leaves time to see that the content of
  // the busy dialog is inert.
  await tell(page, 'next', { match: 'mode=update', hold: true });
  await dialog.locator('[command=submit]').click();
  await dialog.locator('[aria-busy] > [inert]').first().waitFor();
  await tell(page, 'release');
  await dialog.waitFor({ state: 'hidden' });
  expect([await query(page, 'SELECT TITLE FROM APPOINTMENTS'), await isUnsaved()]).toEqual([[{ TITLE: '' }], false]);

  await tell(page, 'next', { match: 'mode=update', hold: true });
  const { x, y } = (await event.boundingBox()) as { x: number; y: number };
  await page.mouse.move(x + 60, y + 12);
  await page.mouse.down();
  // 132 is the grip at 12 plus 120 pixels, two hours further down.
  await page.mouse.move(x + 60, y + 132, { steps: 12 });
  await page.mouse.up();
  // First busy, then the release, then no longer busy. Without the first wait the last one could
  // succeed before the save had even begun.
  await page.locator('.schedule-container[aria-busy]').waitFor();
  await tell(page, 'release');
  await page.locator('.schedule-container:not([aria-busy])').waitFor();
  expect(await query(page, 'SELECT TIME_FROM FROM APPOINTMENTS')).toEqual([{ TIME_FROM: '11:00' }]);
});

test('an appointment whose title is corrected keeps its day without times', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1200, height: 900 } });
  await page.goto('/PVQ/PVQSchedule.html');
  const today = await page.evaluate(() => new Date().Format('yyyyMMdd'));
  await query(page, 'DELETE FROM APPOINTMENTS WHERE APPOINTMENT_NO <> 5');
  // Both null and an empty text mean that there is no time. The same array is written and later
  // expected, so neither may turn into the other or into 00:00.
  const times = [today, today, null, ''];
  await query(page, 'UPDATE APPOINTMENTS SET MEET_DATE = ?, MEET_DATE_TO = ?, TIME_FROM = ?, TIME_TO = ?', times);
  await page.reload();
  await page.locator('.schedule-item, .schedule-event').first().click();
  const dialog = page.locator('#scAppointments_modal');
  await dialog.locator('[name=title]').fill('Fair');
  await dialog.locator('[command=submit]').click();
  await expect.poll(() => dialog.isVisible()).toBe(false);
  const [stored] = await query<object>(page, 'SELECT TITLE, MEET_DATE, MEET_DATE_TO, TIME_FROM, TIME_TO FROM APPOINTMENTS');
  expect(Object.values(stored)).toEqual(['Fair', ...times]);
});

test('a new start takes the end of an appointment along, and none is stored that ends before it begins', async () => {
  const page = await app.newPage({ user: 'demo', viewport: { width: 1200, height: 900 } });
  await page.goto('/PVQ/PVQSchedule.html');
  const today = await page.evaluate(() => new Date().Format('yyyyMMdd'));
  await query(page, 'DELETE FROM APPOINTMENTS WHERE APPOINTMENT_NO <> 5');
  await query(page, "UPDATE APPOINTMENTS SET MEET_DATE = ?, MEET_DATE_TO = ?, TIME_FROM = '09:00', TIME_TO = '10:30'", [today, today]);
  await page.reload();
  await page.locator('.schedule-item').click();
  const dialog = page.locator('#scAppointments_modal');
  // Types only the hour; the minutes stay as they are. So '13' for an end of 15:30 gives 13:30.
  const pick = async (name: string, hour: string): Promise<void> => {
    await dialog.locator(`[name=${name}] + * button`).click();
    await page.fill('.flatpickr-hour', hour);
    await page.click('.picker-done');
  };
  const shown = (name: string): Promise<string> => dialog.locator(`[name=${name}]`).inputValue();
  await pick('start', '14');
  // The length is kept: 09:00 to 10:30 is an hour and a half, so a start at 14:00 moves the end to
  // 15:30.
  await expect.poll(() => shown('end')).toMatch(/ 15:30$/);
  await pick('end', '13');
  await dialog.locator('[command=submit]').click();
  // 13:30 lies before the start at 14:00, so the save is refused, and the message quotes the end
  // as the field shows it.
  await page.getByText(`This cannot be entered here: ${await shown('end')}`).waitFor();
  await page.click('#alertModal .btn-ok:visible');
  await pick('end', '16');
  await dialog.locator('[command=submit]').click();
  await dialog.waitFor({ state: 'hidden' });
  expect(await query(page, 'SELECT TIME_FROM, TIME_TO FROM APPOINTMENTS')).toEqual([{ TIME_FROM: '14:00', TIME_TO: '16:30' }]);
});

test('on a phone the schedule opens on the day, with what lies outside its hours', async () => {
  const page = await app.newPage({ user: 'demo', ...PHONE });
  await page.goto('/PVQ/PVQSchedule.html');
  const today = await page.evaluate(() => new Date().Format('yyyyMMdd'));
  // Nothing was deleted here, so every appointment gets this title and time; hence `.first()`
  // further down.
  await query(page, `UPDATE APPOINTMENTS SET TITLE = 'Early', MEET_DATE = ?, MEET_DATE_TO = ?, TIME_FROM = '06:30', TIME_TO = '07:00'`, [
    today,
    today,
  ]);
  await page.reload();
  const tops = await page.locator('.schedule-buttons .btn').evaluateAll((all) => all.map((one) => one.getBoundingClientRect().top));
  // Six buttons with a single distinct top edge: all of them fit on one line of the narrow screen.
  expect([tops.length, new Set(tops).size]).toEqual([6, 1]);
  await page.locator('.schedule-early .schedule-event').first().tap();
  await expect.poll(() => page.locator('#scAppointments_modal [name=title]').inputValue()).toBe('Early');

  const tomorrow = await page.evaluate(() => new Date(Date.now() + 86_400_000).Format('yyyyMMdd'));
  // MEET_DATE stays today, so this one runs past midnight, from 22:00 to 06:00 tomorrow, and has
  // to appear in the late part of today.
  await query(page, `UPDATE APPOINTMENTS SET TITLE = 'Night shift', MEET_DATE_TO = ?, TIME_FROM = '22:00', TIME_TO = '06:00'`, [tomorrow]);
  await page.reload();
  await expect.poll(() => page.locator('.schedule-late .schedule-event').first().textContent()).toContain('Night shift');

  await page.tap('[data-view=month]');
  // A day of this month far from today and tomorrow, which hold all appointments: on the 15th it
  // is the 25th, on the 16th the 5th. Both exist in every month.
  const free = Number(today.slice(6)) > 15 ? '05' : '25';
  await page.tap(`[data-date="${today.slice(0, 4)}-${today.slice(4, 6)}-${free}"]`);
  // The title of the day has no leading zero, so '05' is looked for as " 5, ".
  await expect.poll(() => page.textContent('.schedule-title')).toContain(` ${Number(free)}, `);
  expect(await page.locator('.schedule-event').count()).toBe(0);
});

test('a user walks the organisation and reads reports, one of them printed in steps', async () => {
  const page = await app.newPage({ user: 'demo', ...PHONE });
  await page.goto('/PVQ/PVQUnits.html');
  await page.tap('text=Sales Europe');
  expect(await page.textContent('#unitManager')).toBe('Marie Laurent');

  await page.goto('/PVQ/PVQReport.html');
  // Looks into the frame anew at each use, so it still works when another report is loaded there.
  const report = page.frameLocator('.report iframe');
  await report.getByText('24160').waitFor();
  await page.fill('[name=FROM]', '2026-06-01');
  await page.fill('[name=TO]', '2026-06-15');
  await page.tap('.form-query');
  await report.getByText('14 rows').waitFor();
  await page.tap('text=Order book');
  // The progress has to be seen while the report is built, and be gone once its heading is there.
  await page.locator('.print-progress').waitFor();
  await report.getByRole('heading', { name: 'Order book' }).first().waitFor();
  expect(await page.locator('.print-progress').count()).toBe(0);
});
