/*
 * Draws maps and answers place queries through the AMap global, in the shape that Vendor asks for.
 * Lookups by address, by position and of the device all pass through withPlugin, which has the
 * named service loaded on a map before it is constructed. The two geocoder calls share `when`,
 * which turns a status and a result into one found value or nothing.
 */
import { type Answer, outside, type Position, type Vendor } from './vendor';

const kit = () => outside('AMap');

/** The vendor's services work through a map in the element "amap"; a page that has none gets one that nobody sees. */
function withPlugin(name: 'Geocoder' | 'Geolocation', use: (Service: new (options: object) => never) => void): void {
  if (!document.getElementById('amap')) {
    document.body.append(Object.assign(document.createElement('div'), { id: 'amap', hidden: true }));
  }
  // The constructor is read inside the callback, because AMap has no such member until its plugin
  // has loaded.
  new (kit().Map)('amap').plugin([`AMap.${name}`], () => use(kit()[name]));
}

interface Point {
  getLat?(): number;
  getLng?(): number;
  lat?: number;
  lng?: number;
}
/**
 * A plain field goes before the getter. With `??` a latitude of 0 counts as a value, so a point on
 * the equator keeps it.
 */
const positionOf = (point: Point): Position => ({
  lat: Number(point.lat ?? point.getLat?.()),
  lng: Number(point.lng ?? point.getLng?.()),
});

interface Geocoded {
  info: string;
  geocodes?: { location: Point }[];
  regeocode?: { formattedAddress: string };
}

interface Coder {
  getLocation(address: string, step: (status: string, result: Geocoded) => void): void;
  getAddress(point: [number, number], step: (status: string, result: Geocoded) => void): void;
}

/** Hands on what `read` takes from a complete answer. */
const when =
  <T>(answer: Answer<T>, read: (result: Geocoded) => T | undefined) =>
  (status: string, result: Geocoded): void =>
    answer(status === 'complete' && result.info === 'OK' ? read(result) : undefined);

export const amap: Vendor = {
  isHere: () => !!kit(),
  delay: 0,
  draw(element, { position: { lat, lng }, level, title }) {
    const { Map: VendorMap, Marker } = kit();
    // This vendor takes longitude first: lat 39.9 and lng 116.4 become [116.4, 39.9].
    const map = new VendorMap(element, { center: [lng, lat], zoom: level, zoomEnable: false, dragEnable: false });
    new Marker({ map, position: [lng, lat], title });
  },
  find(address, _city, answer) {
    const read = ({ geocodes }: Geocoded): Position | undefined => (geocodes?.[0] ? positionOf(geocodes[0].location) : undefined);
    withPlugin('Geocoder', (Geocoder) => (new Geocoder({}) as Coder).getLocation(address, when(answer, read)));
  },
  locate(answer) {
    withPlugin('Geolocation', (Geolocation) => {
      const service = new Geolocation({ enableHighAccuracy: true }) as { getCurrentPosition(): void };
      const { event } = kit();
      // The answer comes through these events, so both listeners must stand before the request
      // starts.
      event.addListener(service, 'complete', ({ position }: { position: Point }) => answer(positionOf(position)));
      event.addListener(service, 'error', () => answer());
      service.getCurrentPosition();
    });
  },
  describe({ lat, lng }, answer) {
    const read = ({ regeocode }: Geocoded) => (regeocode ? { address: regeocode.formattedAddress } : undefined);
    withPlugin('Geocoder', (Geocoder) => (new Geocoder({}) as Coder).getAddress([lng, lat], when(answer, read)));
  },
};
