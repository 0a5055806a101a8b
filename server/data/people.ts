// Who may do what in the sample system, and where the console keeps what administrators set.
import type { Table } from './table.ts';

export const peopleTables = (): Record<string, Table> => ({
  // Passwords of the sample users are their user IDs; the server stores a hash when it fills the table. Users of the types S and C are developers.
  USERS: {
    columns: `USERID text, USERNAME text, EMAIL text, ROLE text, PASSWORD text, USERTYPE text, EXPIRYDATE text, LASTDATE text,
      LASTTIME text`,
    rows: [
      ['demo', 'Daniel Mok', 'daniel@harbourpine.example', 'SALES', 'demo', 'S'],
      ['anna', 'Anna Lindqvist', 'anna@harbourpine.example', 'WAREHOUSE', 'anna'],
      ['emi', 'Emi Sato', 'emi@harbourpine.example', 'OFFICE', 'emi'],
    ],
  },
  GROUP_USERS: {
    columns: 'GROUPID text, USERID text',
    rows: [
      ['SALES', 'demo'],
      ['WAREHOUSE', 'anna'],
      ['OFFICE', 'emi'],
    ],
  },
  /** What has changed in the menu, entry by entry, and the groups that find an entry once its access has been saved. */
  MENU_CHANGES: { columns: 'SOLUTION text, MENUID text, ENTRY text', rows: [] },
  MENU_GROUPS: { columns: 'MENUID text, GROUPID text', rows: [] },
  ORGANISATION: {
    columns: 'ORG_NO integer, ORG_KIND text, ORG_DESC text, UPPER_ORG integer, ORG_MAN text',
    rows: [
      [1, '0', 'Harbour & Pine', null, 'demo'],
      [2, '0', 'Sales', 1, 'demo'],
      [3, '0', 'Warehouse', 1, 'anna'],
      [4, '0', 'Office', 1, 'emi'],
    ],
  },
  ORG_ROLES: {
    columns: 'ORG_NO integer, GROUPID text',
    rows: [
      [2, 'SALES'],
      [3, 'WAREHOUSE'],
      [4, 'OFFICE'],
    ],
  },
  ROLE_AGENTS: {
    columns: `ROLE_ID text, AGENT text, FLOW_DESC text, START_DATE text, START_TIME text, END_DATE text, END_TIME text,
      PAR_AGENT text`,
    rows: [],
  },
  /** The databases that the console offers, each in a file of its own; the first is the system's. */
  CONNECTIONS: {
    columns: 'NAME text, CONN_STR text, TYPE text, SETTING text, FILE text',
    rows: [
      ['DW_CRUD', 'server=localhost;database=DW_CRUD', 'sql', 'system', null],
      ['DW_ARCHIVE', 'server=localhost;database=DW_ARCHIVE', 'sql', 'normal', 'DW_ARCHIVE'],
    ],
  },
  /** What is saved whole: one text for each page of settings. */
  SETTINGS: { columns: 'NAME text, CONTENT text', rows: [] },
});
