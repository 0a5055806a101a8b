// Covers a part of a page of the second kit while its data is on the way.
import $ from 'jquery';

type Container = JQuery | Element | string;

const MASK = 'loading-mask';

export function loading(container: Container, words = ''): void {
  const covered = $(container as HTMLElement);
  covered.children(`.${MASK}`).remove();
  const loader = $('<div class="ui text loader" role="status"></div>').text(words.trim());
  const mask = $(`<div class="ui inverted active dimmer ${MASK}"></div>`).css('top', covered.scrollTop() ?? 0);
  covered.addClass('dimmable dimmed').prepend(mask.append(loader));
}

export function loaded(container: Container): void {
  const covered = $(container as HTMLElement);
  covered.removeClass('dimmable dimmed').children(`.${MASK}`).remove();
}
