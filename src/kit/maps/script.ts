// Brings the vendor's script into the page. It must run before the page's controls start, so it is written while the page is being read.
import { escapeText } from '../../data/markup';
import { type ClientSettings, setting } from '../../platform/settings';
import { HOST } from './google';
import { REFERER } from './qq';

type Addresses = (key: string) => string[];

const MAP_SERVICE: Record<Exclude<ClientSettings['MAP_TYPE'], ''>, Addresses> = {
  google: (key) => [`${HOST}/maps/api/js?key=${key}`],
  baidu: (key) => [`https://api.map.baidu.com/api?v=2.0&ak=${key}&s=1`],
  qq: (key) => [
    `https://map.qq.com/api/js?v=2.exp&key=${key}`,
    `https://apis.map.qq.com/tools/geolocation/min?referer=${REFERER}&key=${key}`,
  ],
  amap: (key) => [`https://webapi.amap.com/maps?v=1.3&key=${key}`],
};

/** The addresses of the vendor that the settings name; none without a vendor or a key. */
export function scriptAddresses(): string[] {
  const type = setting('MAP_TYPE');
  const key = setting('MAP_KEY');
  if (!type || !key) return [];
  const addresses = Object.prototype.hasOwnProperty.call(MAP_SERVICE, type) ? MAP_SERVICE[type] : undefined;
  if (!addresses) console.error(`MAP_TYPE "${type}" in settings.js is no map vendor; known are ${Object.keys(MAP_SERVICE).join(', ')}.`);
  return addresses?.(encodeURIComponent(key)) ?? [];
}

export function loadVendorScript(): void {
  for (const src of scriptAddresses()) {
    if (document.readyState === 'loading') document.write(`<script src="${escapeText(src)}"></script>`);
    else document.head.append(Object.assign(document.createElement('script'), { src, async: false }));
  }
}
