// Fields that the row of a look-up is to fill, and that aren't there.
import type { Options } from '../../data/options';
import { tell, whatExists } from './tell';

/** The option, and its members that name such a field. */
const MATCHES = [
  ['columnMatchs', 'targetField'],
  ['columnMatches', 'targetFieldName'],
] as const;

/** `known` are the fields of the same record. */
export function checkMatches(where: string, options: Options, known: readonly string[]): void {
  for (const [option, member] of MATCHES) {
    const matches = options[option];
    for (const { [member]: target } of Array.isArray(matches) ? (matches as Options[]) : [])
      if (target && !known.includes(`${target}`))
        tell(where, `a ${member} is "${target}", and its record has no such field here${whatExists(`${target}`, known)}`);
  }
}
