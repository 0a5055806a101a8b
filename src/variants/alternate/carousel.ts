// The first rows of a data source as a strip of pictures, which scrolls by itself under a finger, a wheel or the arrow keys.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { asText } from '../../data/values';
import { begin, createObj, optionsOf, run } from '../../kit/control/registry';
import { serverAddress } from '../../platform/settings';

export interface CarouselOptions {
  /** The server's source of the rows, as "module.command". */
  remoteName?: string;
  /** How many rows are shown, the first ones of the source. */
  pageSize?: number;
  /** The field with the name of the picture's file. */
  imageField?: string;
  /** The field with the text on the picture. */
  captionField?: string;
}

const optionsFor = (element: HTMLElement): CarouselOptions => optionsOf<CarouselOptions>($(element), 'carousel');

function slide(row: Row, { imageField = '', captionField = '' }: CarouselOptions): JQuery {
  const [file, caption] = [asText(row[imageField]), asText(row[captionField])];
  const picture = file && $('<img>').attr({ src: serverAddress(`../file?q=${encodeURIComponent(file)}`), alt: caption || file });
  return $('<div class="item"></div>').append(picture || [], caption ? $('<div class="carousel-caption"></div>').text(caption) : []);
}

/** The sign of the picture that is in sight is the active one. */
function follow(strip: HTMLElement, signs: JQuery): void {
  const at = Math.round(strip.scrollLeft / (strip.clientWidth || 1));
  signs.children().each((i, sign) => {
    sign.classList.toggle('active', i === at);
    sign.firstElementChild?.setAttribute('aria-current', `${i === at}`);
  });
  $(strip)
    .children()
    .each((i, item) => void item.classList.toggle('active', i === at));
}

function show(element: HTMLElement, rows: readonly Row[]): void {
  const options = optionsFor(element);
  const [signs, slides] = [$(element).find('.carousel-indicators'), $(element).find('.carousel-inner')];
  const strip = slides.get(0);
  if (!strip) return;
  for (const row of rows) {
    const number = strip.children.length;
    const item = slide(row, options).appendTo(slides);
    const button = $('<button type="button"></button>').attr('aria-label', item.find('img').attr('alt') || `${number + 1}`);
    button.on('click', () => strip.scrollTo({ left: number * strip.clientWidth, behavior: 'smooth' }));
    $('<li></li>')
      .attr({ 'data-target': `#${element.id}`, 'data-slide-to': number })
      .append(button)
      .appendTo(signs);
  }
  slides
    .attr('tabindex', 0)
    .off('scroll.carousel')
    .on('scroll.carousel', () => follow(strip, signs));
  follow(strip, signs);
}

const methods = {
  options: (set: JQuery): CarouselOptions => optionsOf<CarouselOptions>(set, 'carousel'),
  init(set: JQuery, given?: CarouselOptions): void {
    for (const element of set.get()) {
      begin<CarouselOptions>(element, 'carousel', given);
      run('carousel', $(element), 'load', []);
    }
  },
  load(set: JQuery): void {
    for (const element of set.get()) {
      const { remoteName, pageSize } = optionsFor(element);
      const shown = (rows: Row[]): void => void run('carousel', $(element), 'loadData', [rows]);
      $.loadData<Row[]>(remoteName, { rows: pageSize, page: 1, total: false }, shown, (request) => $.showError(request));
    }
  },
  loadData(set: JQuery, rows: Row[]): void {
    for (const element of set.get()) show(element, rows);
  },
};

Object.assign($.fn, { carousel: createObj('carousel', { methods }) });
