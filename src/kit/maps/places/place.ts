// What a vendor is asked for when the user chooses a place near by on a map.
import type { Marked } from '../markers';
import type { Position } from '../vendor';

export interface Place {
  name: string;
  address: string;
  position: Position;
  /** All that the vendor tells of it, in his own words. */
  record?: object;
}

/** Where the map begins, and the words at its middle. */
export interface Middle {
  position: Position;
  title: string;
  /** What the vendor has told about it already. */
  places?: readonly Place[];
}

export interface PlaceMap {
  /** Answers the nearest places, or with a text those further away that fit it, and marks them in the place of those before. */
  find(text?: string): Promise<readonly Place[]>;
}

export interface PlaceVendor {
  /** Whether all that it takes is on the page. */
  isHere(): boolean;
  /** Refused with a reason for the user. */
  lookAround(position: Position): Promise<Middle>;
  /** Draws the map into an element that has its size. `mark` makes a marker choosable; `pressed` hears where the user presses the map itself. */
  open(element: HTMLElement, middle: Middle, mark: (marked: Marked) => void, pressed: (place: Place) => void): PlaceMap;
}

/** Metres. */
export const [NEAR, FAR] = [100, 1000];
export const LEVEL = 15;
