// Changes that an earlier version has left on the device: lists of change sets under numbered keys. They become the stored user's.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { local, readRecord } from '../../platform/storage';
import { optionsOf } from '../control/registry';
import type { Changes, Source } from '../server/requests';
import { url } from './answers';
import { refreshButtons } from './buttons';
import { join, type Kind } from './entries';
import { cacheIdOf, changeFor } from './keeping';
import { changeWaiting } from './store';

const KINDS: readonly Kind[] = ['inserted', 'updated', 'deleted'];

/** Each of the grid's packets with the change that it holds. */
function packetsOf(grid: HTMLElement): { key: string; above: Changes[]; kind: Kind; row: Row }[] {
  const { tableName } = optionsOf<Source>($(grid));
  const start = `${url}${cacheIdOf(grid)}changedData`;
  const numberOf = (key: string): number => Number(key.slice(start.length));
  const keys = local.names().filter((key) => key.startsWith(start) && numberOf(key) > 0);
  return keys
    .sort((a, b) => numberOf(a) - numberOf(b))
    .flatMap((key) => {
      const sets = readRecord<Changes[]>(local, key);
      const own = Array.isArray(sets) ? sets.pop() : undefined;
      const kind = KINDS.find((one) => own?.[one]?.length);
      return sets && own && kind && own.tableName === tableName ? [{ key, above: sets, kind, row: own[kind][0] }] : [];
    });
}

const looked = new WeakSet<Element>();

export async function takeOver(grid: HTMLElement): Promise<void> {
  if (looked.has(grid)) return;
  looked.add(grid);
  const packets = packetsOf(grid);
  if (!packets.length) return;
  await changeWaiting((all) =>
    packets.reduce(
      (entries, { key, above, kind, row }) => {
        if (entries.some(({ id }) => id === key)) return entries; // taken over before, though the browser then forgot that it was removed
        const change = changeFor(grid, { kind, row });
        const masters = change.masters.map((master, at) => ({ ...master, row: above[at]?.updated?.[0] ?? master.row }));
        return join(entries, { ...change, masters }, key);
      },
      [...all],
    ),
  );
  for (const { key } of packets) local.remove(key);
  refreshButtons();
}
