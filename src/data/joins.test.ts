/*
 * Checks that a further table is joined in right behind the source of a typed SELECT, with its
 * columns before FROM and the rest of the text kept. One helper takes both steps, finding the
 * source and rebuilding the text around it.
 */
import { expect, test } from 'vitest';
import { columnsInSql, findSource, joinInto, selectAll } from './joins';

const join = (sql: string, kind: string): string | undefined => {
  const source = findSource(sql);
  // Without a source the undefined is passed on and nothing is joined. "C 2" and "K 2" hold a
  // blank to show that columns get brackets in the list and in the condition.
  return source && joinInto(sql, source, { kind, table: 'B', columns: columnsInSql('B', ['C1', 'C 2']), on: ['K', 'K 2'] });
};

// A FROM inside brackets, a text or a comment is not the source. An alias replaces the table
// before the compared column, as in 單.K.
test.each([
  ['SELECT A.* FROM A WHERE A.X=1', 'SELECT A.*,B.C1,B.[C 2] FROM A INNER JOIN B ON A.K = B.[K 2] WHERE A.X=1'],
  ['select *\nfrom\tA left join C on 1=1', 'select *,B.C1,B.[C 2] FROM A INNER JOIN B ON A.K = B.[K 2] left join C on 1=1'],
  ['SELECT * FROM [Order  Details]', 'SELECT *,B.C1,B.[C 2] FROM [Order  Details] INNER JOIN B ON [Order  Details].K = B.[K 2]'],
  ['SELECT * FROM dbo.訂單 AS 單;', 'SELECT *,B.C1,B.[C 2] FROM dbo.訂單 AS 單 INNER JOIN B ON 單.K = B.[K 2];'],
  ['SELECT * FROM A a WITH (NOLOCK) ORDER BY 1', 'SELECT *,B.C1,B.[C 2] FROM A a WITH (NOLOCK) INNER JOIN B ON a.K = B.[K 2] ORDER BY 1'],
  [
    "SELECT (SELECT 1 FROM X), ' FROM Y' -- FROM Z\nFROM A",
    "SELECT (SELECT 1 FROM X), ' FROM Y',B.C1,B.[C 2] -- FROM Z\nFROM A INNER JOIN B ON A.K = B.[K 2]",
  ],
  ['SELECT * FROM (SELECT * FROM X) t, Y', 'SELECT *,B.C1,B.[C 2] FROM (SELECT * FROM X) t INNER JOIN B ON t.K = B.[K 2], Y'],
  ['SELECT 1', undefined],
  ['SELECT 1 FROM ', undefined],
  ['', undefined],
])('%s', (sql, joined) => expect(join(sql, 'Inner Join')).toBe(joined));

// The compared columns are still handed over here, but this kind leaves out the ON part.
test('a cross join compares nothing', () =>
  expect(join('SELECT * FROM A', 'Cross Join')).toBe('SELECT *,B.C1,B.[C 2] FROM A CROSS JOIN B'));

test('a new text names what needs brackets in them, and in quotes what has some', () =>
  expect([selectAll('A b'), selectAll('A "b" [c]')]).toEqual(['SELECT [A b].* FROM [A b]', 'SELECT "A ""b"" [c]".* FROM "A ""b"" [c]"']));
