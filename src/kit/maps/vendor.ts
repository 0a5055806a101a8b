// What every map vendor is asked for. The vendors' own scripts are outsiders: only the files beside this one call them.

/** Decimal degrees; latitude north and longitude east are positive. */
export interface Position {
  lat: number;
  lng: number;
}

export interface Address {
  address: string;
  /** The parts of an address that has no text of its own. */
  addressComponents?: Record<string, unknown>;
}

/** Gets the answer once; nothing when there is none. */
export type Answer<T> = (found?: T) => void;

export interface MapView {
  position: Position;
  /** The vendor's zoom level. */
  level?: number;
  /** Shown by the marker. */
  title: string;
}

export interface Vendor {
  /** Whether the vendor's script is on the page. */
  isHere(): boolean;
  /** Milliseconds that the vendor needs before it can draw. */
  delay: number;
  /** Draws a fixed map with one marker; `drawn` is the vendor's map that the element shows already. Answers one to keep, if it can be reused. */
  draw(element: HTMLElement, view: MapView, drawn: unknown): unknown;
  /** Finds an address; `city` narrows the search where the vendor can. */
  find(address: string, city: string | undefined, answer: Answer<Position>): void;
  /** The position of the device; a vendor without it leaves that to the phone. */
  locate?(answer: Answer<Position>): void;
  /** The address of a position. */
  describe(position: Position, answer: Answer<Address>): void;
}

/** The vendor's namespace on the page, if its script has run. */
// biome-ignore lint/suspicious/noExplicitAny: the vendors' scripts come without types
export const outside = (name: string): any => (window as unknown as Record<string, unknown>)[name];

/** A position that the device has kept may be a minute old: the user may have gone on since. */
export const MAXIMUM_AGE = 60_000;
