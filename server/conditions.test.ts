/*
 * Feeds condition texts to readCondition and compares the SQL and the bound values that come back,
 * then checks that faulty texts are refused with their place, and that decodeOnce undoes one level
 * of percent encoding. The condition cases share one set of columns and one table finder, and go
 * through a helper that flattens each outcome into a single array, so that a row can state it
 * whole.
 */
import { describe, expect, test } from 'vitest';
import { decodeOnce, readCondition, type TableFinder } from './conditions.ts';
import type { ColumnType } from './database.ts';

/**
 * Names with blanks, brackets, an apostrophe or a leading digit can only be told from syntax when
 * they are known: NAME in town has to win over NAME followed by IN.
 */
const columns = new Map<string, ColumnType>([
  ['NAME', 'text'],
  ['CODE', 'text'],
  ['RegionID', 'integer'],
  ['NAME in town', 'text'],
  ['UPDATED_DATE', 'datetime'],
  ['Price (net)', 'number'],
  ["Owner's [old] name", 'text'],
  ['2nd', 'text'],
]);
/**
 * The table is called otherwise than the name that finds it, so an expected FROM "LOG" shows that
 * READ_LOG itself doesn't reach the SQL.
 */
const find: TableFinder = (name) =>
  name.toUpperCase() === 'READ_LOG'
    ? {
        table: 'LOG',
        columns: new Map<string, ColumnType>([
          ['ID', 'integer'],
          ['WHO', 'text'],
          ['AS (OF)', 'text'],
        ]),
      }
    : undefined;
const read = (text: string) => {
  const condition = readCondition(text, columns, find);
  // Values follow the SQL in the order of its question marks; a blank text has no condition and
  // stays undefined.
  return condition && [condition.sql, ...condition.values];
};

test.each([
  ['', undefined],
  ['1=0', ['? = ?', 1, 0]],
  ["NAME='O''Hara; DROP TABLE x --'", ['"NAME" = ?', "O'Hara; DROP TABLE x --"]],
  ["(regionid = 1 OR RegionID=-2.5) and m.NAME <> N'陳'", ['("RegionID" = ? OR "RegionID" = ?) AND "NAME" <> ?', 1, -2.5, '陳']],
  ["CODE in ('A','B') AND NOT NAME like '%a_%'", ['"CODE" IN (?, ?) AND NOT ("NAME" LIKE ?)', 'A', 'B', '%a_%']],
  ["NAME IN ('A') AND name IN town='B'", ['"NAME" IN (?) AND "NAME in town" = ?', 'A', 'B']],
  ["Price (net)>=5 and (m.owner's [old] name like 'O''%')", ['"Price (net)" >= ? AND ("Owner\'s [old] name" LIKE ?)', 5, "O'%"]],
  ["2nd='2nd'", ['"2nd" = ?', '2nd']],
  ['NAME is null or CODE IS NOT NULL', ['"NAME" IS NULL OR "CODE" IS NOT NULL']],
  ["UPDATED_DATE>'2026-1-05'", ['"UPDATED_DATE" > ?', '2026-01-05T00:00:00']],
  ["UPDATED_DATE<='2026-1-05'", ['"UPDATED_DATE" <= ?', '2026-01-05T23:59:59']],
  ["UPDATED_DATE<=to_date('2026-01-05','yyyy-mm-dd')", ['"UPDATED_DATE" <= ?', '2026-01-05T23:59:59']],
  ["UPDATED_DATE<='2026-01-05 00:00'", ['"UPDATED_DATE" <= ?', '2026-01-05T00:00:00']],
  ["UPDATED_DATE>=to_date('2026-01-05 10:20:30','yyyy-mm-dd HH24:Mi:SS')", ['"UPDATED_DATE" >= ?', '2026-01-05T10:20:30']],
  ["TO_CHAR(UPDATED_DATE,'yyyy-mm-dd')>'2026-01-05'", ['STRFTIME(?, "UPDATED_DATE") > ?', '%Y-%m-%d', '2026-01-05']],
  ["UPPER(NAME) LIKE UPPER('%x%')", ['UPPER("NAME") LIKE UPPER(?)', '%x%']],
  ["INSTR(m.NAME,'ALL')>0", ['INSTR("NAME", ?) > ?', 'ALL', 0]],
  ["CHARINDEX('ALL',m.NAME)>0", ['INSTR("NAME", ?) > ?', 'ALL', 0]],
  [
    "RegionID not in (select r.ID from READ_LOG r where WHO='demo')",
    ['"RegionID" NOT IN (SELECT "ID" FROM "LOG" WHERE "WHO" = ?)', 'demo'],
  ],
  ["RegionID in (select ID from READ_LOG where AS (OF)='x')", ['"RegionID" IN (SELECT "ID" FROM "LOG" WHERE "AS (OF)" = ?)', 'x']],
])('%s', (text, expected) => expect(read(text)).toEqual(expected));

describe('refuses, with the place', () => {
  // A string given to toThrow has to be part of the message. Places count from 1: in NAME='a five
  // characters are read, and the unclosed quote is the sixth.
  test.each([
    ['NAME', 'at its end'],
    ["NAME='a", 'character 6'],
    ["NAME='a' ; DELETE FROM x", 'character 10'],
    ["NAME='a' UNION SELECT 1", 'at "UNION SELECT 1" (character 10)'],
    ['PASSWORD=1', 'no column "PASSWORD"'],
    ['LENGTH(NAME)=1', 'character 1'],
    ['RegionID in (select PASSWORD from USERS)', 'at "USERS)"'],
    ["UPDATED_DATE='soon'", '"soon" is not a date'],
    ['CODE in ()', 'character 10'],
  ])('%s', (text, message) => expect(() => read(text)).toThrow(message));
});

// %2527 has to end as %27, not as an apostrophe.
test.each([
  ['RegionID%20%3D%201', 'RegionID = 1'],
  ["NAME='%u9673%E4%BD%B3'", "NAME='陳佳'"],
  ["NAME like '%2527%' and 50% + 1", "NAME like '%27%' and 50% + 1"],
])('the transport leaves one level of percent signs: %s', (text, decoded) => expect(decodeOnce(text)).toBe(decoded));
