// Format words: what a column's `format` makes of a value. Each family of controls has its own ordered list of them.

import { text } from '../texts';
import { formatDate, readDate } from './dates';
import { formatNumber } from './numbers';
import { optionsText, type Piece, type Shown } from './pieces';

/** One format: whether it takes a word, and what it shows for a value that is not empty. The first that fits decides. */
export interface Format {
  fits(word: string): boolean;
  show(value: string, word: string, title?: string): Shown;
}

const TRUE = ['1', 'y', 'true'];
export const isTrue = (value: string): boolean => TRUE.includes(value.toLowerCase());

const begins =
  (start: string) =>
  (word: string): boolean =>
    word.startsWith(start);

/** "image,folder:upload_files" as ["image", "upload_files"]: only the place of a setting counts, not its name. */
export const settingsOf = (word: string): string[] =>
  word.split(/[;,]/).map((part, i) => (i ? part.slice(part.lastIndexOf(':') + 1) : part));

/** What stands behind the one ":" of a word such as "logic:Yes,No". */
const after = (word: string): string | undefined => {
  const parts = word.split(':');
  return parts.length === 2 ? parts[1] : undefined;
};

/**
 * A ticked box for 1, "y" and "true", or for the value behind the colon; else an empty one.
 * @example checkbox:Y
 */
export const checkbox: Format = {
  fits: begins('checkbox'),
  show(value, word, title) {
    const truth = after(word);
    const checked = (truth === undefined ? TRUE : [truth.toLowerCase()]).includes(value.toLowerCase());
    return {
      tag: 'input',
      attributes: { type: 'checkbox', class: 'format-checkbox', checked, 'aria-readonly': 'true', 'aria-label': title },
    };
  },
};

/**
 * One word for 1, "y" and "true", and another for all else.
 * @example logic:Yes,No
 */
export const logic: Format = {
  fits: begins('logic'),
  show(value, word) {
    const [yes, no = ''] = after(word)?.split(',') ?? ['true', 'false'];
    return isTrue(value) ? yes : no;
  },
};

/**
 * Covers part of the value: a "?" shows its own character, any other sign stands in its place.
 * @example ??-****
 */
export const mask: Format = {
  fits: (word) => word.includes('?'),
  show: (value, word) =>
    word
      .slice(0, value.length)
      .split('')
      .map((sign, i) => (sign === '?' ? value[i] : sign))
      .join(''),
};

/**
 * A number with its thousands marked, and with as many decimals: 1,234.50. "C2" puts "$" before it; "N" alone keeps the decimals as they are.
 * @example N2
 */
export const number: Format = {
  fits: (word) => /^[NC]/.test(word),
  show(value, word) {
    const decimals = Number.parseInt(word.slice(1), 10);
    const shown = formatNumber(value, Number.isNaN(decimals) ? undefined : decimals);
    return shown === undefined ? '' : `${word.startsWith('C') ? '$' : ''}${shown}`;
  },
};

/** Where a stored file is fetched: its address, and what a click on its picture hands to the preview dialog. */
export interface FileAddresses {
  address(file: string, folder: string | undefined): string;
  /** Left out where a click shows nothing. */
  preview?(file: string, folder: string | undefined): readonly [string, string?];
}

/**
 * A link to the file of that name on the server, which may name its folder.
 * @example file,folder:orders
 */
export const fileLink = (words: readonly string[], { address }: FileAddresses): Format => ({
  fits: (word) => words.some((start) => word.startsWith(start)),
  show: (value, word) => ({
    tag: 'a',
    attributes: { href: address(value, settingsOf(word)[1]), target: '_blank', rel: 'noopener' },
    inside: value,
  }),
});

/**
 * The picture of that name on the server, which may name its folder, and its height in pixels behind that. A press shows it whole.
 * @example image,folder:products,height:40
 */
export const image = ({ address, preview }: FileAddresses): Format => ({
  fits: begins('image'),
  show(value, word) {
    const [, folder, size = ''] = settingsOf(word);
    const height = Number.parseInt(size, 10);
    const [shown, suffix] = preview?.(value, folder) ?? [];
    const attributes: Piece['attributes'] = { src: address(value, folder), alt: value, 'data-preview': shown, 'data-suffix': suffix };
    const look = Number.isNaN(height) ? { class: 'img-responsive format-image' } : { class: 'format-image', height };
    return { tag: 'img', attributes: { ...attributes, ...look, loading: 'lazy', style: 'cursor:pointer' } };
  },
});

/** How high the pictures of a format are, or `usual` where it names no height; 0 for any other format. */
export const pictureHeight = (word = '', usual = 0): number =>
  word.startsWith('image') ? Number.parseInt(settingsOf(word)[2] ?? '', 10) || usual : 0;

/** An element that the row brings to life: its options carry the value as data. */
const placeholder = (kind: string, options: Record<string, unknown>, style = 'display:inline-block'): Piece => ({
  tag: 'div',
  attributes: { class: kind, style, 'data-options': optionsText(options) },
});

/**
 * A barcode, of the kind "ean13" unless another is named.
 * @example barcode,code128
 */
export const barcode: Format = {
  fits: begins('barcode'),
  show: (value, word) => placeholder('barcode', { value, height: 30, type: settingsOf(word)[1] ?? 'ean13' }),
};

/**
 * A QR code, with its side in pixels.
 * @example qrcode,60
 */
export const qrcode = (usual = 60): Format => ({
  fits: begins('qrcode'),
  show: (value, word) => placeholder('qrcode', { value, height: Number.parseInt(settingsOf(word)[1] ?? '', 10) || usual }),
});

/**
 * A small map: of an address, or with "latlng" of "latitude,longitude".
 * @example map,address
 */
export const map: Format = {
  fits: begins('map'),
  show(value, word) {
    const options = { value, level: 13, height: 150, valueType: settingsOf(word)[1] ?? 'address' };
    return placeholder('map', options, 'display:inline-block;width:200px');
  },
};

/**
 * The drawing of a `signature` field.
 * @example signature
 */
export const signature: Format = {
  fits: begins('signature'),
  show: (value) => ({ tag: 'img', attributes: { class: 'format-signature', alt: '', src: `data:image/svg+xml;base64,${value}` } }),
};

const STATES: Record<string, string> = { P: 'approving', N: 'approving', Z: 'approved', X: 'rejected' };

/**
 * How far the workflow of the row is.
 * @example flowflag
 */
export const flowflag = (text: (state: string) => string): Format => ({
  fits: begins('flowflag'),
  show(value) {
    const parts = value.split(':');
    const state = parts.length === 2 ? STATES[parts[0]] : undefined;
    return state ? { tag: 'span', attributes: { class: `flow-status flow-${state}` }, inside: text(state) } : '';
  },
});

/** The value with a button behind it that does something with its telephone number. */
const phoneButton = (start: string, make: (value: string) => Piece): Format => ({
  fits: (word) => word.toLowerCase().startsWith(start),
  show: (value) => ({ tag: 'span', attributes: { class: 'format-phone' }, inside: [value, make(value)] }),
});

const buttonLook = (icon: string, phoneNumber: string): Piece['attributes'] => ({
  class: `btn btn-default form-btn glyphicon glyphicon-${icon}`,
  style: 'display:inline-block;vertical-align:middle',
  phoneNumber,
});

/**
 * A telephone number with a button that calls it.
 * @example call
 */
export const call: Format = phoneButton('call', (value) => ({
  tag: 'a',
  attributes: { href: `tel:${value}`, title: text('call'), ...buttonLook('earphone', value) },
}));

/**
 * A telephone number with a button that writes to it.
 * @example sms
 */
export const sms: Format = phoneButton('sms', (value) => ({
  tag: 'button',
  attributes: { type: 'button', title: text('sms'), 'data-sms': true, ...buttonLook('envelope', value) },
}));

/**
 * A date: "M" is the month, "d" the day, "h" the hour, "m" the minute, "s" the second, "q" the quarter; "YYY" counts the years of the Republic.
 * @example yyyy-MM-dd hh:mm
 */
export const date: Format = {
  fits: (word) => /yy|YY/.test(word),
  show(value, word) {
    const found = readDate(value) ?? readDate(`${value}-01`); // a month has its first day
    return found ? formatDate(found, word) : value;
  },
};

/** What a value looks like under a format word; a word that no format takes shows nothing. `title` names what is no text. */
export function show(formats: readonly Format[], value: unknown, word: string, title?: string): Shown {
  const text = `${value ?? ''}`;
  return text === '' ? '' : (formats.find((format) => format.fits(word))?.show(text, word, title) ?? '');
}
