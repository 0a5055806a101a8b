// What only some pages need. It comes before their controls start.
import { showFailure } from './messages';

const EQUIPMENT: readonly { marks: RegExp; load(): Promise<unknown> }[] = [
  {
    marks:
      /tarn-(scan|capture|call|callout|contacts|place|signature|qrcode|geolocation|map)\b|callOutByPhoneBook|format:\s*['"](sms|signature|map,|m-)/i,
    load: () => import('./devices'),
  },
  { marks: /drillStyle/, load: () => import('./drilldown') },
  { marks: /tarn-(logon|msgpush)\b/, load: () => import('./push') },
  { marks: /tarn-rotator\b/, load: () => import('./rotator') },
];

/** A document's pages open each other's forms: what one of them needs is there for all. One that was fetched
 * still stands in a document of its own. A part that can't be had leaves its fields plain. */
export function equip(page: HTMLElement): Promise<unknown> | undefined {
  const markup = document.body.contains(page) ? document.body.innerHTML : page.outerHTML;
  const wanted = EQUIPMENT.filter(({ marks }) => marks.test(markup));
  if (!wanted.length) return undefined;
  return Promise.all(wanted.map(({ load }) => load())).catch((error) => {
    console.error(error);
    showFailure({ responseText: '' });
  });
}
