// What administrators set for the whole server. Each page of settings is saved whole, as one text.
import { fonts, otherFonts } from '../data/fonts.ts';
import { languages } from '../data/texts.ts';
import type { Row } from '../database.ts';
import { numberOf } from '../handlers/call.ts';
import { allTexts } from '../handlers/texts.ts';
import { newKeys, publicKey } from '../passwords.ts';
import { wrongRequest } from '../refusal.ts';
import type { World } from '../world.ts';
import type { DesignCall, Modes } from './call.ts';

/**
 * Keeps what administrators choose as JSON texts in SETTINGS, one row for each name, and answers
 * the pages that show and change it. Reading falls back to a given value while nothing is stored,
 * and saving replaces the whole text. The pages for the log's requests and for locks draw on lists
 * that the world holds instead, which are filtered and cut into pages here. Settings are read anew
 * at each use, so a change counts from the next request on.
 */
function stored<T>({ data }: World, name: string, empty: T): T {
  const [row] = data.all('SELECT CONTENT FROM SETTINGS WHERE NAME = ?', [name]);
  return row ? (JSON.parse(`${row.CONTENT}`) as T) : empty;
}

/**
 * Deleting first lets the same two steps serve a new name and one that is stored already.
 */
function store({ data }: World, name: string, content: unknown): void {
  data.run('DELETE FROM SETTINGS WHERE NAME = ?', [name]);
  data.run('INSERT INTO SETTINGS (NAME, CONTENT) VALUES (?, ?)', [name, JSON.stringify(content)]);
}
/**
 * A request without the field stores an empty object.
 */
const storeField = ({ world, fields }: DesignCall, name: string, field: string): void =>
  store(world, name, fields.json<unknown>(field, {}));

export const global: Modes = {
  /** Run opens the main page with the chosen database and solution, unless these say otherwise. */
  load: ({ world }) => ({ assignDatabase: 'true', assignSolution: 'true', ...stored(world, 'global', {}) }),
  save: (call) => storeField(call, 'global', 'data'),
  changeKey({ world, fields }) {
    const bits = Number(fields.get('bit'));
    // A missing or unreadable number becomes 0 or NaN and is refused here.
    if (![1024, 2048, 4096].includes(bits)) throw wrongRequest('changeKey: "bit" is 1024, 2048 or 4096.');
    // The new pair takes the place of the former one at once; the answer carries only the public
    // half.
    world.keys = newKeys(bits);
    return publicKey(world);
  },
};

/**
 * One comparison for equality; a row must meet all that are sent.
 */
interface Condition {
  field: string;
  value: string;
}

/** Rows that no table holds, one page of those that fit. */
function listed({ fields }: DesignCall, all: readonly object[]): { rows: object[]; total: number } {
  const wanted = fields.json<Condition[]>('whereItems', []) ?? [];
  const found = all.filter((row) => wanted.every(({ field, value }) => `${(row as Row)[field]}` === value));
  // Without page and rows the whole list is one page. With 25 found, page 3 and 10 rows, the slice
  // runs from 20 to 30 and gives the last 5, while total stays 25.
  const [page = 1, size = found.length] = [numberOf(fields.get('page')), numberOf(fields.get('rows'))];
  return { rows: found.slice((page - 1) * size, page * size), total: found.length };
}

/**
 * Until somebody chooses otherwise, everything is logged.
 */
const logSettings = (world: World): { level: string } => stored(world, 'log', { level: 'all' });
/** Whether the log takes a request with this outcome. */
export const isLogged = (world: World, type: string): boolean => type !== '0' || logSettings(world).level !== 'errors';

export const log: Modes = {
  load: ({ world }) => logSettings(world),
  save: (call) => storeField(call, 'log', 'data'),
  // Copied first, because reverse would turn the server's own list around.
  rows: (call) => listed(call, [...call.world.requests].reverse()),
};

export const recordlock: Modes = {
  load: (call) => listed(call, call.world.locks.all()),
  /** Only the lock that was shown: somebody else may hold the record by now. */
  release: ({ world, fields }) => world.locks.free(fields.json('datas', [])),
};

/**
 * By the id of the message, then by language.
 */
type Texts = Record<string, Row>;
/**
 * Holds only messages that were changed; the others come from the built-in texts.
 */
const changedTexts = (world: World): Texts => stored(world, 'messages', {});

export const message: Modes = {
  load({ world, fields }) {
    const changed = changedTexts(world);
    const sought = fields.get('value').toLowerCase();
    const all = allTexts().map(([MESSAGEID, texts]): Row => {
      const own = Object.fromEntries(languages.map((language, i) => [language, texts[i]]));
      // Changed texts cover the built-in ones language by language.
      return { MESSAGEID, ...own, ...changed[MESSAGEID] };
    });
    // The id is searched as well, and an empty search finds every message.
    return all.filter((row) => Object.values(row).some((text) => `${text}`.toLowerCase().includes(sought)));
  },
  save({ world, fields }) {
    const rows = fields.json<Row[]>('datas', []).map(({ MESSAGEID, ...texts }) => [`${MESSAGEID}`, texts]);
    // Messages that were not sent keep their changes. One that was sent is replaced whole, so a
    // language missing from it shows the built-in text again.
    store(world, 'messages', { ...changedTexts(world), ...Object.fromEntries(rows) });
  },
};

export const font: Modes = {
  get: ({ world }) => stored(world, 'fonts', fonts),
  getSystem: () => [...fonts, ...otherFonts],
  save: (call) => storeField(call, 'fonts', 'datas'),
  // Stores the built-in list as if it had been chosen.
  reset: ({ world }) => store(world, 'fonts', fonts),
};
