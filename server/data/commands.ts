// What pages can read and save: a remote name is the module, a dot and the command.
// The last key is assigned by the server where `numbered` is set and a new row leaves it empty.
// A detail names its parent command; rows belong together where the fields of `on` are equal.

export interface Command {
  module: string;
  command: string;
  table: string;
  keys: string[];
  numbered?: boolean;
  parent?: {
    command: string;
    on: [parent: string, detail: string][];
    /** The rows stay when their master is deleted. */
    stay?: boolean;
    /** Columns of the master that hold the sum of a column of its details. Phones save these one by one: no page knows them all. */
    sums?: Record<string, string>;
  };
  /** The columns that leave the server; all when absent. */
  columns?: string[];
  /**
   * Texts of other tables that are read with the rows, by the names that they get, each as the table, its key, the text and the row's field for
   * that key: lists are searched by what they show.
   */
  texts?: Record<string, [table: string, key: string, text: string, by: string]>;
  /** Rows are for reading alone: one for each value of the keys, with the sums of these columns over all that the condition takes. */
  sums?: string[];
  readOnly?: boolean;
  /** The rows come in an order of their own. */
  isSorted?: boolean;
  /** A developer's own query gives the rows: some of the table's, with names of its own. */
  query?: {
    view: string;
    /** The table's column behind each of the query's; none behind one that is worked out. */
    stored: ReadonlyMap<string, string | undefined>;
  };
}

/** Tables that are put together from others. What is looked up for a column costs nothing where that column isn't asked for. */
export const views: Record<string, string> = {
  SALES: `SELECT o.ORDER_NO, STRFTIME('%Y/%m', o.ORDER_DATE) AS MONTH,
      (SELECT c.Region FROM Customers c WHERE c.CustomerID = o.CUSTOMER_ID) AS REGION_ID,
      (SELECT r.RegionDescription FROM Customers c JOIN Region r ON r.RegionID = c.Region WHERE c.CustomerID = o.CUSTOMER_ID) AS REGION,
      (SELECT g.CategoryName FROM Products p JOIN Categories g ON g.CategoryID = p.CategoryID WHERE p.ProductID = l.PRODUCT_ID) AS CATEGORY,
      l.AMOUNT, CASE o.STATUS WHEN 'paid' THEN l.AMOUNT END AS PAID_AMOUNT,
      CASE o.STATUS WHEN 'paid' THEN l.QUANTITY END AS PAID, CASE o.STATUS WHEN 'shipped' THEN l.QUANTITY END AS SHIPPED,
      CASE WHEN o.STATUS NOT IN ('paid', 'shipped') THEN l.QUANTITY END AS OPEN
    FROM ORDER_LINES l JOIN ORDERS o ON o.ORDER_NO = l.ORDER_NO`,
  UNSENT_LEAVES: `SELECT LEAVE_NO FROM LEAVES
    WHERE NOT EXISTS (SELECT 1 FROM FLOWS WHERE FORM_PRESENTATION = 'LEAVE_NO=''' || LEAVE_NO || '''')`,
};

const own = (field: string): [string, string] => [field, field];

export const commands: Command[] = [
  {
    ...{ module: 'sBasic', command: 'Customers', table: 'Customers', keys: ['CustomerID'] },
    texts: { REGION_NAME: ['Region', 'RegionID', 'RegionDescription', 'Region'] },
  },
  { module: 'sBasic', command: 'Employees', table: 'Employees', keys: ['EmployeeID'], numbered: true },
  { module: 'sBasic', command: 'Region', table: 'Region', keys: ['RegionID'] },
  { module: 'sBasic', command: 'Products', table: 'Products', keys: ['ProductID'], numbered: true },
  { module: 'sBasic', command: 'Categories', table: 'Categories', keys: ['CategoryID'] },
  // A customer's papers as details of the customer
  ...['ORDER', 'VISIT'].map((name) => ({
    module: 'sBasic',
    command: `CUSTOMER_${name}S`,
    table: `${name}S`,
    keys: [`${name}_NO`],
    numbered: true,
    parent: { command: 'Customers', on: [['CustomerID', 'CUSTOMER_ID'] as [string, string]], stay: true },
  })),

  {
    ...{ module: 'sOrders', command: 'ORDERS', table: 'ORDERS', keys: ['ORDER_NO'], numbered: true },
    texts: { CUSTOMER_NAME: ['Customers', 'CustomerID', 'CompanyName', 'CUSTOMER_ID'] },
  },
  {
    module: 'sOrders',
    command: 'ORDER_LINES',
    table: 'ORDER_LINES',
    keys: ['ORDER_NO', 'LINE_NO'],
    numbered: true,
    parent: { command: 'ORDERS', on: [own('ORDER_NO')], sums: { TOTAL: 'AMOUNT' } },
  },
  {
    module: 'sOrders',
    command: 'DELIVERIES',
    table: 'DELIVERIES',
    keys: ['ORDER_NO', 'LINE_NO', 'DELIVERY_NO'],
    numbered: true,
    parent: { command: 'ORDER_LINES', on: [own('ORDER_NO'), own('LINE_NO')] },
  },
  { module: 'sOrders', command: 'MOVEMENTS', table: 'MOVEMENTS', keys: ['MOVE_NO'], numbered: true },
  { module: 'sOrders', command: 'APPOINTMENTS', table: 'APPOINTMENTS', keys: ['APPOINTMENT_NO'], numbered: true },
  { module: 'sOrders', command: 'VISITS', table: 'VISITS', keys: ['VISIT_NO'], numbered: true },
  { module: 'sOrders', command: 'UNITS', table: 'UNITS', keys: ['UNIT_ID'] },

  // Sums for charts
  { module: 'sSales', command: 'REGIONS', table: 'SALES', keys: ['REGION'], sums: ['AMOUNT'] },
  { module: 'sSales', command: 'MONTHS', table: 'SALES', keys: ['MONTH'], sums: ['AMOUNT', 'PAID_AMOUNT'] },
  { module: 'sSales', command: 'CATEGORIES', table: 'SALES', keys: ['CATEGORY'], sums: ['PAID', 'SHIPPED', 'OPEN'] },

  { module: 'sStaff', command: 'LEAVES', table: 'LEAVES', keys: ['LEAVE_NO'], numbered: true },
  // Those that nobody has got yet, for conditions
  { module: 'sStaff', command: 'UNSENT_LEAVES', table: 'UNSENT_LEAVES', keys: [], readOnly: true },

  // What all are told alike: nobody changes it from a page
  { module: 'SystemTable', command: 'sysParas', table: 'SYS_PARAS', keys: ['PARA_NO'], readOnly: true },
  { module: 'sCONTACT', command: 'FULL_DATA', table: 'CONTACTS', keys: ['USER_ID'], readOnly: true },
  { module: 'sCONTACT', command: 'APP_SQ_AD_USER_V', table: 'CONTACTS', keys: ['USER_ID'], readOnly: true },
  { module: 'sANNOUNCEMENT', command: 'APP_MT_ANNOUNCEMENT', table: 'ANNOUNCEMENTS', keys: ['ANNOUNCEMENT_ID'], readOnly: true },
  // Who has read what, under the names that the two kinds of database use.
  {
    module: 'sANNOUNCEMENT',
    command: 'APP_MT_ANNOUNCEMENT_CONTACT_LOG',
    table: 'ANNOUNCEMENT_LOG',
    keys: ['ANNOUNCEMENT_ID', 'SENDING_TARGET_ID'],
    readOnly: true,
  },
  {
    module: 'sANNOUNCEMENT',
    command: 'APP_MT_ANNOUN_CONTACT_LOG',
    table: 'ANNOUNCEMENT_LOG',
    keys: ['ANNOUNCEMENT_ID', 'SENDING_TARGET_ID'],
    readOnly: true,
  },
  {
    ...{ module: 'sManage', command: 'USERS', table: 'USERS', keys: ['USERID'], readOnly: true },
    columns: ['USERID', 'USERNAME', 'EMAIL', 'ROLE'],
  },
];

export function findCommand(module: string, command: string): Command | undefined {
  return commands.find((one) => one.module === module && one.command === command);
}
