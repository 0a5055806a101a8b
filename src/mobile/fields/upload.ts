// Sends a picked file with some fields as a form.
import $ from 'jquery';
import { guard } from '../../kit/control/faults';
import { send } from '../../platform/requests';
import { messageOf } from '../texts/messages';

interface Answer {
  responseText?: string;
  responseXML?: Document;
}

export interface UploadSettings {
  url: string;
  fileElementId: string;
  data?: Record<string, unknown>;
  dataType?: string;
  secureuri?: boolean | string;
  timeout?: number;
  /** Takes part in the page's notifications of requests. */
  global?: boolean;
  success?(answer: unknown, status: string): void;
  error?(failure: unknown, status?: string): void;
  complete?(answer: Answer, status: string): void;
}

const hidden = (tag: 'iframe' | 'form', name: string, far: number): JQuery =>
  $(`<${tag}></${tag}>`)
    .attr({ id: name, name, 'aria-hidden': 'true' })
    .css({ position: 'absolute', top: -far, left: -far })
    .appendTo(document.body);

/** For page scripts that post forms of their own: a frame can't tell that no answer comes, so the uploads here do without. */
const createUploadIframe = (id: number | string): HTMLElement => hidden('iframe', `jUploadFrame${id}`, 9999)[0];

/** The field stays where it is; a copy of it takes the file along. */
function createUploadForm(id: number | string, fileElementId: string, data: Record<string, unknown> = {}): JQuery {
  const form = hidden('form', `jUploadForm${id}`, 1200).attr({ method: 'POST', enctype: 'multipart/form-data' });
  for (const [name, value] of Object.entries(data)) $('<input type="hidden">').attr({ name }).val(`${value}`).appendTo(form);
  const field = document.getElementById(fileElementId) as HTMLInputElement | null;
  if (field) {
    const copy = field.cloneNode() as HTMLInputElement;
    Object.assign(copy, { id: `jUploadFile${id}`, name: field.name || field.id, files: field.files, disabled: false });
    form.append(copy);
  }
  return form;
}

const readPage = (text: string): Document =>
  new DOMParser().parseFromString(text, /^\s*<\?xml/.test(text) ? 'application/xml' : 'text/html');

/** Some servers wrap their answer in a "pre" element, as for a frame that shows it. What stands there is taken as it is. */
function uploadHttpData({ responseText = '', responseXML }: Answer, dataType?: string): unknown {
  if (!dataType || dataType === 'xml') return responseXML;
  if (dataType !== 'json') return responseText;
  const wrapped = /<pre/i.test(responseText) ? readPage(responseText).querySelector('pre') : null;
  return JSON.parse(wrapped?.textContent ?? responseText);
}

/** What listeners to requests find: the page's own ones have more, but a form takes no headers along. */
const requestLike = () => ({
  readyState: 1,
  status: 0,
  statusText: '',
  responseText: '',
  setRequestHeader: () => undefined,
  getResponseHeader: () => null,
  getAllResponseHeaders: () => '',
  abort: () => undefined,
});

let uploads = 0;
/** Counts the page's requests, also those of its own scripts. */
const counter = $ as unknown as { active: number };

function ajaxFileUpload(given: UploadSettings): { abort(): void } {
  const defaults = $.ajaxSetup({}) as Partial<UploadSettings>;
  const { global: byDefault, timeout: longest } = defaults;
  const { url, fileElementId, data, dataType, timeout = longest, global = byDefault !== false, success, error, complete } = given;
  const [request, settings] = [requestLike(), { ...defaults, type: 'POST', ...given, global }];
  const notify = (event: string, ...more: unknown[]): void =>
    guard(event, undefined, () => void (global && $(document).trigger(event, [request, settings, ...more])), undefined);
  uploads = Math.max(Date.now(), uploads + 1);
  const form = createUploadForm(uploads, fileElementId, data);
  const fields = new FormData(form[0] as HTMLFormElement);
  form.remove();
  if (global && !counter.active++) notify('ajaxStart');
  notify('ajaxSend');

  const answer: Answer = {};
  let status = 'error';
  send(url, fields, {
    timeout,
    success(text) {
      Object.assign(answer, { responseText: text, responseXML: readPage(text) });
      Object.assign(request, answer, { readyState: 4, status: 200, statusText: 'OK' });
      try {
        const read = uploadHttpData(answer, dataType);
        success?.(read, 'success');
        status = 'success';
        notify('ajaxSuccess', read);
      } catch (failure) {
        error?.(failure, 'error');
      }
    },
    failure(refused, kind) {
      Object.assign(request, { ...refused, readyState: 4, statusText: kind ?? 'error' });
      if (kind === 'timeout') error?.('error');
      else error?.(new Error(messageOf(refused)), 'error');
    },
    completion() {
      notify('ajaxComplete');
      if (global && !--counter.active) notify('ajaxStop');
      complete?.(answer, status);
    },
  });
  return { abort: () => undefined };
}

Object.assign($, { createUploadIframe, createUploadForm, uploadHttpData, ajaxFileUpload });
