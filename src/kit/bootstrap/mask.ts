// Covers a part of the page while its data is on the way.
import $ from 'jquery';
import { text } from '../../data/texts';
import { appPage } from '../../platform/appFolder';

type Container = JQuery | Element | string;
const PICTURE = appPage('images/LoadingPage.gif');
const LOWEST_TOP = 30;

const find = (container: Container): JQuery => $(container as HTMLElement);

const masked =
  (sign: (words?: string) => JQuery) =>
  (container: Container, words?: string): void => {
    const covered = find(container);
    covered.children('.datagrid-mask-msg').remove();
    if (covered.children('.datagrid-mask').length) return;
    if (covered.css('position') === 'static') covered.css('position', 'relative');
    covered.append('<div class="datagrid-mask"></div>');
    const message = $('<p class="datagrid-mask-msg alert alert-info" role="status"></p>').append(sign(words)).appendTo(covered);
    const top = ((covered.height() ?? 0) - (message.outerHeight() ?? 0)) / 2;
    const width = covered.width() ?? 0;
    if (width > 0) message.css({ left: (width - (message.outerWidth() ?? 0)) / 2, top: Math.max(top, LOWEST_TOP) });
  };

/** Covers a part of the page while something is on its way: `$.loading('#result')`. */
export const loading = masked(() => $('<img>').attr({ src: PICTURE, alt: text('loading').trim() }));

/** For pages whose server has no such picture. */
export const loadingText = masked((words = text('loading')) => $('<span class="mask-words"></span>').text(words.trim()));

/** Takes the cover off again. */
export function loaded(container: Container): void {
  find(container).children('.datagrid-mask, .datagrid-mask-msg').remove();
}
