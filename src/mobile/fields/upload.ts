// Sends a picked file as a form of the browser's own, whose answer comes into a hidden frame.
import $ from 'jquery';

interface Answer {
  responseText?: string | null;
  responseXML?: Document | null;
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

/** What the second argument says mattered to old browsers alone. */
const createUploadIframe = (id: number | string, _secureuri?: boolean | string): HTMLElement =>
  hidden('iframe', `jUploadFrame${id}`, 9999)[0];

/** The field stays where it is; a copy of it takes the file along. */
function createUploadForm(id: number | string, fileElementId: string, data: Record<string, unknown> = {}): JQuery<HTMLFormElement> {
  const form = hidden('form', `jUploadForm${id}`, 1200).attr({ method: 'POST', enctype: 'multipart/form-data' });
  for (const [name, value] of Object.entries(data)) $('<input type="hidden">').attr({ name }).val(`${value}`).appendTo(form);
  const field = document.getElementById(fileElementId) as HTMLInputElement | null;
  if (field) {
    const copy = field.cloneNode() as HTMLInputElement;
    Object.assign(copy, { id: `jUploadFile${id}`, files: field.files, disabled: false });
    form.append(copy);
  }
  return form as unknown as JQuery<HTMLFormElement>;
}

/** Browsers show a plain answer in a "pre" element, with its signs written as markup has them: what the server has sent is its text. */
function plainText(markup: string): string {
  const { body } = new DOMParser().parseFromString(markup, 'text/html');
  return (body.querySelector('pre') ?? body).textContent ?? '';
}

function uploadHttpData({ responseText, responseXML }: Answer, dataType?: string): unknown {
  if (!dataType || dataType === 'xml') return responseXML;
  if (dataType !== 'json') return responseText;
  const text = plainText(responseText ?? '');
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(responseXML?.title || text); // a server's error page has its message there
  }
}

const readFrame = ({ contentDocument: page }: HTMLIFrameElement): Answer => ({ responseText: page?.body?.innerHTML, responseXML: page });

let last = 0;
let active = 0;

const notify = (isGlobal: boolean, ...events: string[]): void => {
  for (const event of isGlobal ? events : []) $(document).trigger(event);
};

function ajaxFileUpload(given: UploadSettings): { abort(): void } {
  const settings = { ...($.ajaxSetup({}) as Partial<UploadSettings>), dataType: undefined, ...given } as UploadSettings;
  const { url, fileElementId, data, secureuri, dataType, timeout = 0, success, error, complete } = settings;
  const isGlobal = settings.global !== false;
  last = Math.max(Date.now(), last + 1);
  const form = createUploadForm(last, fileElementId, data);
  const frame = createUploadIframe(last, secureuri) as HTMLIFrameElement;
  if (isGlobal && active++ === 0) notify(true, 'ajaxStart');
  notify(isGlobal, 'ajaxSend');

  let isDone = false;
  const attempt = (work: () => void): boolean => {
    try {
      work();
      return true;
    } catch (failure) {
      error?.(failure, 'error');
      return false;
    }
  };
  const finish = (isLate: boolean): void => {
    if (isDone) return;
    isDone = true;
    let answer: Answer = {};
    let isRead = false;
    if (isLate) error?.('error');
    else
      isRead = attempt(() => {
        answer = readFrame(frame);
        success?.(uploadHttpData(answer, dataType), 'success');
      });
    notify(isGlobal, ...(isRead ? ['ajaxSuccess'] : []), 'ajaxComplete');
    if (isGlobal && --active === 0) notify(true, 'ajaxStop');
    complete?.(answer, isRead ? 'success' : 'error');
    frame.onload = null;
    window.setTimeout(() => $([frame, form[0]]).remove(), 100);
  };
  if (timeout > 0) window.setTimeout(() => finish(true), timeout);
  // The empty page that a frame begins with is no answer.
  frame.onload = () => {
    if (frame.contentWindow?.location.href !== 'about:blank') finish(false);
  };
  attempt(() => form.attr({ action: url, target: frame.name })[0].submit());
  return { abort: () => undefined };
}

Object.assign($, { createUploadIframe, createUploadForm, uploadHttpData, ajaxFileUpload });
