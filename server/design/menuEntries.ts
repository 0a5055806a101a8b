// The entries of a solution's menu: those of the sample, with what administrators have changed laid over them.
import type { Request } from 'express';
import { type MenuItem, menus } from '../data/menus.ts';
import type { Row } from '../database.ts';
import { inLanguage, languageOf } from '../languages.ts';
import type { World } from '../world.ts';

/** `IMAGEURL` is the sign that an administrator has chosen; the sample's own entries name theirs among the parameters. */
export type Entry = Omit<MenuItem, 'MENUTABLE1'>;

const flat = ({ MENUTABLE1 = [], ...entry }: MenuItem): Entry[] => [{ ...entry, IMAGEURL: '' }, ...MENUTABLE1.flatMap(flat)];
const sample = menus.flatMap(flat);
const isSample = ({ MENUID }: Entry): boolean => sample.some((entry) => entry.MENUID === MENUID);

/** The caption in the language of whoever asks. */
export const captionColumn = (request: Request): keyof Entry =>
  inLanguage(['CAPTION0', 'CAPTION1', 'CAPTION2'], languageOf(request)) as keyof Entry;

export function entriesOf({ data }: World, solution: string): Entry[] {
  const rows = data.all('SELECT MENUID, ENTRY FROM MENU_CHANGES WHERE SOLUTION = ?', [solution]);
  const changes = new Map(rows.map(({ MENUID, ENTRY }) => [`${MENUID}`, (ENTRY ? [JSON.parse(`${ENTRY}`)] : []) as Entry[]]));
  return [
    ...sample.flatMap((entry) => changes.get(entry.MENUID) ?? entry),
    ...[...changes.values()].flat().filter((one) => !isSample(one)),
  ];
}

/** Keeps an entry as it is to be from now on; without one it is gone. */
export function keepEntry({ data }: World, solution: string, id: string, entry?: Entry): void {
  const values = [entry ? JSON.stringify(entry) : null, solution, id];
  if (!data.run('UPDATE MENU_CHANGES SET ENTRY = ? WHERE SOLUTION = ? AND MENUID = ?', values))
    data.run('INSERT INTO MENU_CHANGES (ENTRY, SOLUTION, MENUID) VALUES (?, ?, ?)', values);
}

/** What stands for an entry in the table of its groups. */
export const accessKey = (solution: string, id: unknown): string => `${solution}/${id}`;

/** The groups that find each entry. One that is not named here is open to everybody; an empty name stands for nobody. */
export function accessOf({ data }: World): Map<string, string[]> {
  const access = new Map<string, string[]>();
  for (const { MENUID, GROUPID } of data.all('SELECT MENUID, GROUPID FROM MENU_GROUPS') as Row[])
    access.set(`${MENUID}`, [...(access.get(`${MENUID}`) ?? []), `${GROUPID}`]);
  return access;
}

/** From now on these groups alone find an entry, perhaps none; without them it is open to everybody. */
export function limitAccess({ data }: World, key: string, groups?: readonly string[]): void {
  data.run('DELETE FROM MENU_GROUPS WHERE MENUID = ?', [key]);
  for (const group of groups ? new Set([...groups, '']) : [])
    data.run('INSERT INTO MENU_GROUPS (MENUID, GROUPID) VALUES (?, ?)', [key, group]);
}
