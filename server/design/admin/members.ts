// What the pages for people have in common: whom they list, and the lists in which ticks say who belongs to a record.
import { type Column, chosenFrom, dialog, grid, steps } from './markup.ts';

export const asks = (command: string): string => `type:'security',mode:'load',command:'${command}'`;
export const GROUPS = chosenFrom(asks('GROUPS'), 'GROUPID', 'GROUPNAME');
export const USERS = chosenFrom(asks('USERS'), 'USERID', 'USERNAME');

/** Ticks say who or what belongs to the record that is shown. */
export const membership = (
  dialogId: string,
  id: string,
  title: string,
  command: string,
  [loaded, save]: string[],
  columns: Column[],
): string =>
  dialog(
    dialogId,
    title,
    grid({ id, title, asks: asks(command), options: `data:[],onLoad:security.${loaded}`, ticks: true, columns }),
    steps(['Save', '', `security.${save}('#${dialogId}')`], ['Cancel', '', `design.closeForm('#${dialogId}')`]),
    'width:560,height:560',
  );

const nameColumns = (title: string): Column[] => [
  ['GROUPID', title, 140],
  ['GROUPNAME', 'Name', 220],
];
export const groupColumns = nameColumns('Group');
/** A role in workflows is a group, too. */
export const roleColumns = nameColumns('Role');
export const userColumns: Column[] = [
  ['USERID', 'User', 120],
  ['USERNAME', 'Full name', 200],
];
