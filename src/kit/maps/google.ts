/*
 * Draws maps and finds addresses with the google.maps script, but describes a position by a web
 * request of its own. It has no `locate`, so the service that uses the vendors asks the phone for
 * the position instead.
 */
import { setting } from '../../platform/settings';
import { outside, type Vendor } from './vendor';

const kit = () => outside('google')?.maps;
export const HOST = 'https://maps.googleapis.com';
const WAIT = 500;

interface Result {
  geometry: { location: { lat(): number; lng(): number } };
}

interface Described {
  status: string;
  results: { formatted_address: string }[];
}

/** Another firm's address: no cookie of ours goes there. */
async function describe(lat: number, lng: number): Promise<{ address: string } | undefined> {
  const query = `?&key=${encodeURIComponent(setting('MAP_KEY') ?? '')}&latlng=${lat},${lng}&sensor=true`;
  const answer = await fetch(`${HOST}/maps/api/geocode/json${query}`, { method: 'POST', credentials: 'omit' });
  const { status, results } = (await answer.json()) as Described;
  return status === 'OK' && results.length ? { address: results[0].formatted_address } : undefined;
}

export const google: Vendor = {
  isHere: () => !!outside('google'),
  delay: WAIT,
  draw(element, { position, level, title }) {
    // isHere asks only for `google`, so this vendor can be chosen while the map constructor is
    // absent; the title then stands as plain text.
    if (!kit()?.Map) {
      element.textContent = title; // another of the vendor's scripts
      return;
    }
    const { Map: VendorMap, Marker, NavigationControlStyle } = kit();
    const small = { navigationControlOptions: { style: NavigationControlStyle?.SMALL }, streetViewControl: false };
    const map = new VendorMap(element, {
      center: position,
      zoom: level,
      scrollwheel: false,
      draggable: false,
      mapTypeControl: false,
      ...small,
    });
    new Marker({ map, position, title });
  },
  find(address, _city, answer) {
    const step = (results: Result[] | null, status: string): void => {
      const place = status === 'OK' ? results?.[0]?.geometry.location : undefined;
      // The vendor's coordinates are methods, so they are called here to give plain numbers;
      // without a place the answer is undefined.
      answer(place && { lat: place.lat(), lng: place.lng() });
    };
    new (kit().Geocoder)().geocode({ address }, step);
  },
  describe({ lat, lng }, answer) {
    // The request starts 500 milliseconds after the call. A failed fetch or an unreadable body
    // reaches the second handler and ends as an empty answer.
    window.setTimeout(() => describe(lat, lng).then(answer, () => answer()), WAIT);
  },
};
