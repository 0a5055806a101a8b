// Every kind of page, with its forms, dialogs and menus open, as the rules for accessible pages (WCAG 2.1 AA) see it.
import axe from 'axe-core';
import type { BrowserContext, Locator, Page } from 'playwright';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type App, startApp } from '../support/app.ts';

/** What is pressed, and what shows then. */
type Step = readonly [press: string, shows: string];
/**
 * The address has no slash in front, since the test that runs the cases adds one. The selector
 * after it tells when the page is ready. The steps then run in order on the same page, each from
 * the state in which the one before left it, so a dialog opened by the first step is still there
 * for the second.
 */
type Case = readonly [address: string, shows: string, ...steps: Step[]];

/**
 * This also goes inside other selectors: `.lookup-dialog:has(${ROW})` matches a dialog once its
 * table has a first row, so the check waits for the data and not for an empty frame. It must
 * therefore stay a plain CSS selector that can stand within :has() or after an id.
 */
const ROW = 'tbody tr:first-child';
const ADD = '.datagrid-toolitem .btn:has(.glyphicon-plus)';

/** A new kind of page is a row more. */
const cases: Case[] = [
  ['index.html', '#ok'],
  ['account?type=changeP', 'input'],
  ['timeout.html', '.button'],
  ['changepassword.html', 'input'],
  ['main.html', '.tile', ['.open-left-sidebar', '.active-sidebar-box']],
  ['main.html', '.tile', ['#btn-user', '.user-menu']],
  ['main.html', '.tile', ['.footer-menu-open', '.footer-menu-wrapper']],
  ['VELDMARK/pvqCONTACT.html', '#button-update'],
  ['VELDMARK/pvqANNOUNCEMENT.html', 'text=There are no rows.'],

  ['PVQ/PVQOrders.html', ROW, ['[command=showCommand]', '.command-menu'], ['.command-menu >> text=Delete', '#alertModal.in']],
  ['PVQ/PVQOrders.html', ROW, ['.glyphicon-search', '#dgMasterqueryObj.in']],
  [
    'PVQ/PVQOrders.html',
    ROW,
    [ADD, '#dfMaster.in'],
    ['#dfMaster .glyphicon-calendar', '.flatpickr-calendar.open'],
    ['#dfMaster .modal-header', '#dfMaster .modal-header'],
    ['#dfMaster .glyphicon-plus', '#dgDetail:has(input)'],
    ['#dfMaster .glyphicon-search', `.lookup-dialog:has(${ROW})`],
  ],
  ['PVQ/PVQGridOrders.html', ROW, ['.glyphicon-import', `.modal.in:has(${ROW})`]],
  ['PVQ/PVQSingle1Customers.html', ROW, [ADD, '#dfMaster.in']],
  ['PVQ/PVQSingle1Customers2.html', ROW],
  ['PVQ/PVQSingle1Products.html', ROW, [ADD, '#dfMaster.in'], ['#dfMaster .form-submit', '#dfMaster [role=alert]']],
  ['PVQ/PVQVisits.html', ROW, [ADD, '#dfMaster.in']],
  ['PVQ/PVQSample.html', ROW, ['text=Add', '#dfOrder.in'], ['text=Add a line', '#dgLines td input']],
  ['PVQ/PVQFormEmployees.html', '[name=City]'],
  ['PVQ/PVQDashboard.html', '.card-list li'],
  [
    'PVQ/PVQSchedule.html',
    '.schedule-item',
    ['[data-view=month]', '[data-view=month].active'],
    ['.schedule-item', '#scAppointments_modal.in'],
  ],
  ['PVQ/PVQMovements.html', '.list-item', ['.list-item [command=showCommand]', '.command-menu']],
  ['PVQ/PVQUnits.html', '.tree-line', ['.tree-text', '#unitFacts']],
  ['PVQ/PVQNewProducts.html', '.carousel-inner .item'],
  ['PVQ/PVQReport.html', '.report iframe'],

  ['PVQ/PVQLeave.html', ROW, [ADD, '#dfMaster.in:has(.flow-submit)']],
  ['worklist.html', `#dgTodo ${ROW}`, ['#ddToDoList button', '#ddToDoList .dropdown-menu']],
  ['worklist.html', `#dgTodo ${ROW}`, ['.flow-check input', '#btnApproveAll'], ['#btnApproveAll', '#flowARAllModal.in']],

  ['edition/orders.html', ROW, [ADD, '#dfMaster.in'], ['#dfMaster .glyphicon-search', `.lookup-dialog:has(${ROW})`]],
  ['edition/visits.html', ROW, [ADD, '#dfMaster.in']],
  ['alternate/products.html', ROW, ['text=Add', '#dfMaster'], ['#dfMaster .search.icon', `.lookup-dialog:has(${ROW})`]],
  ['alternate/shop.html', '.item-title'],

  ['mobile/main.html', '#menu li'],
  ['mobile/customers.html', ROW, ['.grid-insert', '#customer'], ['#customer .form-ok', '.ui-popup-active']],
  ['mobile/orders.html', ROW, ['.grid-view', '.ui-page-active:has(.form-cancel)']],
  ['mobile/sample.html', ROW, ['.grid-edit', `#lineRows ${ROW}`], ['#CUSTOMER_ID', '.pick-popup li a']],
  ['mobile/overview.html', 'canvas, svg'],
  ['mobile/mainflow.html', 'ul.flow li a', ['ul.flow li a', '.ToDoListPopUp'], ['.ToDoListPopUp a.open', '.flowbuttons']],
  ['mobile/password.html', '#opassword'],

  ['main', '#gridTodo tbody tr', ['.region-west.panel-folded .panel-fold', '.region-west'], ['#todoTools .icon-search', 'dialog[open]']],
  ['client/PVQOrders.html', '#orders tbody tr', ['#orders tbody tr:nth-child(2) td:nth-child(3)', '#lines tbody tr']],
  ['client/customers.html', '#customers tbody tr', ['#customersTools .icon-search', 'dialog[open]']],
  ['client/products.html', '#products tbody tr', ['#products tbody tr:nth-child(2) td:nth-child(2)', '#products .in-edit']],
  ['client/employee.html', '.form-pager'],
  ['design', '.console-home', ['button[value=server]', '#dialogDesign input']],
  ['design', '.console-home', ['button[value=table]', '#tabMain .datagrid']],
  ['client/PVQLeave?p=leave', '.flow_return', ['.flow_return', 'dialog[open]']],
  ['client/PVQLeave?p=leave', '.flow_notify', ['.flow_notify', 'dialog[open]:has(td)']],
  ['client/kit.html', 'body:has(.datagrid-notice button):has(.notice button)'],
];

/**
 * The order counts. findings goes through the sizes as they stand here and leaves the window at
 * the last one, so whatever is pressed after a check is pressed at a width of 390.
 */
const sizes = { desk: 1280, phone: 390 };
const known = { langCode: 'en-us', userID: 'demo', uuid: 'device', database: 'DW_CRUD', solution: 'SOLUTION1' };

let app: App;
let context: BrowserContext;
beforeAll(async () => {
  app = await startApp();
  // This page serves to get at its context. The tests below open their own pages there, so they
  // share its cookies and the script added next.
  context = (await app.newPage({ user: 'demo', locale: 'en-US' })).context();
  // The script runs in each document of the context before the page's own scripts, so they find
  // these entries at their first look. The function is carried over to the browser as text and
  // cannot see the variables of this module, which is why `known` goes in as an argument.
  await context.addInitScript((entries) => {
    Object.assign(localStorage, entries);
    sessionStorage.setItem('clientInfo', '{"LogonResult":1,"UserID":"demo","DatabaseType":"sqlite"}');
    sessionStorage.setItem('leave', `{"LISTID":"L1","FLNAVIGATOR_MODE":"1","FORM_PRESENTATION":"LEAVE_NO='1'"}`);
  }, known);
});
// If startApp fails, `app` is still undefined here. The question mark keeps that first error from
// being followed by a second one.
afterAll(() => app?.close());

/** A line for each element in this part of the page that breaks a rule at one of the sizes; a phone's is the last. */
async function findings(page: Page, part: Locator): Promise<string[]> {
  // A document keeps axe until the page goes to another address. So the source is put in for the
  // first check after each goto, and the checks of the steps that follow find it there.
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  const found: string[] = [];
  for (const [size, width] of Object.entries(sizes)) {
    await page.setViewportSize({ width, height: 844 });
    // Parts that follow the width of the window do so with the next picture.
    await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
    // This function runs in the browser, where the import of axe does not exist. It takes the copy
    // that the source has left on the window, and the import lends just its type.
    const broken = await part.evaluate(async (element) => {
      const runOnly = ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'];
      const { run } = (window as unknown as { axe: typeof axe }).axe;
      // axe was put into the outer document and not into its frames, so `iframes: false` keeps the
      // check to that document: for the report page, what stands inside its iframe is not judged.
      // The four tags pick the rules of levels A and AA from WCAG 2.0 and 2.1.
      const { violations } = await run(element, { iframes: false, resultTypes: ['violations'], runOnly });
      // One rule may be broken by several elements, and each gets its own line: two rules with
      // three and one elements give four lines. The tests compare the list with an empty one, so a
      // failure prints what is broken and where.
      return violations.flatMap(({ id, nodes }) => nodes.map(({ target, failureSummary }) => `${id}: ${target} ${failureSummary}`));
    });
    found.push(...broken.map((line) => `${size}, ${line}`));
  }
  return found;
}

test.each(['dark', 'contrast'])('every control of desktop pages in the theme "%s"', async (value) => {
  const page = await app.newPage({ user: 'demo' });
  // The cookie is set before the page is opened, so that the first request already carries the
  // theme.
  await page.context().addCookies([{ name: 'mainTheme', value, url: app.url }]);
  await page.goto('/client/kit.html');
  await page.locator('body:has(.datagrid-notice button):has(.notice button)').waitFor();
  expect(await findings(page, page.locator('html'))).toEqual([]);
});

// A menu closes when the window gets another size, so these open without it.
test.concurrent.each([
  ['users', '#gridUser tbody tr', "security.insertGrid('#gridUser')", '#editUser'],
  ['groups', '#gridGroupUser', 'security.openUserForm()', '#dialogUserGroup tbody tr'],
  ['menus', '.admin .tree-node', "security.editTreeNode('#formNode', '#treeMN')", '#divSC'],
  ['organisation', '#gridOrgRole'],
  ['roles', '#gridRole tbody tr'],
  ['databases', '#treeDB .tree-node', 'database.onConnStrClickIcon()', '#editConnStr'],
  ['settings', '#gridRoute', 'global.onEmailClickButton()', '#editEmail'],
  ['coldefs', '#gridColdef'],
  ['log', '#gridLog tbody tr'],
  ['messages', '#gridMessage tbody tr', "$('#gridMessage tbody td').eq(1).click()", '.in-edit'],
  ['fonts', '#gridFont tbody tr'],
])('design, for administrators: %s', async (name, ...steps) => {
  const page = await context.newPage();
  await page.goto('/design');
  await page.locator('.tree-node').first().waitFor();
  // A row of the table starts with a selector whose script is still lacking, and this puts it in
  // front. For 'users' the list becomes the menu call, '#gridUser tbody tr', the insertGrid call,
  // '#editUser', and the loop takes it in two pairs. A row must thus hold an odd number of entries
  // after its name.
  steps.unshift(`design.onMenuEntryClick({ name: '${name}', text: '${name}' })`);
  for (let i = 0; i < steps.length; i += 2) {
    // `void` drops what the call returns, so evaluate neither waits for a promise nor has to carry
    // a result back. The selector that follows in the list does the waiting.
    await page.evaluate(`void ${steps[i]}`);
    await page
      .locator(steps[i + 1])
      .first()
      .waitFor();
    // Dialogs may lie over each other, as a form does over the list that opened it. The last open
    // one in the document is judged, and the script that led to it names the failure.
    expect(await findings(page, page.locator('dialog[open]').last()), steps[i]).toEqual([]);
  }
  await page.close();
});

test('design: a row in edit, and the tree with its table', async () => {
  const page = await context.newPage();
  await page.goto('/design');
  await page.locator('.tree-hit').first().click();
  await page.getByRole('treeitem', { name: 'Region' }).click();
  await page.locator('.table-grid td', { hasText: 'Americas' }).click();
  await page.locator('.in-edit').waitFor();
  expect(await findings(page, page.locator('html'))).toEqual([]);
  await page.close();
});

test.each([
  ['Desktop pages', '.control-box'],
  ['Reports', '.item-drag'],
])('design: a template of %s in its designer, with its script', async (folder, control) => {
  const page = await context.newPage();
  await page.goto('/design');
  await page.locator('.tree-node').first().waitFor();
  await page.evaluate("design.onMenuEntryClick({ name: 'templates', text: 'Templates' })");
  const manager = page.locator('.tarn-template');
  await manager.getByText(folder).dblclick();
  await manager.getByText('List', { exact: true }).click();
  await manager.locator(control).first().click();
  await manager.locator('.designer-property-name').first().waitFor();
  expect(await findings(page, manager)).toEqual([]);
  // The check above has left the window at the width of a phone, so it gets its desktop width back
  // before the tab with the script is pressed.
  await page.setViewportSize({ width: sizes.desk, height: 844 });
  await manager.getByRole('tab', { name: 'Script' }).click();
  await manager.locator('.cm-content').waitFor();
  expect(await findings(page, manager)).toEqual([]);
  await page.close();
});

/** Pages that have done with a case: a page that goes on is quicker than a new one. */
const free: Page[] = [];

// The title is the address with the last entry of the case, which tells cases of one address
// apart: 'main.html #btn-user,.user-menu' and 'main.html .footer-menu-open,.footer-menu-wrapper'.
// Each case is wrapped in a pair because test.each spreads the outer array over the arguments, and
// the case itself has to arrive in one piece.
test.concurrent.each(cases.map((one) => [`${one[0]} ${one.at(-1)}`, one] as const))('%s', async (_name, [address, first, ...steps]) => {
  const page = free.pop() ?? (await context.newPage());
  page.setDefaultTimeout(30000);
  // A page may hold hidden matches ahead of the one that shows, so those are left out before the
  // first is taken. The locator is looked up anew at each use, also after the window has changed
  // its size.
  const shown = (selector: string): Locator => page.locator(selector).filter({ visible: true }).first();
  await page.setViewportSize({ width: sizes.phone, height: 844 });
  await page.goto(`/${address}`);
  await shown(first).waitFor();
  expect(await findings(page, page.locator('html'))).toEqual([]);
  for (const [press, shows] of steps) {
    await shown(press).click();
    await shown(shows).waitFor();
    expect(await findings(page, shown(shows)), shows).toEqual([]);
  }
  // A case that fails throws before it gets here, so a page left in the middle of something is not
  // handed to the next case.
  free.push(page);
});
