// Sources of rows that are named by half.
import type { Options } from '../../data/options';
import { tell } from './tell';
import type { Known, Vocabulary } from './vocabulary';

/** A source is named in two parts, and lookups say which of its fields they mean. */
export function checkSource(
  { needs, leavesOut }: Vocabulary,
  element: Element,
  where: string,
  options: Options,
  { options: told }: Known,
): void {
  const { remoteName } = options;
  if (typeof remoteName !== 'string' || !remoteName) return;
  if (!/^[^.]+\.[^.]+$/.test(remoteName))
    tell(where, `remoteName is "${remoteName}", which names no source. ${told.remoteName ?? ''}`.trim());
  if (!needs.every((name) => name in told)) return;
  for (const name of needs)
    if (!options[name] && !leavesOut?.(element, name)) tell(where, `remoteName needs a ${name}, too. ${told[name]}`);
}
