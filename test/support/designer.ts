// What tests press in the console's designers.
import type { Locator, Page } from 'playwright';

/** Opens a page from the console's tree. */
export async function openInDesigner(page: Page, folder: string, name: string): Promise<void> {
  await page.goto('/design');
  await page.getByRole('treeitem', { name: folder, exact: true }).dblclick();
  await page.getByRole('treeitem', { name, exact: true }).click();
  await page.locator('.outline').waitFor();
}

/** The box of a control in the outline. */
export const boxOf = (page: Page, id: string): Locator => page.locator(`.control-box:has(> .control-head > .control-id:text-is("${id}"))`);

/** The value of a property, in the panel of the designer or in an editor's window. */
export const property = (within: Page | Locator, name: string): Locator =>
  within.locator(`tr:visible:has(.designer-property-name[data-name="${name}"]) td`).last();

/** Types a value into its row, and leaves it. */
export async function enter(page: Page, within: Page | Locator, values: Record<string, string>): Promise<void> {
  for (const [name, value] of Object.entries(values)) {
    await property(within, name).click();
    await page.keyboard.press('Control+a');
    await page.keyboard.type(value);
    await page.keyboard.press('Tab');
  }
}

export const windowNamed = (page: Page, name: string): Locator => page.getByRole('dialog', { name, exact: true });
export const accept = (window: Locator): Promise<void> => window.getByRole('button', { name: 'OK' }).click();
