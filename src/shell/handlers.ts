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
    url_JqDataHandle: string;
    url_PVQHandler: string;
    url_PushHandler: string;
    url_SystemHandle: string;
  }
}
