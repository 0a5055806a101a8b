// A page of each family on which records are edited in a form, and the signs by which its users find the way.
import type { Locator, Page } from 'playwright';

export interface RecordPage {
  address: string;
  /** What is edited there. */
  table: string;
  key: string;
  /** Two columns of text or dates with their fields, which take the keyboard. */
  fields: Record<string, string>;
  /** The quantity of an order's first line, in a cell that is edited in place. */
  quantity?: string;
  /** Its price. */
  price?: string;
  /** Shows as long as a record is open for an edit. */
  open: string;
  edit(page: Page, key: number): Promise<void>;
  ok: string;
  cancel: string;
  /** A message on top, and what closes it when that is pressed in its corner. */
  message: string;
  read: string;
}

const ORDERS = { table: 'ORDERS', key: 'ORDER_NO' };

/** Pages of the responsive kit, whose rows have buttons. */
const responsive = {
  open: '#dfMaster.in',
  edit: (page: Page, key: number): Promise<void> =>
    page
      .locator('#dgMaster tbody tr', { hasText: `${key}` })
      .locator('[command=edit_row]')
      .click(),
  ok: '#dfMaster .form-submit',
  cancel: '#dfMaster .form-close >> nth=0',
  message: '#alertModal.in h4',
  read: '#alertModal.in .btn-ok',
};

const phone = {
  message: '.ui-popup-active p',
  read: '.ui-popup-active .popup-ok, .ui-popup-active:not(:has(.popup-ok)) + .ui-popup-shade',
};

/** The button that opens a row with this text on phone pages. */
const phoneEdit = (page: Page, grid: string, text = ''): Locator =>
  page.locator(`${grid} tbody tr`, { hasText: text }).first().locator('.grid-edit');

/** The first lines of orders on phone pages, where each has a form of its own that saves it by itself. */
export const PHONE_LINES: RecordPage = {
  ...phone,
  address: '/mobile/sample.html',
  table: 'ORDER_LINES',
  key: 'ORDER_NO',
  fields: { QUANTITY: '#QUANTITY', PRICE: '#PRICE' },
  open: '#line.ui-page-active',
  async edit(page, key) {
    if (await page.locator('#order.ui-page-active').isVisible()) await page.locator('#order .form-cancel').click();
    await phoneEdit(page, '#orderRows', `${key}`).click();
    await phoneEdit(page, '#lineRows').click();
  },
  ok: '#line .form-ok',
  cancel: '#line .form-cancel',
};

const fields = { REMARK: '#dfMaster [name=REMARK]', ORDER_DATE: '#dfMaster [name=ORDER_DATE]' };

export const PAGES: Record<string, RecordPage> = {
  app: {
    ...ORDERS,
    ...responsive,
    fields,
    address: '/PVQ/PVQOrders.html',
    quantity: '#dgDetail tbody tr:first-child td[data-field=QUANTITY]',
    price: '#dgDetail tbody tr:first-child td[data-field=PRICE]',
  },
  edition: { ...ORDERS, ...responsive, fields, address: '/edition/orders.html' },
  alternate: {
    address: '/alternate/products.html',
    table: 'Products',
    key: 'ProductID',
    fields: { ProductName: '#dfMaster [name=ProductName]', Unit: '#dfMaster [name=Unit]' },
    open: '#dfMaster.active',
    edit: (page, key) =>
      page
        .locator('#dgMaster tbody tr')
        .nth(key - 1)
        .locator('[command=edit_row]')
        .click(),
    ok: '#dfMaster .form-submit',
    cancel: '#dfMaster .form-close',
    message: '.message-dialog .header',
    read: '.message-dialog .ok',
  },
  phone: {
    ...ORDERS,
    ...phone,
    address: '/mobile/orders.html',
    fields: { REMARK: '#REMARK', ORDER_DATE: '#ORDER_DATE' },
    open: '#order.ui-page-active',
    edit: (page, key) => phoneEdit(page, '#orderRows', `${key}`).click(),
    ok: '#order .form-ok',
    cancel: '#order .form-cancel',
  },
  desk: {
    ...ORDERS,
    address: '/client/PVQOrders.html',
    fields: { REMARK: '#order textarea.field-text', ORDER_DATE: '#order [textboxname=ORDER_DATE] + * .field-text' },
    quantity: '#lines tbody tr:first-child td:nth-child(2)',
    price: '#lines tbody tr:first-child td:nth-child(3)',
    open: '#orderTools button:not([aria-disabled=true]) >> nth=0',
    async edit(page, key) {
      await page.locator('#orders tbody td', { hasText: `${key}` }).click();
      await page.locator('#ordersTools').getByText('Edit').click();
    },
    ok: '#orderTools button >> nth=0',
    cancel: '#orderTools button >> nth=1',
    message: 'dialog[open] .message-text',
    read: 'dialog[open][role=alertdialog] .panel-buttons button:first-child',
  },
};
