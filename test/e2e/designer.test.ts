// An author changes a page that the wizard has written, tries it, and uses it on a phone.
import type { Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp, tell } from '../support/app.ts';
import { accept, boxOf, enter, openInDesigner, property, windowNamed } from '../support/designer.ts';
import { makeModule, makePage, openMade } from '../support/made.ts';

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.close());

/** The form gets a column with a lookup, and a rule for another one. */
async function changeColumns(page: Page): Promise<void> {
  // The child selectors keep to the form's own list of columns. A double click on an entry opens
  // the Collection Editor, in which the rest of this function works.
  await boxOf(page, 'dfMaster').locator('> .control-columns > *', { hasText: 'NAME' }).dblclick();
  const columns = windowNamed(page, 'Collection Editor');
  await property(columns, 'validType').click();
  const rule = windowNamed(page, 'Option Editor');
  // The kind of rule goes in first, and then the value that belongs to this kind. The 3 is what
  // the preview later tests with 'Ka' and 'Kaj'.
  await enter(page, rule, { type: 'minLength' });
  await enter(page, rule, { least: '3' });
  await accept(rule);
  // The rule's window has been accepted by now, so what follows applies to the added column and no
  // longer to NAME.
  await columns.getByRole('button', { name: 'Add' }).click();
  await enter(page, columns, { field: 'REGION', title: 'Region' });
  await property(columns, 'editor').click();
  const editor = windowNamed(page, 'Edit Option Editor');
  await enter(page, editor, { type: 'combobox' });
  // A third window opens on top of two others. They are accepted from the inside out: the source,
  // then the editor's options, then the columns.
  await property(editor, 'remoteName').click();
  const source = windowNamed(page, 'Remote Name Editor');
  await source.getByRole('textbox').fill('sBasic.Region');
  await accept(source);
  await enter(page, editor, { valueField: 'RegionID', textField: 'RegionDescription' });
  await accept(editor);
  await accept(columns);
  await boxOf(page, 'dfMaster').locator('> .control-columns', { hasText: 'Region' }).waitFor();
}

test('a column with a lookup, a rule and a handler are tried in the preview, and used on a phone', async () => {
  const page = await app.newPage({ locale: 'en-US', user: 'demo' });
  page.setDefaultTimeout(20000);
  await makeModule(page);
  // The wizard leaves REGION out of both grid and form, so the field used below can only be the
  // one that changeColumns adds. A second one would make `[name=REGION]` ambiguous, which
  // Playwright refuses.
  await makePage(page, 'bootstrap', { REGION: { grid: false, form: false } });
  await openInDesigner(page, 'Responsive pages', 'Who delivers');
  await changeColumns(page);
  await property(page, 'onApply').click();
  // The shortcut opens the code of the handler. Typing goes wherever the caret is, so the test
  // first waits until the editor shows the function's name.
  await page.keyboard.press('Control+Enter');
  await page.locator('.cm-content', { hasText: 'dfMaster_onApply' }).waitFor();
  await page.keyboard.type('document.title = "Stored";');

  const [preview] = await Promise.all([page.waitForEvent('popup'), page.getByRole('button', { name: 'Preview' }).click()]);
  await preview.getByRole('button', { name: 'Sort: NAME' }).waitFor();
  expect(await preview.evaluate('opener')).toBe(null); // a script of the page could act in the console
  await preview.getByRole('button', { name: 'Add' }).first().click();
  const form = preview.locator('#dfMaster');
  // 'Ka' has two characters and the rule asks for three, so OK brings a message that begins with
  // the column's title. Escape closes that message and leaves the form open; 'Kaj' is just long
  // enough.
  await form.locator('[name=NAME]').fill('Ka');
  await form.locator('[name=REGION]').selectOption({ label: 'Northern Europe' });
  await form.getByRole('button', { name: 'OK' }).click();
  await preview.getByText('NAME - ').waitFor();
  await preview.keyboard.press('Escape');
  await form.locator('[name=NAME]').fill('Kaj');
  await form.getByRole('button', { name: 'OK' }).click();
  await form.waitFor({ state: 'hidden' });
  // Only the typed handler sets this title, so it has run in the preview.
  expect(await preview.title()).toBe('Stored');
  await preview.close();

  // The size changes before the page is opened, so that it starts at the width of a phone.
  await page.setViewportSize({ width: 390, height: 844 });
  const frame = await openMade(page);
  await frame.locator('#dgMaster tbody tr', { hasText: 'Kaj' }).locator('[command=showCommand]').click();
  await frame.locator('.command-menu').getByText('Edit').click();
  await frame.locator('#dfMaster [name=REGION]').selectOption({ label: 'Western Europe' });
  await frame.locator('#dfMaster').getByRole('button', { name: 'OK' }).click();
  await frame.locator('#dfMaster').waitFor({ state: 'hidden' });
  // The join works only if REGION holds the key of the chosen region and not its label. A single
  // row also shows that the refused 'Ka' was not stored.
  const sql = 'SELECT NAME, RegionDescription FROM SUPPLIERS JOIN Region ON RegionID = REGION';
  expect(await tell(page, 'query', { sql })).toEqual([{ NAME: 'Kaj', RegionDescription: 'Western Europe' }]);
});
