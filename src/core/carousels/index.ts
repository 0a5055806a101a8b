// The first rows of a data source as a slide show of pictures.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { begin, type Control, contextOf, createObj, guard, optionsOf } from '../../kit/control/registry';
import { serverAddress } from '../../platform/settings';

export interface CarouselOptions {
  /** The server's source of the rows, as "module.command". */
  remoteName?: string;
  /** How many rows are shown, the first ones of the source. */
  pageSize?: number;
  /** The field with the name of the picture's file. */
  imageField?: string;
  /** The folder of those files on the server. */
  imageFolder?: string;
  /** The field with the text on the picture. */
  captionField?: string;
  /** Milliseconds until the next picture; 5000 without it. */
  interval?: number;
  /** A picture has been pressed. */
  onClick?: (this: HTMLElement, row: Row) => unknown;
}

function slide(row: Row, { imageField = '', imageFolder, captionField = '' }: CarouselOptions): JQuery {
  const file = `${row[imageField] ?? ''}`;
  const src = serverAddress($.fn.carousels.defaults.imageAddress(file, imageFolder));
  const made = $('<div class="item"></div>').data('row', row);
  made.append($('<img>').attr({ src, alt: file }).css('cursor', 'pointer'));
  const caption = row[captionField];
  return caption ? made.append($('<div class="carousel-caption"></div>').text(`${caption}`)) : made;
}

function show(element: HTMLElement, rows: Row[]): void {
  const options = optionsOf<CarouselOptions>($(element), 'carousels');
  const [indicators, slides] = [$(element).find('.carousel-indicators'), $(element).find('.carousel-inner')];
  for (const row of rows) {
    const number = slides.children('.item').length;
    const first = number === 0;
    $('<li></li>')
      .attr({ 'data-target': `#${element.id}`, 'data-slide-to': number })
      .toggleClass('active', first)
      .appendTo(indicators);
    slide(row, options).toggleClass('active', first).appendTo(slides);
  }
  slides.off('click.carousels').on('click.carousels', '.item', function (this: HTMLElement) {
    guard('carousels onClick', element, () => options.onClick?.call(contextOf(element), $(this).data('row')), undefined);
  });
  $(element).carousel({ interval: options.interval });
}

const methods = {
  options: (set: JQuery): CarouselOptions => optionsOf<CarouselOptions>(set, 'carousels'),

  init(set: JQuery, given?: CarouselOptions): void {
    for (const element of set.get()) {
      begin<CarouselOptions>(element, 'carousels', given);
      $(element).carousels('load');
    }
  },

  load(set: JQuery): void {
    for (const element of set.get()) {
      const { remoteName, pageSize } = optionsOf<CarouselOptions>($(element), 'carousels');
      const params = { rows: pageSize, page: 1, total: false };
      const failed = (request: { responseText: string }): void => $.showError(request);
      if (remoteName) $.loadData<Row[]>(remoteName, params, (rows) => $(element).carousels('loadData', rows), failed);
    }
  },

  loadData(set: JQuery, rows: Row[]): void {
    for (const element of set.get()) show(element, rows);
  },
};

const defaults = {
  /** Where the server has a stored picture. */
  imageAddress: (file: string, folder?: string): string =>
    `../file?q=${encodeURIComponent(file)}${folder ? `&f=${encodeURIComponent(folder)}` : ''}`,
};

$.fn.carousels = createObj('carousels', { methods, defaults });
type CoreCarousels = typeof methods;
type CarouselDefaults = typeof defaults;

declare global {
  interface CarouselOps extends CoreCarousels {}
  interface JQuery {
    carousels: Control<CarouselOps, CarouselOptions, CarouselDefaults>;
  }
}
