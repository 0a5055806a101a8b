// Work items on phone pages: a leave that is asked for with a photo, sent back, corrected and approved.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/**
 * Starts from the log-on page each time, so a test can change users within one browser. Each
 * user's password is the same as the name.
 */
async function logOn(page: Page, user: string): Promise<void> {
  await page.goto('/mobile/logon.html');
  await page.fill('#userID', user);
  await page.fill('#password', user);
  await page.click('a.logon');
  await page.waitForURL(/main\.html/);
}

const entry = (page: Page, text: string) => page.locator('ul.flow li', { hasText: text }).locator('a');
const button = (page: Page, name: string) => page.locator('.flowbuttons a', { hasText: name });

/**
 * Opens an item through the popup of the list. The Comment button is the sign that its form has
 * come with the buttons of the flow.
 */
async function openItem(page: Page, user: string, text: string): Promise<void> {
  await logOn(page, user);
  await page.click('a.flow');
  await entry(page, text).click();
  await page.locator('.ToDoListPopUp a.open').click();
  await button(page, 'Comment').waitFor();
}

/** What the page says next, read and closed. */
const said = (page: Page): Promise<string> =>
  new Promise((done) => page.once('dialog', (dialog) => void dialog.accept().then(() => done(dialog.message()))));

/** The form says so when its row is stored. */
async function save(page: Page): Promise<void> {
  // The listener is set when said is called, so this has to stand before the click; awaiting it
  // only afterwards loses nothing.
  const words = said(page);
  // Several pages can stand in one document here, so the button is looked for in the active one.
  await page.locator('.ui-page-active .form-ok').click();
  await words;
}

/** Presses OK on an action page and reads what the server says, until the list is back. */
async function sendOn(page: Page, remark: string, pressed?: () => unknown): Promise<string> {
  const flow = page.locator('.tarn-flowpage');
  await flow.locator('textarea').fill(remark);
  // Taken before OK is pressed. The promise is returned as it is, and the caller gets the text
  // once the list has come back.
  const words = said(page);
  await flow.locator('a.ok').click();
  // Whatever the caller hands over happens after the press and before the wait, such as releasing
  // an upload that the sending has to wait for.
  await pressed?.();
  await page.waitForURL(/mainflow\.html/);
  return words;
}

test('a leave with photos is asked for, returned, corrected and approved, each step once', async () => {
  const page = await app.newPage({ viewport: { width: 390, height: 800 } });
  await logOn(page, 'emi');
  await page.getByText('Ask for leave').click();
  await page.locator('#leave.ui-page-active #FROM_DATE').fill('2027/05/03');
  await page.locator('#TO_DATE').fill('2027/05/07');
  await page.locator('#EMPLOYEE_ID').selectOption({ index: 3 });
  await page.locator('#leaveReason').fill("Emi's boat");
  await save(page);
  await button(page, 'Submit').click();
  // A picture of the page itself serves as the photo, so it is a real image that the browser can
  // show.
  const buffer = await page.screenshot();
  const addPhoto = async (name: string): Promise<void> => {
    const chooser = page.waitForEvent('filechooser');
    await page.locator('.tarn-flowpage a.file').click();
    await (await chooser).setFiles({ name, mimeType: 'image/png', buffer });
  };
  await addPhoto('boat.png');
  await page.locator('ul.files li').waitFor();
  await page.locator('ul.files li a').first().click();
  // The natural width stays 0 until an image has been loaded and decoded, so a broken link fails
  // here.
  await expect.poll(() => page.locator('#popupDialog img').evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);
  await page.locator('#popupDialog [data-rel="back"]').click();
  // Of two further ones the first is still on its way when the leave is sent.
  await tell(page, 'next', { match: 'file_upload', hold: true });
  await addPhoto('sea.png');
  await addPhoto('sun.png');
  // The list shows boat.png and sun.png; sea.png is still held.
  await expect.poll(() => page.locator('ul.files li').count()).toBe(2);
  // The upload is let go only after OK has been pressed. That it still belongs to the leave is
  // shown by the three files at the next step.
  expect(await sendOn(page, 'Please', () => tell(page, 'release'))).toBe('Sent to Daniel Mok: Approve leave.');

  await openItem(page, 'demo', '2027-05-03');
  await save(page);
  await button(page, 'Return').click();
  await expect.poll(() => page.locator('ul.files li').count()).toBe(3);
  // The step is already chosen when the page opens; sendOn below does not touch it.
  await expect.poll(() => page.locator('select.step').inputValue()).toBe('Ask for leave');
  expect(await sendOn(page, 'Until Thursday only')).toBe('Returned to Emi Sato: Ask for leave.');

  // The remark of the return is what the item is found by in the list of the one who asked.
  await openItem(page, 'emi', 'Until Thursday only');
  await page.locator('#TO_DATE').fill('2027/05/06');
  await save(page);
  await button(page, 'Approve').click();
  await sendOn(page, 'Done');

  await logOn(page, 'demo');
  await page.click('a.flow');
  await entry(page, '2027-05-03').click();
  // Approves straight from the popup, without opening the form as the earlier steps did.
  await page.locator('.ToDoListPopUp a.approve').click();
  expect(await sendOn(page, 'Have a good time')).toBe('Sent to Office: Enter in the plan.');
  await page.goBack(); // not to the page that has sent it on
  await page.locator('ul.flow li a').first().waitFor();

  const remarks =
    "SELECT STATUS, REMARK FROM FLOW_REMARKS WHERE LISTID = (SELECT LISTID FROM FLOWS WHERE FORM_PRESENT_CT LIKE '%2027-05-03%')";
  // Four rows for four steps, in the order in which they were taken. A step sent twice would add a
  // fifth.
  expect(await tell(page, 'query', { sql: remarks })).toEqual([
    { STATUS: 'P', REMARK: 'Please' },
    { STATUS: 'NR', REMARK: 'Until Thursday only' },
    { STATUS: 'P', REMARK: 'Done' },
    { STATUS: 'N', REMARK: 'Have a good time' },
  ]);
  const leave = "SELECT REASON, TO_DATE FROM LEAVES WHERE FROM_DATE LIKE '2027-05-03%'";
  // The corrected day has to be stored, not the 7th that was asked for first. The apostrophe must
  // have come through as typed.
  expect(await tell(page, 'query', { sql: leave })).toEqual([{ REASON: "Emi's boat", TO_DATE: expect.stringContaining('2027-05-06') }]);
});

test('whoever leaves a stored request behind is told that nobody has got it, and sends it from the list', async () => {
  const page = await app.newPage({ viewport: { width: 390, height: 800 } });
  await logOn(page, 'emi');
  await page.getByText('Ask for leave').click();
  await page.locator('#leave.ui-page-active #FROM_DATE').fill('2027/06/01');
  await page.locator('#TO_DATE').fill('2027/06/02');
  await page.locator('#EMPLOYEE_ID').selectOption({ index: 3 });
  await save(page);
  // Locators are looked up at each use, so both stay good while the active page changes.
  const [head, rows] = [page.locator('.ui-page-active [data-role="header"] a'), page.locator('#leaveRows tbody tr')];
  await head.click();
  await page.getByText('Your request is saved, but not sent yet.').waitFor();
  // Cancel keeps him on the form; the way to the list then leads through the form's own button.
  await page.locator('.ui-popup-active .popup-cancel').click();
  await page.locator('.ui-page-active .form-cancel').click();
  await rows.locator('.grid-edit').click();
  await page.locator('#TO_DATE').fill('2027/06/03');
  await save(page);
  await page.locator('.ui-page-active .form-cancel').click();
  // One entry with the new day: the second save has changed the stored row and not added another.
  await expect.poll(() => rows.allInnerTexts()).toEqual([expect.stringContaining('2027/06/03')]);

  // He leaves all the same, and finds it there when he asks for leave again; nobody else does.
  const askAgain = async (user: string): Promise<void> => {
    await logOn(page, user);
    await page.getByText('Ask for leave').click();
    await page.locator('.ui-page-active .form-cancel').click();
  };
  // Good for a single dialog, and set before the page is left for the log-on.
  page.once('dialog', (dialog) => void dialog.accept());
  // The same browser is used for another user, so anything it has kept from the first one must not
  // show here.
  await askAgain('anna');
  await page.getByText('There are no rows.').waitFor();
  await askAgain('emi');
  await expect.poll(() => rows.allInnerTexts()).toEqual([expect.stringContaining('2027/06/03')]);
  await rows.locator('.grid-view').click();
  await button(page, 'Submit').click();
  expect(await sendOn(page, 'Please')).toBe('Sent to Daniel Mok: Approve leave.');
  // Once sent, the request is no longer among those waiting to be sent, and the list is empty.
  await askAgain('emi');
  await page.getByText('There are no rows.').waitFor();
  await page.context().close();
});

test('an item that another tab opens changes nothing about what the first one does, not after a reload either', async () => {
  const page = await app.newPage({ viewport: { width: 390, height: 800 } });
  await openItem(page, 'demo', '24155');
  // A second tab in the same context shares cookies and localStorage with the first, but not
  // sessionStorage. Each tab has to remember its own item.
  const other = await page.context().newPage();
  await other.goto('/mobile/mainflow.html');
  await entry(other, '24157').click();
  await other.locator('.ToDoListPopUp a.open').click();
  await button(other, 'Comment').waitFor();
  // From here the first tab goes on with 24155, although the other one has opened 24157 since.
  await save(page);
  await button(page, 'Approve').click();
  await page.locator('.tarn-flowpage .history td').first().waitFor();
  await other.goto('/mobile/mainflow.html');
  await entry(other, '24157').click();
  await other.locator('.ToDoListPopUp a.approve').click();
  await other.locator('.tarn-flowpage .history td').first().waitFor();
  // The other tab has by now opened the approval of 24157 too. After the reload the first page
  // must find its way back to 24155.
  await page.reload();
  await page.locator('.tarn-flowpage .history td').first().waitFor();
  await sendOn(page, 'This one');
  const open = "SELECT FORM_PRESENT_CT AS TEXT FROM FLOWS WHERE STATE = 'Z' AND FORM_PRESENT_CT IN ('Order 24155', 'Order 24157')";
  // Only the order of the first tab may have been acted on. If the tabs had mixed up their items,
  // 24157 would stand here.
  expect(await tell(page, 'query', { sql: open })).toEqual([{ TEXT: 'Order 24155' }]);

  // Back from a reminder the list is the one that it was sent from.
  await page.locator('a.todohis').click();
  await page.locator('ul.flow li', { hasText: 'History' }).waitFor();
  await page.locator('ul.flow li a').first().click();
  await page.locator('.ToDoHisPopUp a.hasten').click();
  await page.locator('.tarn-flowpage a.close').click();
  // Closing the reminder has to lead back to the history, not to the list of open items that comes
  // first.
  await page.locator('a.todohis.ui-btn-active').waitFor();
});

test('an approval whose answer got lost says that it may have been done; its page leads to the list, which shows what is left', async () => {
  const page = await app.newPage({ viewport: { width: 390, height: 800 }, locale: 'en-US' });
  await logOn(page, 'demo');
  await page.click('a.flow');
  const items = page.locator('ul.flow li a');
  await items.first().waitFor();
  // Counted after the first entry is there, since count itself does not wait and could give 0.
  const count = await items.count();
  await items.first().click();
  await page.locator('.ToDoListPopUp a.approve').click();
  const [flow, message] = [page.locator('.tarn-flowpage'), page.locator('.ui-popup-active')];
  await flow.locator('textarea').fill('Fine');
  // Set just before OK, so that it is the approval whose answer is lost.
  await tell(page, 'next', { match: 'active=Approve', lose: true });
  await flow.locator('a.ok').click();
  await message.getByText('this may have been done').waitFor();
  await page.keyboard.press('Escape');
  await flow.locator('a.ok').click();
  // The second press proves that the first one did reach the server, although its answer never
  // came back.
  await message.getByText('Somebody has acted on this item already.').waitFor();
  await page.keyboard.press('Escape');
  await flow.locator('a.close').click();
  // Two presses on OK, but only one item fewer.
  await expect.poll(() => items.count()).toBe(count - 1);

  await items.first().click();
  await page.locator('.ToDoListPopUp a.approve').click();
  await tell(page, 'next', { match: 'active=Approve', lose: true });
  await page.locator('.ui-page-active a.ok').click();
  // The second item takes the other way out: the message itself offers the list, without another
  // press on OK.
  await message.getByText('Work list').click();
  await page.waitForURL(/mainflow\.html/);
  // Both approvals count although neither answer arrived, so two items are gone from the number at
  // the start.
  await expect.poll(() => items.count()).toBe(count - 2);
  await page.context().close();
});
