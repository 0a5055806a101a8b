// The addresses of the server's handlers, and what page scripts read in the page's own address.
import { decodeParameter, getParameter } from '../../platform/address';
import { baseAddress, handlerAddress } from '../../platform/settings';

/** Set by pages that a developer previews. */
export const developerID = (): string => `${(globalThis as { developerID?: unknown }).developerID ?? ''}`;

export const getSystemUrl = (): string => handlerAddress('JQMobileHandler.ashx');
export const getSDSystemUrl = (): string => handlerAddress('SystemHandler.ashx');
export const getUploadUrl = (): string => handlerAddress('UploadHandler.ashx');

/**
 * The address at which scripts read rows of a source, `$.post($.getUrl('sBasic.Products','Products'),{queryWord:$.toJSONString({whereString:
 * 'UnitsInStock<5'})},function(answer){…},'json')`: they are in `answer.rows`.
 */
export function getUrl(remoteName: string, tableName: string, withoutCount = false): string {
  // What the page was opened with goes along.
  const handed = ['p', 'publicKey'].map((name) => [name, getParameter(name)]).filter(([, value]) => value);
  const more = handed.map(([name, value]) => `&${name}=${value}`).join('');
  return `${handlerAddress('jqDataHandle.ashx')}?RemoteName=${remoteName}&TableName=${tableName}&IncludeRows=${!withoutCount}${more}`;
}

/** The server's own page behind the page at `address`, which computes default values and checks. */
export function endpointOf(address: string, base: string, developer = ''): string {
  const [path] = address.split(/[?#]/);
  const folders = path.split('/');
  const file = folders.pop() ?? '';
  const [name] = file.split('.');
  if (!developer) return `${base}/${folders.pop()}/${name}.aspx`;
  const own = `${folders.join('/')}/SD_${developer}_${name}.aspx${address.slice(path.length).split('#')[0]}`;
  return `${base}/preview${own.slice(own.indexOf('www/') + 'www/'.length)}`;
}

export const pageEndpoint = (): string => endpointOf(window.location.href, baseAddress(), developerID());

const pieces = (): string[] => Array.from(window.location.search.matchAll(/[?&]([^?&]+=[^?&]+)/g), ([, piece]) => decodeParameter(piece));

/** Readers of the page's address; they stand on the browser's own `Request`. */
export const readers = {
  getQueryStringByName: getParameter,
  QueryString: getParameter,
  getQueryString: pieces,
  getQueryStringByIndex(position?: number): string {
    const piece = position === undefined ? undefined : pieces()[position];
    return piece === undefined ? '' : decodeParameter(piece.slice(piece.indexOf('=') + 1));
  },
};
