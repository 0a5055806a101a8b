// The elements that stand for values: pictures, links, and placeholders that a grid or list brings to life when its rows are drawn.
import type { Piece, Shown } from '../../data/formats/pieces';
import type { Row } from '../../data/records';
import { encodePath } from '../../platform/address';
import { baseAddress } from '../../platform/settings';
import { quotedOption } from '../control/options';
import { developerID } from '../server/address';

let made = 0;
/** Maps find their element by its id, and so do pop-ups: each has its own. */
const ownId = (kind: string): string => `${kind}_${++made}`;

/** Where a stored file is fetched; a developer's preview has its own. */
export function fileAddress(file: string, folder?: string): string {
  const preview = developerID() && `preview${developerID()}/`;
  return `${baseAddress()}/${preview}${folder ? `${encodePath(folder)}/` : ''}${encodePath(file)}`;
}

export const checkbox = (checked: boolean): Piece => ({
  tag: 'input',
  attributes: { type: 'checkbox', 'data-role': 'none', disabled: 'true', checked: checked ? 'true' : undefined },
});

/** A small picture, and behind it the pop-up with the whole one. */
export function image(file: string, folder?: string, height?: string): Shown | Shown[] {
  if (!file) return '';
  const src = fileAddress(file, folder);
  const id = ownId('image_popup');
  const look = { 'data-rel': 'back', 'data-role': 'button', 'data-theme': 'a', 'data-icon': 'delete', 'data-iconpos': 'notext' };
  const popup = { 'data-role': 'popup', id, 'data-overlay-theme': 'a', 'data-theme': 'd', 'data-corners': 'false', 'data-history': 'true' };
  return [
    {
      tag: 'a',
      attributes: { href: '#', popID: `#${id}`, class: 'imgpop' },
      inside: { tag: 'img', attributes: { height, src, alt: file } },
    },
    {
      tag: 'div',
      attributes: popup,
      inside: [
        { tag: 'a', attributes: { href: '#', ...look, class: 'ui-btn-right' }, inside: 'Close' },
        { tag: 'img', attributes: { class: 'popphoto', src, alt: file } },
      ],
    },
  ];
}

export const download = (file: string, folder?: string): Shown =>
  file && { tag: 'a', attributes: { href: fileAddress(file, folder), target: '_blank', rel: 'external' }, inside: file };

export const qrcode = (value: string, size?: string): Shown =>
  value && { tag: 'div', attributes: { id: ownId('qrcode'), class: 'grid-qrcode', style: 'display:inline', value, size } };

export const map = (value: string, height = '', byAddress = true): Shown =>
  value && {
    tag: 'div',
    attributes: {
      id: ownId('geomap'),
      class: 'grid-geomap',
      value,
      'tarnic-options': `height:${height},geolocation:false,address:${byAddress}`,
    },
  };

/**
 * The drawing of a `signature` field, with its height in pixels, and the `format` of that field.
 * @example signature,height:36,format:svgbase64
 */
export const signature = (value: string, height = '80', format = ''): Shown =>
  value && {
    tag: 'div',
    attributes: {
      id: ownId('signature'),
      class: 'grid-signature',
      'tarnic-options': `height:${height},format:${quotedOption(format)}`,
      value,
      style: `height:${height}px`,
    },
  };

/** Opens what belongs to the row: its fields go along. */
export function drilldown(value: string, target: string, fields: readonly string[], row: Row): Shown {
  const given = fields.map((field) => `{field:${quotedOption(field)},value:${quotedOption(row[field])}}`);
  const options = `drillobjectid:${quotedOption(target)},drillfields:[${given.join(',')}]`;
  return { tag: 'a', attributes: { href: '#', 'tarnic-options': options }, inside: value };
}

const LOOK = 'vertical-align: middle; display: inline-block;';

/** The value with a sign behind it that does something with it. */
const withSign = (value: string, icon: string, attributes: Piece['attributes']): Shown | Shown[] =>
  value && [
    value,
    {
      tag: 'a',
      attributes: {
        class: `ui-input-clear ui-btn ui-icon-${icon} ui-btn-icon-notext ui-shadow ui-corner-all`,
        title: 'Call',
        role: 'button',
        style: LOOK,
        ...attributes,
      },
    },
  ];

/**
 * A telephone number with a button that calls it.
 * @example call
 */
export const call = (value: string): Shown | Shown[] => withSign(value, 'phone', { href: `tel:${value}`, phoneNumber: value });
/**
 * A telephone number with a button that writes to it.
 * @example sms
 */
export const message = (value: string): Shown | Shown[] => withSign(value, 'comment', { href: '#', phoneNumber: value });

/**
 * The name of a video on the server with a button that plays it, with its folder in small letters, and its volume from 0 to 1.
 * @example media,folder:films,volume:0.5
 */
export const video = (value: string, folder = '', volume = '0.5'): Shown | Shown[] =>
  withSign(value, 'video', { href: '#', mediaFileName: value, 'data-folder': folder, 'data-volume': volume });
