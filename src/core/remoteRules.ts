// The rules whose values the server computes.
import $ from 'jquery';

type Ask = (fields: Record<string, unknown>) => string | undefined;

/** Default values and checks that the server computes; `written` is how their texts travel. */
export function setRemoteRules(askServer: Ask, written: (text: string) => string = (text) => text): void {
  $.fn.defaultValue.defaults.rules.remote = ([method]) => {
    const answer = askServer({ mode: 'default', method: written(JSON.stringify({ field: method })) });
    try {
      return (JSON.parse(answer ?? 'null') as { field?: unknown } | null)?.field ?? null;
    } catch {
      return null;
    }
  };

  $.fn.validatebox.defaults.rules.remote = {
    message: '{1}',
    validator(value, args) {
      const answer = askServer({ mode: 'validate', method: written(`${args[0] ?? ''}`), value: written(`${value ?? ''}`) }) ?? '';
      const verdict = answer.toLowerCase();
      if (verdict !== 'true' && verdict !== 'false') args[1] = answer; // the server's own message; an empty one lets the value pass
      return verdict === 'true';
    },
  };
}
