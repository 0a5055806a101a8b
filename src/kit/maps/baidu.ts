/*
 * Serves the vendor contract through the BMap global: a fixed map that can be drawn again,
 * addresses in both directions and the position of the device.
 */
import { type Address, MAXIMUM_AGE, outside, type Position, type Vendor } from './vendor';

const kit = () => outside('BMap');
const SUCCESS = 0;

export const baidu: Vendor = {
  isHere: () => !!kit(),
  delay: 500,
  draw(element, { position, level, title }, drawn) {
    const { Map: VendorMap, Point, Marker } = kit();
    // A map kept from an earlier draw still carries its old marker, hence the clearing of overlays
    // before the new one is added.
    const map = drawn ?? new VendorMap(element);
    const point = new Point(position.lng, position.lat);
    map.centerAndZoom(point, level);
    map.clearOverlays();
    const marker = new Marker(point);
    marker.setTitle(title);
    map.addOverlay(marker);
    map.disableDragging();
    return map;
  },
  find(address, city, answer) {
    new (kit().Geocoder)().getPoint(encodeURIComponent(address), (point?: Position) => answer(point ?? undefined), city);
  },
  locate(answer) {
    const service = new (kit().Geolocation)();
    const settings = { enableHighAccuracy: true, maximumAge: MAXIMUM_AGE };
    service.getCurrentPosition((result?: { point: Position }) => {
      // A result counts only with the status for success, which is the page's own constant or,
      // where that is absent, 0.
      answer(service.getStatus() === (outside('BMAP_STATUS_SUCCESS') ?? SUCCESS) ? result?.point : undefined);
    }, settings);
  },
  describe({ lat, lng }, answer) {
    const { Geocoder, Point } = kit();
    new Geocoder().getLocation(new Point(lng, lat), (found?: Address) => answer(found ?? undefined));
  },
};
