/*
 * Checks that reading a connection string and writing it back with the same values loses nothing,
 * and that the driver part follows the type of the connection. The first test runs a table of
 * strings through reading, writing and a second writing; the second test gives the input and
 * result of each call directly. Both compare exact text, so the order of the parts and the style
 * of quotes count, too.
 */
import { expect, it } from 'vitest';
import { readConnection, writeConnection } from './connectionString';

/**
 * Spelled out here and not imported, so a change of the driver in the module makes these tests
 * fail.
 */
const DRIVER = 'driver=SQL Server Native Client 11.0';

// what stands there | what the fields read: server, database, pwd | what is written when nobody changes them
const cases = `
server=a;database=b;pwd=c                  | a,b,c           | server=a;database=b;pwd=c
Server = a ; DATABASE=b;;pwd=              | a,b,            | server=a;database=b;pwd=
pwd=x=y==;server=a                         | a,,x=y==        | server=a;database=;pwd=x=y==
pwd="a;b";server=a;database=b              | a,b,a;b         | server=a;database=b;pwd="a;b"
pwd='it''s; "so"';server=a                 | a,,it's; "so"   | server=a;database=;pwd='it''s; "so"'
pwd={a;b}}c};server="a"                    | a,,a;b}c        | server="a";database=;pwd={a;b}}c}
pwd="open;server=a                         | a,,"open        | server=a;database=;pwd="open
server=a;Encrypt=Yes;Application Name="x;y";odd | a,,       | server=a;database=;pwd=;Encrypt=Yes;Application Name="x;y";odd
`;

it('a connection string comes back as it was, whatever its values hold', () => {
  for (const line of cases.trim().split('\n')) {
    // Columns are split at every "|" and trimmed, so no case can hold that sign or show blanks at
    // its ends.
    const [text, read, written] = line.split('|').map((part) => part.trim());
    // A key that is missing reads as empty here, which is why `database=` turns up in the written
    // column.
    const { server = '', database = '', pwd = '' } = readConnection(text);
    const fields = { server, database, pwd };
    expect(Object.values(fields).join(), text).toBe(read);
    const back = writeConnection(text, fields, { type: 'odbc' });
    expect(back, text).toBe(written);
    // Writing its own result again must change nothing, or a string would shift with each save.
    expect(writeConnection(back, fields, { type: 'odbc' }), text).toBe(back);
  }
});

it('the driver of its type stands once, and goes with the type', () => {
  const once = writeConnection('', { server: 'a', database: 'b' }, { type: 'sql' });
  expect(once).toBe(`server=a;database=b;${DRIVER}`);
  // For "sql" any former driver goes, also one in braces, and the standard one is put last.
  expect(writeConnection(`Driver={SQL Server};${once}`, { server: 'a' }, { type: 'sql' })).toBe(`server=a;database=b;${DRIVER}`);
  expect(writeConnection(once, { server: 'a' }, { type: 'mysql' })).toBe('server=a;database=b');
  // A driver of the user's own stays when the type isn't "sql".
  expect(writeConnection('server=a;driver=own', { server: 'a' }, { type: 'odbc' })).toBe('server=a;driver=own');
  // The blank in front and the ";" call for quotes, and the inner quotes are doubled. `database`
  // is left out, while the unknown `x=1` stays behind the given values.
  expect(writeConnection('x=1', { server: ' a;"b"', database: 'b' }, { type: 'sql', without: 'database' })).toBe(
    `server=" a;""b""";x=1;${DRIVER}`,
  );
});
