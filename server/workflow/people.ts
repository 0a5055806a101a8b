// Whose an item is, and who has to do with a flow.
import type { Database } from '../database.ts';

interface Person {
  user: string;
  role: string;
}

/** Items that wait for a user, or for his role: his ID and his role are its values. */
export const mine = "((SENDTO_KIND = '2' AND SENDTO_ID = ?) OR (SENDTO_KIND = '1' AND SENDTO_ID = ?))";
/** Flows in which a user has acted. */
export const tookPart = 'LISTID IN (SELECT LISTID FROM FLOW_REMARKS WHERE USER_ID = ?)';

/** What has been said in a flow, and how far it is, concerns those who have an item of it or have taken part. */
export const concerns = ({ user, role }: Person): { where: string; values: string[] } => ({
  where: `(${tookPart} OR LISTID IN (SELECT LISTID FROM WORK_ITEMS WHERE ${mine}))`,
  values: [user, user, role],
});

export function isConcerned(data: Database, person: Person, listId: string): boolean {
  const { where, values } = concerns(person);
  return data.all(`SELECT 1 FROM FLOWS WHERE LISTID = ? AND ${where}`, [listId, ...values]).length > 0;
}
