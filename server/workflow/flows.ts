// The two sample flows. Each goes from step to step; whoever starts one fills in its first step.

export interface Step {
  name: string;
  /** Whom the step waits for: "user demo" or "role OFFICE"; the first step waits for whoever starts the flow. */
  to?: string;
}

export interface Flow {
  /** The definition file that a page's parameters name. */
  file: string;
  name: string;
  /** The page of an item, as folder and page name. */
  page: string;
  /** The one made for phones. */
  phonePage: string;
  source: { provider: string; table: string; key: string };
  steps: Step[];
  /** What the work lists say of a record. */
  text(record: Record<string, unknown>): string;
}

export const flows: Flow[] = [
  {
    file: 'Leave.xoml',
    name: 'Leave',
    page: 'PVQ.PVQLeave',
    phonePage: 'M:sales.leave',
    source: { provider: 'sStaff.LEAVES', table: 'LEAVES', key: 'LEAVE_NO' },
    steps: [{ name: 'Ask for leave' }, { name: 'Approve leave', to: 'user demo' }, { name: 'Enter in the plan', to: 'role OFFICE' }],
    text: ({ KIND, FROM_DATE, TO_DATE }) => `${KIND}, ${String(FROM_DATE ?? '').slice(0, 10)} to ${String(TO_DATE ?? '').slice(0, 10)}`,
  },
  {
    file: 'Order.xoml',
    name: 'Order approval',
    page: 'PVQ.PVQOrders',
    phonePage: 'M:sales.order',
    source: { provider: 'sOrders.ORDERS', table: 'ORDERS', key: 'ORDER_NO' },
    steps: [{ name: 'Enter order' }, { name: 'Check stock', to: 'role WAREHOUSE' }, { name: 'Approve order', to: 'user demo' }],
    text: ({ ORDER_NO }) => `Order ${ORDER_NO}`,
  },
];

/** The roles of the firm. */
export const roles: [id: string, name: string][] = [
  ['SALES', 'Sales'],
  ['WAREHOUSE', 'Warehouse'],
  ['OFFICE', 'Office'],
];
