// The format words of grid columns.
import $ from 'jquery';
import { placeholders } from '../../core/datagrid/placeholders';
import { signatureAddress } from '../../data/fields/signature';
import { toMarkup } from '../../data/formats/pieces';
import * as formats from '../../data/formats/words';
import { encodePath } from '../../platform/address';

const address = (file: string, folder = ''): string => `../Files/${encodePath(folder)}/${encodePath(file)}`;

/** "signature;svg:40": the format in which the drawing is stored, and its height. */
const signature: formats.Format = {
  fits: (word) => word.startsWith('signature'),
  show(value, word) {
    const [format = 'image', height = '20'] = word.split(/[;,]/)[1]?.split(':') ?? [];
    return { tag: 'img', attributes: { class: 'format-signature', alt: '', height, src: signatureAddress(format, value) } };
  },
};

const list = [
  formats.checkbox,
  formats.logic,
  formats.mask,
  formats.number,
  formats.fileLink(['download'], { address }),
  formats.image({ address }),
  formats.barcode,
  formats.qrcode(30),
  signature,
  formats.map,
  formats.date,
];

$.getFormatValue = (value, _row, word, title) => (word ? toMarkup(formats.show(list, value, word, title)) : value);

// Formatters of page scripts write the places of maps and signatures in their own way.
Object.assign(placeholders, {
  'bootstrap-geomap': placeholders.map,
  signature: (element: HTMLElement, { value, format, height }: Record<string, unknown>) =>
    $(element).html(`${$.getFormatValue(value, {}, `signature;${format}:${height}`)}`),
});
