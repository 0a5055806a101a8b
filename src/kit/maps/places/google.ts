/*
 * Offers the choice of a place near by through google.maps and its places library. lookAround asks
 * nobody and returns the position with a fixed title, so the places come from `find`. Its answers
 * replace the markers of the search before.
 */
import { outside } from '../vendor';
import { FAR, LEVEL, NEAR, type Place, type PlaceVendor } from './place';

const kit = () => outside('google')?.maps;

interface Result {
  name: string;
  vicinity?: string;
  geometry: { location: { lat(): number; lng(): number } };
}

const placeOf = (record: Result): Place => {
  const { name, vicinity = '', geometry } = record;
  return { name, address: vicinity, position: { lat: geometry.location.lat(), lng: geometry.location.lng() }, record };
};

export const googlePlaces: PlaceVendor = {
  // The places library is an optional part of the vendor's script, so a page can have maps without
  // it.
  isHere: () => !!kit()?.Map && !!kit().places,
  lookAround: async (position) => ({ position, title: 'You are here!' }),
  open(element, { position, title }, mark) {
    const { Map: VendorMap, Marker, NavigationControlStyle, places } = kit();
    const small = { navigationControlOptions: { style: NavigationControlStyle?.SMALL }, mapTypeControl: false, streetViewControl: false };
    const map = new VendorMap(element, { center: position, zoom: LEVEL, ...small });
    new Marker({ map, position, title });
    const service = new places.PlacesService(map);
    let markers: { setMap(map: null): void }[] = [];

    const show = ({ name, geometry: { location } }: Result): (typeof markers)[number] => {
      const marker = new Marker({ map, position: location, title: name });
      // A press reads this position rather than asking the marker; its lat and lng are methods,
      // which whenPressed calls.
      mark({ marker, map, content: name, position: location });
      return marker;
    };
    return {
      find: (text) =>
        new Promise((done) => {
          // Without a text the radius is 100 metres; with "cafe" it is 1000, and the word goes
          // along as the keyword.
          const request = { location: position, radius: text === undefined ? NEAR : FAR, ...(text && { keyword: text }) };
          service.nearbySearch(request, (results: Result[] | null, status: string) => {
            // Any status but OK counts as an empty list, so the old markers still go and the
            // promise settles.
            const found = status === 'OK' ? (results ?? []) : [];
            for (const marker of markers) marker.setMap(null);
            markers = found.map(show);
            done(found.map(placeOf));
          });
        }),
    };
  },
};
