// What only the server behind a form's page can say of a record: without a network it is asked when the record goes out.
import type { Row } from '../../data/records';
import { send } from '../../platform/requests';
import { baseAddress } from '../../platform/settings';
import { pageEndpoint } from '../server/address';
import { toJSONString } from '../server/json';
import { readAnswer } from '../values/named';

export interface Unasked {
  /** Without the server's own address. */
  page: string;
  /** By their fields the server's methods that give a new row its values. */
  defaults: Record<string, unknown>;
  /** Those that check a value, with what the user reads when one says no. */
  checks: Record<string, { method: unknown; complaint: string }>;
}

/** A record that goes out, as far as its server is asked about it. */
interface Late {
  unasked?: Unasked;
  row: Row;
}

/** Nothing when there is nothing to ask. */
export function unaskedFor({ defaults, checks }: Omit<Unasked, 'page'>): Unasked | undefined {
  const page = pageEndpoint().slice(baseAddress().length);
  return Object.keys({ ...defaults, ...checks }).length ? { page, defaults, checks } : undefined;
}

const ask = ({ page }: Unasked, fields: object): Promise<string> =>
  new Promise((success, failure) => {
    send<string>(baseAddress() + page, { ...fields }, { success, failure });
  });

const isEmpty = (value: unknown): boolean => `${value ?? ''}` === '';

/** The values that a new row still lacks. */
export async function lateDefaults({ unasked, row }: Late): Promise<Row> {
  const open = Object.entries(unasked?.defaults ?? {}).filter(([field]) => isEmpty(row[field]));
  if (!unasked || !open.length) return {};
  return readAnswer(await ask(unasked, { mode: 'default', method: toJSONString(Object.fromEntries(open)) }));
}

/** What the server has against the values that were entered; nothing when it takes them all. */
export async function lateComplaint({ unasked, row, fields }: Late & { fields: string[] }): Promise<string | undefined> {
  for (const [field, { method, complaint }] of Object.entries(unasked?.checks ?? {})) {
    const value = row[field];
    if (!unasked || !fields.includes(field) || isEmpty(value)) continue;
    if ((await ask(unasked, { mode: 'validate', method, value })) !== 'true') return complaint;
  }
  return undefined;
}
