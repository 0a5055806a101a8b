// Where users can log on, and who may use the design console.
export const databases = [{ value: 'DW_CRUD' }, { value: 'DW_ARCHIVE' }];
/** The one that holds the tables with which the system itself works. */
export const systemDatabase = databases[0].value;
export const solutions = [
  { ID: 'SOLUTION1', Name: 'Harbour & Pine' },
  { ID: 'SOLUTION2', Name: 'Training' },
];
export const isDeveloper = (user: string): boolean => user === 'demo';

/** Tables with which the system itself works: developers find them apart from their own. */
export const systemTables = ['USERS', 'ROLES', 'DEVICES', 'MESSAGES', 'FAVOURITES', 'FLOWS', 'WORK_ITEMS', 'FLOW_REMARKS', 'COLDEF'];
/** What no editor shows. */
export const hiddenTables = ['PAGES', 'PROCEDURES', 'SAMPLE', 'SERIES'];
