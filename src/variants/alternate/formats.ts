// The format words of grid columns.
import $ from 'jquery';
import { toMarkup } from '../../data/formats/pieces';
import * as formats from '../../data/formats/words';
import { serverAddress } from '../../platform/settings';

/** "image:products": the word may name a folder. */
function address(file: string, word: string): string {
  const [, folder, more] = word.split(':');
  // "image:products" adds `&f=products`. A word with no colon names no folder, and neither does
  // one with a second colon, such as "image:a:b".
  const within = folder === undefined || more !== undefined ? '' : `&f=${encodeURIComponent(folder)}`;
  return serverAddress(`../file?q=${encodeURIComponent(file)}${within}`);
}

const file: formats.Format = {
  fits: (word) => word.startsWith('file'),
  // The value is both the address and the text of the link.
  show: (value, word) => ({ tag: 'a', attributes: { href: address(value, word), target: '_blank', rel: 'noopener' }, inside: value }),
};

const image: formats.Format = {
  fits: (word) => word.startsWith('image'),
  show: (value, word) => ({
    tag: 'img',
    attributes: { class: 'ui fluid image', src: address(value, word), alt: value, loading: 'lazy', style: 'cursor:pointer' },
  }),
};

/**
 * The two formats of this style stand among the shared ones, and all are handed to `show`
 * together.
 */
const list = [formats.mask, formats.number, file, image, formats.date];

// Without a format word the value goes back as it came, not turned into markup.
$.getFormatValue = (value, _row, word, title) => (word ? toMarkup(formats.show(list, value, word, title)) : value);
