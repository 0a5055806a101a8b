// The server's answers as the device keeps them. Each belongs to its user, and to the very request that it answered: for any other it isn't there.
import type { Row } from '../../data/records';
import { local } from '../../platform/storage';
import type { RowsAnswer, Source } from '../requests';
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

/** A full store gives up its oldest answers, and goes without this one when there are no others. */
function put(key: string, text: string): void {
  local.remove(key);
  local.set(key, text);
  for (const oldest of local.get(key) ? [] : byAge(keysNow())) {
    local.remove(oldest);
    local.set(key, text);
    if (local.get(key)) return;
  }
}

export function findAnswer(asked: Asked): Kept | undefined {
  const key = keyFor(asked);
  const text = local.get(key);
  try {
    return text ? (JSON.parse(text.slice(text.indexOf(' '))) as Kept) : undefined;
  } catch {
    return undefined;
  }
}

export function keepAnswer(asked: Asked, kept: Kept): void {
  const own = JSON.stringify(controlOf(asked)).slice(0, -1);
  const others = keysNow().filter((key) => key.startsWith(PREFIX + own) && key !== keyFor(asked));
  for (const key of others.length < MOST ? [] : byAge(others).slice(0, others.length - MOST + 1)) local.remove(key);
  put(keyFor(asked), `${Date.now()} ${JSON.stringify(kept)}`);
}

const ofSource = ({ remoteName, tableName }: Source): [string, Kept][] =>
  keysNow().flatMap((key): [string, Kept][] => {
    const [whose, , , remote, table] = readName(key);
    if (whose !== owner() || remote !== remoteName || table !== tableName) return [];
    const text = local.get(key);
    return [[key, JSON.parse(text.slice(text.indexOf(' '))) as Kept]];
  });

/** A record with this value, in whatever answer of the source it stands. */
export function findRow(source: Source, field: string, value: unknown): Row | undefined {
  for (const [, { answer }] of ofSource(source)) {
    const found = answer.rows?.find((row) => `${row[field] ?? ''}` === `${value ?? ''}`);
    if (found) return found;
  }
  return undefined;
}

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
    put(key, `${timeOf(key)} ${JSON.stringify({ ...kept, isOld: true })}`);
  }
}
