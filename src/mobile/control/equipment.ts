// What only some pages need. It comes before their controls start.
import { baseAddress } from '../../platform/settings';
import { showFailure } from '../texts/messages';
import { kit } from './kit';

const devices = (): Promise<typeof import('../devices')> => import('../devices');

type Parts = readonly { marks: RegExp; load(): Promise<unknown> }[];

const NEEDED: Parts = [
  {
    marks:
      /tarn-(scan|capture|call|callout|contacts|place|signature|qrcode|geolocation|map)\b|format:\s*['"](sms|signature|map,|m-|qrcode,|q-)/i,
    load: devices,
  },
  { marks: /drillStyle/, load: () => import('../drilldown') },
  { marks: /format:\s*['"]media/i, load: () => import('../pages/video') },
  { marks: /tarn-msgpush\b/, load: () => import('../push') },
  // The page's address names a workflow item, or starts one.
  { marks: /[?&](FLNAVMODE|FLNAVIGATOR_MODE)=/i, load: () => import('../form/flow') },
];

/** The page does its work without them. */
const EXTRAS: Parts = [
  { marks: /tarn-logon\b/, load: () => import('../push') },
  { marks: /tarn-rotator\b/, load: () => import('../pages/rotator') },
];

/** A document's pages open each other's forms: what one of them needs is there for all. One that was fetched stands elsewhere as yet. */
function load(parts: Parts, page: HTMLElement, address = ''): Promise<unknown> | undefined {
  const markup = document.body.contains(page) ? document.body.innerHTML : page.outerHTML;
  const wanted = parts.filter(({ marks }) => marks.test(`${address} ${markup}`));
  return wanted.length ? Promise.all(wanted.map((part) => part.load())) : undefined;
}

function tellMissing(error: unknown): void {
  console.error(error);
  showFailure({ responseText: '' });
}

/** A part that can't be had leaves its fields plain, and the user is told. */
export const equip = (page: HTMLElement, address: string): Promise<unknown> | undefined => load(NEEDED, page, address)?.catch(tellMissing);

export const extrasReady = (page: HTMLElement): Promise<unknown> | undefined => load(EXTRAS, page)?.catch(console.error);

/** For page scripts, also those in files of their own, whose needs no markup tells: what phones do comes with the first call. */
const later =
  (name: 'makeAPhoneCall' | 'sendAMessage') =>
  (...given: [number: string, message: string, done?: () => void]): void =>
    void devices().then(({ calls }) => calls[name](...given), tellMissing);
const callOutByPhoneBook = (): void =>
  kit().changePage(`${baseAddress()}/InnerPages/FormCallout.html`, { transition: 'slideup', role: 'page' });
Object.assign(window, { makeAPhoneCall: later('makeAPhoneCall'), sendAMessage: later('sendAMessage'), callOutByPhoneBook });
