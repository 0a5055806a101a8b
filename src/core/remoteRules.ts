// The rules whose values the server computes.
import $ from 'jquery';
import type { DefaultRules } from '../data/rules/defaults';
import type { ValidationRules } from '../data/rules/validation';

type Ask = (fields: Record<string, unknown>) => string | undefined;

const rulesOf = (askServer: Ask, written: (text: string) => string) => ({
  defaults: {
    /** What the server gives under this name: `remote['nextCustomerID']`. */
    remote([method]) {
      const answer = askServer({ mode: 'default', method: written(JSON.stringify({ field: method })) });
      if (answer === undefined) return undefined; // it may still say so later
      try {
        return (JSON.parse(answer) as { field?: unknown } | null)?.field ?? null;
      } catch {
        return null;
      }
    },
  } satisfies DefaultRules,
  checks: {
    /** The server checks the value under this name. It may say itself what is wrong; else the text is shown: `remote['checkCustomerID','This code is taken.']`. */
    remote: {
      message: '{1}',
      validator(value, args) {
        const answer = askServer({ mode: 'validate', method: written(`${args[0] ?? ''}`), value: written(`${value ?? ''}`) }) ?? '';
        const verdict = answer.toLowerCase();
        if (verdict !== 'true' && verdict !== 'false') args[1] = answer; // the server's own message; an empty one lets the value pass
        return verdict === 'true';
      },
    },
  } satisfies ValidationRules,
});
export type RemoteRules = ReturnType<typeof rulesOf>;

/** Default values and checks that the server computes; `written` is how their texts travel. */
export function setRemoteRules(askServer: Ask, written: (text: string) => string = (text) => text): void {
  const { defaults, checks } = rulesOf(askServer, written);
  Object.assign($.fn.defaultValue.defaults.rules, defaults);
  Object.assign($.fn.validatebox.defaults.rules, checks);
}
