import { outside } from '../vendor';
import { FAR, LEVEL, NEAR, type Place, type PlaceVendor } from './place';

const kit = () => outside('google')?.maps;

interface Result {
  name: string;
  vicinity?: string;
  geometry: { location: { lat(): number; lng(): number } };
}

const placeOf = ({ name, vicinity = '', geometry: { location } }: Result): Place => ({
  name,
  address: vicinity,
  position: { lat: location.lat(), lng: location.lng() },
});

/** The vendor takes markup. */
const asContent = (text: string): HTMLElement => Object.assign(document.createElement('div'), { textContent: text });

export const googlePlaces: PlaceVendor = {
  isHere: () => !!kit()?.Map && !!kit().places,
  lookAround: async (position) => ({ position, title: 'You are here!' }),
  open(element, { position, title }, pressed) {
    const { Map: VendorMap, Marker, InfoWindow, NavigationControlStyle, places } = kit();
    const small = { navigationControlOptions: { style: NavigationControlStyle?.SMALL }, mapTypeControl: false, streetViewControl: false };
    const map = new VendorMap(element, { center: position, zoom: LEVEL, ...small });
    new Marker({ map, position, title });
    const service = new places.PlacesService(map);
    const bubble = outside('infowindow') ?? new InfoWindow();
    let markers: { setMap(map: null): void }[] = [];

    const mark = (place: Place): (typeof markers)[number] => {
      const marker = new Marker({ map, position: place.position, title: place.name });
      marker.addListener('click', () => {
        pressed(place);
        bubble.setContent(asContent(place.name));
        bubble.open(map, marker);
      });
      return marker;
    };
    return {
      find: (text) =>
        new Promise((done) => {
          const request = { location: position, radius: text === undefined ? NEAR : FAR, ...(text && { keyword: text }) };
          service.nearbySearch(request, (results: Result[] | null, status: string) => {
            const found = status === 'OK' ? (results ?? []).map(placeOf) : [];
            for (const marker of markers) marker.setMap(null);
            markers = found.map(mark);
            done(found);
          });
        }),
    };
  },
};
