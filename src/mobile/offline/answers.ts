// The server's answers as the device keeps them. Each belongs to its user, and to the very request that it answered: for any other it isn't there.
import type { Row } from '../../data/records';
import { local } from '../../platform/storage';
import type { RowsAnswer, Source } from '../server/requests';
import { type Kind, recordId } from './entries';
import { owner } from './owner';

/** The page's file name: what a control keeps belongs to its page, unless it says that all pages share it. */
export const url = globalThis.location?.pathname.split('/').pop() ?? '';

export interface Asked extends Source {
  /** Of the control that asked: its page's name, or that of its source. */
  id: string;
  cacheGlobal?: boolean;
  where?: string;
  page?: number;
  /** How many to a page, where the fields of one source differ. */
  rows?: number;
  /** The master of a detail. */
  master?: string;
}

export interface Kept {
  answer: RowsAnswer;
  /** The texts that its cells looked up. */
  texts?: [string, string][];
  /** When it came, as page scripts find it. */
  stamp?: string;
  /** A save has changed rows of its source since: it serves only without a network. */
  isOld?: boolean;
  /** Nothing has been kept. */
  isGuess?: boolean;
}

const PREFIX = 'answer ';
/** So many of each control. */
const MOST = 30;

type Name = [owner: string, page: string, id: string, remoteName: string, tableName: string, where: string, page: number, master: string];

const controlOf = ({ id, cacheGlobal, remoteName, tableName }: Asked) => [owner(), cacheGlobal ? '' : url, id, remoteName, tableName];
const keyFor = (asked: Asked): string =>
  PREFIX + JSON.stringify([...controlOf(asked), asked.where ?? '', asked.page ?? 1, asked.master ?? '', asked.rows ?? 0]);

const readName = (key: string): Name => JSON.parse(key.slice(PREFIX.length)) as Name;
/** The time stands in front: what is oldest is found without reading it all. */
const timeOf = (key: string): number => Number.parseInt(local.get(key), 10) || 0;
const keysNow = (): string[] => local.names().filter((name) => name.startsWith(PREFIX));
const byAge = (keys: readonly string[]): string[] =>
  keys
    .map((key) => ({ key, time: timeOf(key) }))
    .sort((a, b) => a.time - b.time)
    .map(({ key }) => key);

/** So much stays free for what pages must be able to store at any time, as who is logged on. */
const ROOM = ' '.repeat(50000);

function fits(key: string, text: string): boolean {
  local.set(key, text);
  local.set('room', ROOM);
  const isThere = !!local.get(key) && !!local.get('room');
  local.remove('room');
  return isThere;
}

/** A full store gives up its oldest answers, and goes without this one when there are no others. */
export function keepText(key: string, text: string): void {
  local.remove(key);
  if (fits(key, text)) return;
  for (const oldest of byAge(keysNow().filter((other) => other !== key))) {
    local.remove(oldest);
    if (fits(key, text)) return;
  }
  local.remove(key);
}

function readKept(key: string): Kept | undefined {
  const text = local.get(key);
  try {
    return text ? (JSON.parse(text.slice(text.indexOf(' '))) as Kept) : undefined;
  } catch {
    return undefined;
  }
}

export const findAnswer = (asked: Asked): Kept | undefined => readKept(keyFor(asked));

export function keepAnswer(asked: Asked, kept: Kept): void {
  const own = JSON.stringify(controlOf(asked)).slice(0, -1);
  const others = keysNow().filter((key) => key.startsWith(PREFIX + own) && key !== keyFor(asked));
  for (const key of others.length < MOST ? [] : byAge(others).slice(0, others.length - MOST + 1)) local.remove(key);
  keepText(keyFor(asked), `${Date.now()} ${JSON.stringify(kept)}`);
}

const ofSource = ({ remoteName, tableName }: Source): [string, Kept][] =>
  keysNow().flatMap((key): [string, Kept][] => {
    const [whose, , , remote, table] = readName(key);
    const kept = whose === owner() && remote === remoteName && table === tableName ? readKept(key) : undefined;
    return kept ? [[key, kept]] : [];
  });

/** A record, in whatever answer of the source it stands. */
export function findRow(source: Source, isMeant: (row: Row) => boolean): Row | undefined {
  for (const [, { answer }] of ofSource(source)) {
    const found = answer.rows?.find(isMeant);
    if (found) return found;
  }
  return undefined;
}

/** All rows of a master that have been kept, page by page. */
export const keptRows = (source: Source, master = ''): Row[] =>
  ofSource(source).flatMap(([key, { answer }]) => (readName(key)[7] === master ? (answer.rows ?? []) : []));

/** The key fields of a source, when an answer has told them. */
export const knownKeys = (source: Source): string[] => {
  const [, kept] = ofSource(source).find(([, { answer }]) => answer.keys) ?? [];
  return kept?.answer.keys?.split(',') ?? [];
};

/** After a save: who goes out of reach now finds the row as it was saved. */
export function noteSaved(source: Source, kind: Kind, saved: Row): void {
  for (const [key, kept] of ofSource(source)) {
    const { rows = [], keys = '' } = kept.answer;
    const fields = keys ? keys.split(',') : [];
    const id = recordId(saved, fields);
    const isIt = (row: Row): boolean => !!id && recordId(row, fields) === id;
    kept.answer.rows = kind === 'deleted' ? rows.filter((row) => !isIt(row)) : rows.map((row) => (isIt(row) ? { ...row, ...saved } : row));
    keepText(key, `${timeOf(key)} ${JSON.stringify({ ...kept, isOld: true })}`);
  }
}
