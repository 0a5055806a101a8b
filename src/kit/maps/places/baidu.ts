/*
 * Lets the user choose a place near by on a BMap map. lookAround asks the web service for the
 * address and the places around a position, and its result is the middle that `open` draws. From
 * then on `shown` holds the current list, which a search by text replaces together with its
 * markers. A press on a marker is wired up by `mark`; one on the map itself goes to `pressed` once
 * the geocoder has named the point.
 */
import { escapeText } from '../../../data/markup';
import { outside, type Position } from '../vendor';
import { FAR, LEVEL, type Middle, type Place, type PlaceVendor } from './place';

const kit = () => outside('BMap');
const SERVICE = 'https://api.map.baidu.com/geocoder/v2/';
const SUCCESS = 0;

interface Described {
  status: number;
  message?: string;
  result: {
    formatted_address: string;
    location: Position;
    pois?: { name: string; addr: string; point: { x: number; y: number } }[];
  };
}

/**
 * Gives every request a callback name of its own, placesAround1, then placesAround2, so that
 * overlapping answers cannot settle each other's promise.
 */
let asked = 0;

/** The service answers as a script that calls a function of the page. */
function ask(query: string): Promise<Described> {
  const name = `placesAround${++asked}`;
  const page = window as unknown as Record<string, unknown>;
  const script = document.createElement('script');
  const answer = new Promise<Described>((done, fail) => {
    // The function must be on the window before the script is appended, since the script calls it
    // by name when it runs.
    page[name] = done;
    script.onerror = () => fail(new Error('The map service cannot be reached.'));
    script.src = `${SERVICE}?${query}&callback=${name}`;
    document.head.append(script);
  });
  // Runs after success and failure alike, so neither the function nor the script element stays on
  // the page.
  return answer.finally(() => {
    delete page[name];
    script.remove();
  });
}

/** The page's own key. */
const keyHere = (): string => (document.getElementById('_BAIDUAK') as HTMLInputElement | null)?.value ?? '';

/** Phones count their degrees otherwise than this vendor, whose service turns them into its own. */
async function lookAround({ lat, lng }: Position): Promise<Middle> {
  const { status, message, result } = await ask(`ak=${keyHere()}&location=${lat},${lng}&output=json&pois=1&coordtype=wgs84ll`);
  // Status 5 with the message "denied" reads "5: denied"; without a message only the number is
  // left.
  if (status !== SUCCESS) throw new Error([status, message].filter((part) => part !== undefined).join(': '));
  const places = (result.pois ?? []).map((record) => {
    const { name, addr, point } = record;
    // In this answer x is the longitude and y the latitude.
    return { name, address: addr, position: { lat: point.y, lng: point.x }, record };
  });
  return { position: result.location, title: result.formatted_address, places };
}

interface Found {
  getCurrentNumPois(): number;
  getPoi(at: number): { title: string; address: string; point: Position };
}

export const baiduPlaces: PlaceVendor = {
  isHere: () => !!kit()?.Map,
  lookAround,
  open(element, { position, title, places = [] }, mark, pressed) {
    const { Map: VendorMap, Point, Marker, Label, Size, Circle, Geocoder, LocalSearch } = kit();
    const pointOf = ({ lat, lng }: Position) => new Point(lng, lat);
    const middle = pointOf(position);
    const map = new VendorMap(element);
    map.centerAndZoom(middle, LEVEL);
    map.enableDragging();
    const own = new Marker(middle);
    own.setLabel(new Label(escapeText(title), { offset: new Size(20, -10) }));
    map.addOverlay(own);
    map.addEventListener('click', ({ point }: { point: Position }) => {
      const { lat, lng } = point;
      new Geocoder().getLocation(point, (found?: { address: string }) => {
        // A point for which the geocoder finds no address is not offered as a place.
        if (found) pressed({ name: found.address, address: '', position: { lat, lng } });
      });
    });

    const show = ({ name, position }: Place): void => {
      const marker = new Marker(pointOf(position));
      mark({ marker, map, content: name });
      map.addOverlay(marker);
    };
    const search = (text: string): Promise<readonly Place[]> =>
      new Promise((done) => {
        // `service` is declared further down; that works because the search, and with it this
        // callback, starts after the assignment.
        const onSearchComplete = (found?: Found): void => {
          const isFound = service.getStatus() === (outside('BMAP_STATUS_SUCCESS') ?? SUCCESS);
          // Three results ask getPoi for 0, 1 and 2. A failed search has length 0, so the promise
          // still settles, with an empty list.
          const all = Array.from({ length: isFound ? (found?.getCurrentNumPois() ?? 0) : 0 }, (_, at) => found?.getPoi(at));
          done(all.flatMap((one) => (one ? { name: one.title, address: one.address, position: one.point, record: one } : [])));
        };
        const service = new LocalSearch(map, { pageCapacity: 10, onSearchComplete });
        service.searchNearby(text, middle, FAR);
      });
    let shown = places;
    shown.forEach(show);
    return {
      async find(text) {
        if (!text) return shown;
        map.clearOverlays();
        const look = { fillColor: 'blue', strokeWeight: 1, fillOpacity: 0.3, strokeOpacity: 0.3 };
        // The circle has the same radius as the search, 1000 metres, so it shows the area that was
        // looked through.
        map.addOverlay(new Circle(middle, FAR, look));
        shown = await search(text);
        shown.forEach(show);
        return shown;
      },
    };
  },
};
