// Whose an item is, and who has to do with a flow.
import type { Database } from '../database.ts';

interface Person {
  user: string;
  role: string;
}

/** Those who act for an item's role now, in its flow or in all. Whoever can't come in doesn't. */
const agents = `SELECT 1 FROM ROLE_AGENTS a JOIN USERS u ON u.USERID = a.AGENT
  WHERE MAY_ENTER(u.USERTYPE, u.EXPIRYDATE) AND a.ROLE_ID = SENDTO_ID AND a.FLOW_DESC IN ('*', WORK_ITEMS.FLOW_DESC)
  AND DATETIME('now', 'localtime') BETWEEN a.START_DATE || ' ' || a.START_TIME AND a.END_DATE || ' ' || a.END_TIME`;
/**
 * Items that wait for a user, for his role, or for one that he acts for: his ID and his role are its values. A role whose agent does not act
 * alongside waits until his time is over.
 */
export const mine = `EXISTS (SELECT 1 FROM (SELECT ? AS ME, ? AS MY_ROLE) WHERE CASE SENDTO_KIND WHEN '2' THEN SENDTO_ID = ME
  ELSE EXISTS (${agents} AND a.AGENT = ME) OR (SENDTO_ID = MY_ROLE AND NOT EXISTS (${agents} AND a.PAR_AGENT = 'N')) END)`;
/** Flows in which a user has acted. */
export const tookPart = 'LISTID IN (SELECT LISTID FROM FLOW_REMARKS WHERE USER_ID = ?)';

/** What has been said in a flow, and how far it is, concerns those who have an item of it or have taken part. */
export const concerns = ({ user, role }: Person): { where: string; values: string[] } => ({
  where: `(${tookPart} OR LISTID IN (SELECT LISTID FROM WORK_ITEMS WHERE ${mine}))`,
  values: [user, user, role],
});

/** Whether a file goes along with items, and with none of a flow that concerns the user. */
export function isOthersFile(data: Database, person: Person, name: string): boolean {
  const { where, values } = concerns(person);
  const sent = 'SELECT LISTID, ATTACHMENTS FROM WORK_ITEMS UNION SELECT LISTID, ATTACHMENTS FROM FLOW_REMARKS';
  const naming = `(${sent}) WHERE instr(upper(';' || ATTACHMENTS || ';'), upper(?))`; // some machines find a file in other letters, too
  return data.all(`SELECT MAX(${where}) AS MAY FROM ${naming}`, [...values, `;${name};`])[0].MAY === 0;
}

/** What a user who is gone has begun, said and left undone stays with its flows, under a name that nobody can get: none begins with a blank. */
export function leaveFlows(data: Database, user: string): void {
  for (const change of [
    'FLOWS SET STARTER = ? WHERE STARTER = ?',
    'FLOW_REMARKS SET USER_ID = ? WHERE USER_ID = ?',
    'WORK_ITEMS SET S_USER_ID = ? WHERE S_USER_ID = ?',
    "WORK_ITEMS SET SENDTO_ID = ? WHERE SENDTO_ID = ? AND SENDTO_KIND = '2'",
  ])
    data.run(`UPDATE ${change}`, [` ${user}`, user]);
}

export function isConcerned(data: Database, person: Person, listId: string): boolean {
  const { where, values } = concerns(person);
  return data.all(`SELECT 1 FROM FLOWS WHERE LISTID = ? AND ${where}`, [listId, ...values]).length > 0;
}
