// What a row of the server changes in the phone's copy of the address book.
import type { Database, SqlStatement, SqlValue } from '../../platform/phone';
import type { Contact } from './read';

export const TABLE = 'APP_SQ_AD_USER_V';
/**
 * `insertion` lists its values in this order, so the two must change together. What the server
 * calls `EMAIL` is kept here as `MAIL`.
 */
export const COLUMNS = 'USER_ID, FULL_NAME, DISPLAYNAME, TELEPHONENUMBER, MAIL, COMPANY_NAME';

/**
 * A field that the server left out becomes null, so each placeholder still has its value; 0 and
 * the empty text stay as they are.
 */
const statement = (sql: string, values: unknown[]): SqlStatement => ({ sql, values: values.map((value) => (value ?? null) as SqlValue) });

export const insertion = ({ USER_ID, FULL_NAME, DISPLAYNAME, TELEPHONENUMBER, EMAIL, COMPANY_NAME }: Contact): SqlStatement => {
  const values = [USER_ID, FULL_NAME, DISPLAYNAME, TELEPHONENUMBER, EMAIL, COMPANY_NAME];
  return statement(`INSERT INTO ${TABLE} (${COLUMNS}) VALUES (?, ?, ?, ?, ?, ?)`, values);
};

/** The full name stays as it was when the contact came. */
export const update = ({ USER_ID, DISPLAYNAME, TELEPHONENUMBER, EMAIL, COMPANY_NAME }: Contact): SqlStatement => {
  const sql = `UPDATE ${TABLE} SET DISPLAYNAME = ?, TELEPHONENUMBER = ?, MAIL = ?, COMPANY_NAME = ? WHERE USER_ID = ?`;
  return statement(sql, [DISPLAYNAME, TELEPHONENUMBER, EMAIL, COMPANY_NAME, USER_ID]);
};

export const deletion = (userID: number): SqlStatement => statement(`DELETE FROM ${TABLE} WHERE USER_ID = ?`, [userID]);

/**
 * Both must be the number 1: with a missing field or the text "1" the row becomes a deletion in
 * `writeAll`.
 */
export const isColleague = ({ ACCOUNT_TYPE, ENABLED }: Contact): boolean => ACCOUNT_TYPE === 1 && ENABLED === 1;

export const usersIn = async (database: Database): Promise<Set<SqlValue>> =>
  new Set((await database.query(`SELECT USER_ID FROM ${TABLE}`)).map(({ USER_ID }) => USER_ID));

/** All of them or none. */
export async function writeAll(database: Database, rows: readonly Contact[]): Promise<void> {
  const known = await usersIn(database);
  const statements = rows.map((row) => {
    if (!isColleague(row)) return deletion(row.USER_ID);
    const isKnown = known.has(row.USER_ID);
    // The table is created without a unique key, so the database itself would accept a user twice.
    // Noting him at once makes his next row an update: two rows of user 7 for an empty table give
    // an insertion, then an update.
    known.add(row.USER_ID);
    return isKnown ? update(row) : insertion(row);
  });
  await database.run(...statements);
}
