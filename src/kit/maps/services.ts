// Places and addresses, asked of the vendor whose script is on the page.
import { phone } from '../../platform/phone';
import { type Address, type Answer, MAXIMUM_AGE, type Position, type Vendor } from './vendor';

/** Milliseconds after which a vendor has no answer. */
const PATIENCE = 15000;

/** Hands on one answer: none when the vendor's script fails in the middle of a call, or says nothing in time. */
function attempt<T>(call: (answer: Answer<T>) => void, answer: Answer<T>, patience = PATIENCE): void {
  let waits = true;
  const once: Answer<T> = (found) => {
    if (!waits) return;
    waits = false;
    window.clearTimeout(timer);
    answer(found);
  };
  const timer = patience ? window.setTimeout(once, patience) : 0;
  try {
    call(once);
  } catch (error) {
    console.error(error);
    once();
  }
}

/** "25.03, 121.56" as a position; what follows a number in a part is ignored. */
export function getPosition(text: string, answer: Answer<Position>): void {
  const parts = text.split(',').map(Number.parseFloat);
  const [lat, lng] = parts;
  answer(parts.length === 2 && !parts.some(Number.isNaN) ? { lat, lng } : undefined);
}

/** Each family has its own order of vendors: a page may have the scripts of several. */
export function mapsOf(vendors: readonly Vendor[]) {
  const vendorHere = (): Vendor | undefined => vendors.find((vendor) => vendor.isHere());
  return {
    vendorHere,
    getLocation(address: string, city: string | undefined, answer: Answer<Position>): void {
      const vendor = vendorHere();
      if (vendor) attempt((step) => vendor.find(address, city, step), answer);
      else answer();
    },
    getCurrentPosition(answer: Answer<Position>): void {
      const locate = vendorHere()?.locate;
      if (locate)
        attempt(locate, answer, 0); // the user may take time to allow it
      else {
        phone()
          .position.current({ highAccuracy: true, maximumAge: MAXIMUM_AGE })
          .then(answer, () => answer());
      }
    },
    getAddress(lat: number, lng: number, answer: Answer<Address>): void {
      const vendor = vendorHere();
      if (vendor) attempt((step) => vendor.describe({ lat, lng }, step), answer);
      else answer();
    },
  };
}
