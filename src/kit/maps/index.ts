// Maps and places by the vendor whose script is on the page, whatever the settings name.
import { phone } from '../../platform/phone';
import { amap } from './amap';
import { baidu } from './baidu';
import { google } from './google';
import { qq } from './qq';
import { type Address, type Answer, MAXIMUM_AGE, type Position, type Vendor } from './vendor';

export type { Address, Answer, MapView, Position, Vendor } from './vendor';

const VENDORS = [baidu, qq, amap, google];
export const vendorHere = (): Vendor | undefined => VENDORS.find((vendor) => vendor.isHere());

/** A vendor's script that fails in the middle of a call gives no answer. */
function attempt<T>(call: (answer: Answer<T>) => void, answer: Answer<T>): void {
  try {
    call(answer);
  } catch (error) {
    console.error(error);
    answer();
  }
}

/** "25.03, 121.56" as a position; what follows a number in a part is ignored. */
export function getPosition(text: string, answer: Answer<Position>): void {
  const parts = text.split(',').map(Number.parseFloat);
  const [lat, lng] = parts;
  answer(parts.length === 2 && !parts.some(Number.isNaN) ? { lat, lng } : undefined);
}

export function getLocation(address: string, city: string | undefined, answer: Answer<Position>): void {
  const vendor = vendorHere();
  if (vendor) attempt((step) => vendor.find(address, city, step), answer);
  else answer();
}

export function getCurrentPosition(answer: Answer<Position>): void {
  const locate = vendorHere()?.locate;
  if (locate) attempt(locate, answer);
  else {
    phone()
      .position.current({ highAccuracy: true, maximumAge: MAXIMUM_AGE })
      .then(answer, () => answer());
  }
}

export function getAddress(lat: number, lng: number, answer: Answer<Address>): void {
  const vendor = vendorHere();
  if (vendor) attempt((step) => vendor.describe({ lat, lng }, step), answer);
  else answer();
}
