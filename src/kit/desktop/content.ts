// What stands in a panel, a dialog or a tab: the markup around it, elements and texts of the caller, a part fetched from an address, or a page
// in a frame.
import $ from 'jquery';
import { text } from '../../data/texts';
import { callFrame } from '../../platform/windows';
import { contextOf, guard } from '../control/registry';
import { firstPlace } from './layers';
import { parse } from './parser';

export interface ContentOptions {
  /** What stands there, in place of the markup: a text, or an element. */
  content?: string | Element | JQuery;
  /** The address of markup that is fetched and stands there. */
  href?: string;
  /** The address of a page that stands there in a frame. */
  frame?: string;
  /** @internal Runs when the markup that `href` names stands there, before its controls start. */
  onMarkup?(this: HTMLElement): void;
  /** The markup of the `href` stands there. */
  onLoad?(this: HTMLElement): void;
  /** That markup could not be fetched. Without this the user reads why, and can try again. */
  onLoadError?(this: HTMLElement, request: JQuery.jqXHR): void;
}

const newest = new WeakMap<Element, object>();

function tellFailure(body: HTMLElement, options: ContentOptions, { status, statusText }: JQuery.jqXHR): void {
  const again = $('<button type="button" class="button"></button>').text(text('tryAgain'));
  again.on('click', () => fetchPart(body, options));
  const reason = $('<p></p>').text(status ? `${status} ${statusText}` : text('LostInternetConnection'));
  $(body).empty().append($('<div class="notice" role="alert"></div>').append(reason, again));
}

/** Whether the keyboard waits for what is to stand here: it is at the dialog itself, or at a part that goes. */
function isAwaited(body: HTMLElement): boolean {
  const { activeElement } = document;
  return !!activeElement && (body.contains(activeElement) || activeElement === body.closest('dialog'));
}

/** Only the newest of several reads is shown. */
function fetchPart(body: HTMLElement, options: ContentOptions): void {
  const { href: url, onMarkup, onLoad, onLoadError } = options;
  const focus = isAwaited(body);
  const read = $.ajax({ url, cache: false, dataType: 'text' });
  newest.set(body, read);
  const ifNewest = (work: () => void) => (): void => void (newest.get(body) === read && work());
  $(body)
    .empty()
    .append($('<p class="notice" role="status"></p>').text(text('loading')));
  const show = (): void => {
    $(body).html(read.responseText);
    guard('panel', body, () => onMarkup?.call(contextOf(body)), undefined);
    parse($(body).children());
    guard('panel', body, () => onLoad?.call(contextOf(body)), undefined);
    if (focus && !document.activeElement?.closest('input, select, textarea, button')) firstPlace(body)?.focus();
  };
  const fail = (): void => {
    if (onLoadError) guard('panel', body, () => onLoadError.call(contextOf(body), read), undefined);
    else tellFailure(body, options, read);
  };
  read.then(ifNewest(show), ifNewest(fail));
}

/** A server has its own words for a page that it lacks, and they are for nobody's eyes. */
function checkFrame({ target: frame }: JQuery.TriggeredEvent): void {
  const { contentDocument } = frame as HTMLIFrameElement;
  if (!contentDocument || contentDocument.scripts.length || !/^http/.test(contentDocument.URL)) return;
  const tell = ({ status }: JQuery.jqXHR): void => {
    const words = `${text('noItemPage')} (${decodeURI(new URL(contentDocument.URL).pathname)})`;
    if (status === 404) $(frame).replaceWith($('<p class="notice" role="alert"></p>').text(words));
  };
  void $.ajax(contentDocument.URL, { method: 'HEAD' }).fail(tell);
}

export const makeFrame = (src: string, title = ''): JQuery => $('<iframe class="panel-frame"></iframe>').attr({ src, title });

/** Whether the page that shows in a frame there says that it holds unsaved work. */
export const holdsUnsaved = (body: Element): boolean =>
  callFrame(body.querySelector('iframe')?.contentWindow ?? null, 'hasUnsaved') === true;

/** Fills an element as its options say; without any of them it keeps the markup that it has. */
export function fill(body: HTMLElement, options: ContentOptions, title?: string): void {
  const { content, href, frame } = options;
  if (frame !== undefined) $(body).empty().append(makeFrame(frame, title).on('load', checkFrame));
  else if (href !== undefined) fetchPart(body, options);
  else if (typeof content === 'string') $(body).text(content);
  else if (content) $(body).empty().append(content);
}
