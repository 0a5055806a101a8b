// The format words of the app's own pages: stored files come from the server's file folder, and telephone numbers get their buttons.
import $ from 'jquery';
import { toMarkup } from '../../data/formats/pieces';
import * as formats from '../../data/formats/words';
import { encodePath } from '../../platform/address';
import { baseAddress } from '../../platform/settings';

const address = (file: string, folder = ''): string => `${baseAddress()}/Files/${encodePath(folder)}/${encodePath(file)}`;
const files: formats.FileAddresses = { address, preview: (file, folder) => [address(file, folder)] };

export const pageFormats = [
  formats.checkbox,
  formats.logic,
  formats.mask,
  formats.number,
  formats.fileLink(['file', 'download'], files),
  formats.image(files),
  formats.barcode,
  formats.qrcode(),
  formats.map,
  formats.signature,
  formats.call,
  formats.sms,
  formats.date,
];

$.getFormatValue = (value, _row, word, title) => (word ? toMarkup(formats.show(pageFormats, value, word, title)) : value);
