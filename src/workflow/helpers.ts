// The helpers that the workflow client brings to every framed page, over those of the core and its adapter.
import $ from 'jquery';
import { errorDisplay, getErrorMessage } from '../core/errors';
import { SESSION_ENDED } from '../data/answers';
import { escapeText } from '../data/markup';
import { createObj, readElement } from '../kit/control/registry';
import { appPage } from '../platform/appFolder';
import { deviceParameter } from '../platform/deviceParameter';
import { baseAddress, handlerAddress } from '../platform/settings';

/** A control type with nothing but its `defaults` and `methods`. */
const createFlowObj: typeof createObj = (name, { methods, defaults }) => createObj(name, { methods, ...(defaults && { defaults }) });

/** The markup of a row's command. `action` is a page function, or one call with literal arguments. */
function createFlowButton(btnCls: string, iconCls: string, label: string, command: string, action?: string, withText?: boolean): string {
  const shown = escapeText(label);
  const content = `<i class="glyphicon ${escapeText(iconCls)}" aria-hidden="true"></i>${withText ? `<span class="btn-text">${shown}</span>` : ''}`;
  const common = `class="btn ${escapeText(btnCls)}" command="${escapeText(command)}" title="${shown}"${action ? ` data-action="${escapeText(action)}"` : ''}`;
  if (command !== 'showCommand') return `<button type="button" ${common}>${content}</button>`;
  return `<a tabindex="${$('[command=showCommand]').length}" role="button" ${common}>${content}</a>`;
}

const helpers = {
  /** @internal */
  getUrlFixed: baseAddress,
  /** @internal */
  url_SystemHandle_Flow: () => handlerAddress('SystemHandle_Flow.ashx'),
  /** @internal */
  url_file_upload_Flow: () => handlerAddress('file_upload.ashx'),
  /** @internal */
  createFlowObj,
  /** @internal */
  parseFlowOptions: readElement,
  /** @internal */
  createFlowButton,
  OrvoTimeOutMessage: SESSION_ENDED,
  getErrorMessage,
  showError: errorDisplay(() => appPage('timeout.html')),
  /** @internal */
  deviceParameter,
};
Object.assign($, helpers);
type FlowHelpers = typeof helpers;

declare global {
  interface JQueryStatic extends FlowHelpers {}
}
