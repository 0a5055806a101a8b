// Markers by which users choose a place: a press on one keeps what the field is to hold, and shows what is there.
import { escapeText } from '../../data/markup';
import { outside, type Position } from './vendor';

/** The vendors' own objects. */
interface Marker {
  addListener?(event: 'click', pressed: () => void): void;
  addEventListener?(event: 'click', pressed: () => void): void;
  getPosition(): Position;
}
interface VendorMap {
  openInfoWindow(bubble: object, at: Position): void;
}
export interface Marked {
  marker: Marker;
  map: VendorMap;
  /** The name of the place. */
  content: string;
  /** Where it is, for the first vendor. */
  position?: { lat: number | (() => number); lng: number | (() => number) };
}
export interface Bubble extends Pick<Marked, 'map' | 'content'> {
  p: Marker;
}

const numberOf = (degrees: number | (() => number)): number => (typeof degrees === 'function' ? degrees() : degrees);

/** The first vendor's map has one window for all markers: the page's own, if it has one. */
function openShared({ map, marker, content }: Marked): void {
  const page = window as unknown as { infowindow?: { setContent(content: Node): void; open(map: object, marker: object): void } };
  page.infowindow ??= new (outside('google').maps.InfoWindow)();
  page.infowindow?.setContent(document.createTextNode(content));
  page.infowindow?.open(map, marker);
}

/** The same for the second vendor. */
export function openInfoWindow({ map, content, p }: Bubble): void {
  const { InfoWindow } = outside('BMap');
  map.openInfoWindow(new InfoWindow('', { width: 100, height: 40, title: escapeText(content) }), p.getPosition());
}

/** `chosen` gets the place by its name and as "longitude,latitude"; `show` opens the second vendor's window. */
export function whenPressed(marked: Marked, chosen: (name: string, position: string) => void, show: (bubble: Bubble) => void): void {
  const { marker, map, content } = marked;
  const pressed = (): void => {
    const { lat, lng } = marked.position ?? marker.getPosition();
    chosen(content, `${numberOf(lng)},${numberOf(lat)}`);
    if (marker.addListener) openShared(marked);
    else show({ map, content, p: marker });
  };
  if (marker.addListener) marker.addListener('click', pressed);
  else marker.addEventListener?.('click', pressed);
}
