// Where users can log on, and what the system keeps for itself.
export const databases = [{ value: 'DW_CRUD' }, { value: 'DW_ARCHIVE' }];
/** The one that holds the tables with which the system itself works. */
export const systemDatabase = databases[0].value;
export const solutions = [
  { ID: 'SOLUTION1', Name: 'Harbour & Pine' },
  { ID: 'SOLUTION2', Name: 'Training' },
];

/** Tables with which the system itself works: developers find them apart from their own. */
export const systemTables = [
  'USERS',
  'ROLES',
  'DEVICES',
  'MESSAGES',
  'FAVOURITES',
  'FLOWS',
  'WORK_ITEMS',
  'FLOW_REMARKS',
  'COLDEF',
  'GROUP_USERS',
  'MENU_GROUPS',
  'ORGANISATION',
  'ORG_ROLES',
  'ROLE_AGENTS',
];
/** What no editor shows. */
export const hiddenTables = ['PAGES', 'MENU_CHANGES', 'CONNECTIONS', 'SETTINGS', 'PROCEDURES', 'SAMPLE', 'SERIES'];

/** No table of a developer is called so, in whatever database: lists would leave it out. */
export const isOfSystem = (table: string): boolean => [...systemTables, ...hiddenTables].includes(table.toUpperCase());

/** Columns that nobody reads, developers included. A known device lets its user in without a password. */
export const secrets: Record<string, string[] | undefined> = {
  USERS: ['PASSWORD'],
  DEVICES: ['DEVICEID', 'REGID', 'TOKENID'],
  CONNECTIONS: ['CONN_STR'],
  SETTINGS: ['CONTENT'],
};
