// The page of a workflow item. It belongs to this site or to the application server: elsewhere neither the user nor the item's data may go.
import { baseAddress } from '../../platform/settings';
import type { FlowRow } from './item';

/** Not its `origin`: an iPhone shows the app's pages under a protocol for which that is "null". */
function siteOf(address: string): string | undefined {
  try {
    const { protocol, host } = new URL(address, window.location.href);
    return `${protocol}//${host}`;
  } catch {
    return undefined;
  }
}

/**
 * Relative to the list's: "FORMS.Leave" is FORMS/Leave.html. An item that names a page of the client's own does so behind `prefix`.
 * Undefined for one without a page here.
 */
export function pageOf({ FORM_NAME, WEBFORM_NAME }: FlowRow, prefix?: string): string | undefined {
  const own = `${FORM_NAME ?? ''}`;
  const name = prefix && own.startsWith(prefix) ? own.slice(prefix.length) : `${WEBFORM_NAME ?? ''}`;
  const page = `${name.replace('.', '/')}.html`;
  const site = siteOf(page);
  return name && site && [siteOf(''), siteOf(baseAddress())].includes(site) ? page : undefined;
}

/** For the page's author or the server's: what was wrong with an item that has none. */
export const noPage = ({ FORM_NAME, WEBFORM_NAME }: FlowRow): string =>
  `FORM_NAME "${FORM_NAME ?? ''}" and WEBFORM_NAME "${WEBFORM_NAME ?? ''}" name no page of this site: give folder and page name, as in "FORMS.Leave"`;
