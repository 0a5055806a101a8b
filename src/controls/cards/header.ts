// The head of a card: icon and title, by which it is dragged, and the menu of its commands.
import $ from 'jquery';
import { text } from '../../data/texts';
import type { CardOptions } from './state';

/** Border of a card, above and below. */
const BORDERS = 2;

const caption = (key: string): string => text(key).trim();

function commandButton(card: JQuery, commands: string): JQuery {
  const button = $('<button type="button" class="btn btn-default card-button" aria-haspopup="true"></button>');
  button.append('<i class="glyphicon glyphicon-th-list" aria-hidden="true"></i>');
  button.attr('aria-label', card.card('options').title ?? '');
  const names = commands.split(',').map((name) => name.trim());
  const run = (name: string) => () => void card.card(name as 'open');
  return button.on('click', ({ currentTarget }) =>
    $.toggleMenu(
      currentTarget,
      names.map((name) => ({ text: caption(name), run: run(name) })),
      'bottom',
    ),
  );
}

export function buildHeader(element: HTMLElement, { title, iconCls, commands, height = 0, width }: CardOptions): void {
  const card = $(element);
  card.children('.card-header').remove();
  const header = $('<div class="card-header"></div>').text(title ?? '');
  if (iconCls) header.prepend($('<i class="glyphicon" aria-hidden="true"></i>').addClass(iconCls));
  if (commands && element.id) header.append(commandButton(card, commands));
  if ($.fn.card.defaults.dragAction) header.attr({ tabindex: 0, 'aria-keyshortcuts': 'ArrowUp ArrowDown' });
  card.prepend(header);
  const inside = { width: (width ?? 0) - BORDERS, height: height - BORDERS - (header.outerHeight() ?? 0) };
  header.css('width', inside.width);
  card.children('.card-body').css(inside);
}
