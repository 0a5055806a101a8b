// The server's handlers that the log-on, password and main pages talk to, reachable by name for every script of the page.
import $ from 'jquery';
import { handlerAddress } from '../platform/settings';

const addresses = {
  /** Log-on, log-off, menus. */
  url_PVQHandler: handlerAddress('PVQHandler.ashx'),
  /** System operations, chosen by a query parameter. */
  url_SystemHandle: handlerAddress('SystemHandle.ashx'),
};
Object.assign($, addresses);

declare global {
  interface JQueryStatic {
    url_PVQHandler: string;
    url_SystemHandle: string;
  }
}
