// The server page that stands behind a packaged page: client information, and the rules whose values the server computes.
import { ask } from '../../platform/requests';
import { baseAddress } from '../../platform/settings';
import { setRemoteRules } from '../remoteRules';

/** ".../VELDMARK/pvqCONTACT.html" stands before "{server}/VELDMARK/pvqCONTACT.aspx". */
export function endpointOf(path: string): string {
  const [folder = '', file = ''] = path.split('/').slice(-2);
  return `${baseAddress()}/${folder}/${file.split('.')[0]}.aspx`;
}

const askPage = (fields: Record<string, unknown>): string | undefined => ask(endpointOf(window.location.pathname), fields);

/** A member of the client's information, such as "_USERCODE" or "_groupid"; the empty text when the server does not answer. */
const getClientInfo = (key: string): string => askPage({ mode: 'clientinfo', key }) ?? '';
Object.assign(window, { getClientInfo });

setRemoteRules(askPage);
