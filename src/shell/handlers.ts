// The server's handlers that the phone shell talks to, reachable by name for every script of its pages.
import $ from 'jquery';
import { handlerAddress } from '../platform/settings';

Object.assign($, {
  url_JqDataHandle: handlerAddress('JqDataHandle.ashx'),
  url_PVQHandler: handlerAddress('PVQHandler.ashx'),
  url_PushHandler: handlerAddress('PushHandler.ashx'),
  url_SystemHandle: handlerAddress('SystemHandle.ashx'),
});

declare global {
  interface JQueryStatic {
    /** @internal */
    url_JqDataHandle: string;
    /** @internal */
    url_PVQHandler: string;
    /** @internal */
    url_PushHandler: string;
    /** @internal */
    url_SystemHandle: string;
  }
}
