// What only some pages need. It comes before their controls start; a page that begins with rows asks for these meanwhile.
import $ from 'jquery';
import { guard } from '../../kit/control/faults';
import { baseAddress } from '../../platform/settings';
import { showFailure } from '../texts/messages';
import { kit } from './kit';
import { type ControlName, controlNamed } from './registry';

const devices = (): Promise<typeof import('../devices')> => import('../devices');

interface Part {
  /** What its markup says. */
  marks: RegExp;
  /** Among these the controls that start with their page; all else is needed when rows are drawn and forms open. */
  controls?: RegExp;
  load(): Promise<unknown>;
}
type Parts = readonly Part[];

const DEVICES = 'tarn-(scan|capture|call|callout|contacts|place|signature|qrcode|geolocation|map)\\b';

const NEEDED: Parts = [
  {
    marks: new RegExp(`${DEVICES}|format:\\s*['"](sms|signature|map,|m-|qrcode,|q-)`, 'i'),
    controls: new RegExp(DEVICES),
    load: devices,
  },
  { marks: /drillStyle/, load: () => import('../drilldown') },
  { marks: /format:\s*['"]media/i, load: () => import('../pages/video') },
  { marks: /tarn-msgpush\b/, controls: /tarn-msgpush\b/, load: () => import('../push') },
  // The page's address names a workflow item, or starts one.
  { marks: /[?&](FLNAVMODE|FLNAVIGATOR_MODE)=/i, load: () => import('../form/flow') },
];

/** The page does its work without them. */
const EXTRAS: Parts = [
  { marks: /tarn-logon\b/, load: () => import('../push') },
  { marks: /tarn-rotator\b/, load: () => import('../pages/rotator') },
];

/** A document's pages open each other's forms: what one of them needs is there for all. One that was fetched stands elsewhere as yet. */
function wanted(parts: Parts, page: HTMLElement, address = ''): Part[] {
  const markup = document.body.contains(page) ? document.body.innerHTML : page.outerHTML;
  return parts.filter(({ marks }) => marks.test(`${address} ${markup}`));
}

const load = (parts: Parts): Promise<unknown> | undefined => (parts.length ? Promise.all(parts.map((part) => part.load())) : undefined);

function tellMissing(error: unknown): void {
  console.error(error);
  showFailure({ responseText: '' });
}

let onTheirWay: Promise<unknown> | undefined;
/** What rows wait for before they are drawn; nothing once all is there. */
export const partsReady = (): Promise<unknown> | undefined => onTheirWay;

/** Ends when the next page has asked for its rows. */
const rowsAsked = (): Promise<void> => new Promise((done) => $(document).one('pagecreated', () => window.setTimeout(done)));

const beginsWithRows = (page: HTMLElement): boolean =>
  !!page.querySelector('.tarn-datagrid') && !NEEDED.some(({ controls }) => controls?.test(page.outerHTML));

/** Answers what the page itself waits for. A part that can't be had leaves its fields plain, and the user is told. */
export function equip(page: HTMLElement, address: string): Promise<unknown> | undefined {
  const parts = wanted(NEEDED, page, address);
  if (!parts.length || !beginsWithRows(page)) return load(parts)?.catch(tellMissing);
  const way = Promise.all([onTheirWay, rowsAsked().then(() => load(parts))])
    .catch(tellMissing)
    .then(() => {
      if (onTheirWay === way) onTheirWay = undefined;
    });
  onTheirWay = way;
  return undefined;
}

/**
 * For rows that are drawn: what a function of the page has made of their values, no markup names. Nothing when the page has it. Rows can be read
 * without it, so nobody is told at each page of them.
 */
export function equipRows(drawn: Element): Promise<unknown> | undefined {
  if (drawn.querySelector('a[mediaFileName]')) import('../pages/video').catch(console.error);
  const places = '.grid-qrcode, .grid-geomap, .grid-signature, a.ui-icon-comment[phoneNumber]';
  return !controlNamed('tarnqrcode') && drawn.querySelector(places) ? devices().catch(console.error) : undefined;
}

export const extrasReady = (page: HTMLElement): Promise<unknown> | undefined => load(wanted(EXTRAS, page))?.catch(console.error);

/** For page scripts, also those in files of their own, whose needs no markup tells: what phones do comes with the first call. */
const later =
  (name: 'makeAPhoneCall' | 'sendAMessage') =>
  (...given: [number: string, message: string, done?: () => void]): void =>
    void devices().then(({ calls }) => calls[name](...given), tellMissing);
const callOutByPhoneBook = (): void =>
  kit().changePage(`${baseAddress()}/InnerPages/FormCallout.html`, { transition: 'slideup', role: 'page' });
Object.assign(window, { makeAPhoneCall: later('makeAPhoneCall'), sendAMessage: later('sendAMessage'), callOutByPhoneBook });

/** The same for controls, each call after the one before. What such a call would answer is lost. */
const CALLED: readonly [load: () => Promise<unknown>, ...names: ControlName[]][] = [
  [devices, 'geolocation', 'geomap', 'signature', 'tarnqrcode', 'place', 'scan', 'capture', 'call', 'callout', 'contacts'],
  [() => import('../push/list'), 'msgPush'],
];
const plugins = $.fn as unknown as Record<string, (this: JQuery, ...given: unknown[]) => unknown>;
let turn: Promise<unknown> = Promise.resolve();
for (const [load, ...names] of CALLED) {
  for (const name of names) {
    const late = function (this: JQuery, ...given: unknown[]): void {
      const run = (): unknown => guard(name, this[0], () => plugins[name].apply(this, given), undefined);
      turn = turn.then(() => controlNamed(name) ?? load()).then(run, tellMissing);
    };
    plugins[name] ??= Object.assign(late, { isLate: true, methods: {}, defaults: {} });
  }
}
