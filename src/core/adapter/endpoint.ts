// The server page that stands behind a packaged page: client information, and the rules whose values the server computes.
import $ from 'jquery';
import { ask } from '../../platform/requests';
import { baseAddress } from '../../platform/settings';

/** ".../VELDMARK/pvqCONTACT.html" stands before "{server}/VELDMARK/pvqCONTACT.aspx". */
export function endpointOf(path: string): string {
  const [folder = '', file = ''] = path.split('/').slice(-2);
  return `${baseAddress()}/${folder}/${file.split('.')[0]}.aspx`;
}

const askPage = (fields: Record<string, unknown>): string | undefined => ask(endpointOf(window.location.pathname), fields);

/** A member of the client's information, such as "_USERCODE" or "_groupid"; the empty text when the server does not answer. */
const getClientInfo = (key: string): string => askPage({ mode: 'clientinfo', key }) ?? '';
Object.assign(window, { getClientInfo });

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

setRemoteRules(askPage);
