/*
 * Serves the vendor contract through qq.maps. The geocoder takes its callbacks when it is
 * constructed, and an error there becomes an empty answer.
 */
import { setting } from '../../platform/settings';
import { outside, type Position, type Vendor } from './vendor';

const kit = () => outside('qq')?.maps;
/**
 * The caller sets no time limit of its own on `locate`, so this one, handed to the vendor, is what
 * bounds the wait.
 */
const TIMEOUT = 9000;

interface Found {
  detail: { location: { lat: number | (() => number); lng: number | (() => number) }; address?: string };
}

export const REFERER = 'OrvoCloud';

export const qq: Vendor = {
  isHere: () => !!kit()?.Map,
  delay: 0,
  draw(element, { position, level, title }) {
    const { Map: VendorMap, LatLng, Marker } = kit();
    const center = new LatLng(position.lat, position.lng);
    const hidden = { mapTypeControl: false, zoomControl: false, scaleControl: false, panControl: false };
    const map = new VendorMap(element, { center, zoom: level, draggable: false, scrollwheel: false, ...hidden });
    new Marker({ map, position: center, title });
  },
  find(address, _city, answer) {
    const complete = ({ detail }: Found): void => answer(detail.location as Position);
    new (kit().Geocoder)({ complete, error: () => answer() }).getLocation(address);
  },
  locate(answer) {
    const { Geolocation } = kit();
    // Geolocation comes with a second script, so it can be absent while maps work. The answer is
    // then empty at once, and the phone is not asked, because this vendor has a `locate`.
    if (!Geolocation) answer();
    else
      new Geolocation(setting('MAP_KEY'), REFERER).getLocation(
        ({ lat, lng }: Position) => answer({ lat, lng }),
        () => answer(),
        { timeout: TIMEOUT },
      );
  },
  describe({ lat, lng }, answer) {
    const { Geocoder, LatLng } = kit();
    const complete = ({ detail }: Found): void => answer({ address: detail.address ?? '' });
    new Geocoder({ complete, error: () => answer() }).getAddress(new LatLng(lat, lng));
  },
};
