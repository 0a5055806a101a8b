// Asks the phone where it is, and puts a refusal into words.
import { type PositionError, phone } from '../platform/phone';

const UNSUPPORTED = 0;
const REASONS: Record<number, string> = {
  1: 'User denied the request for Geolocation.',
  2: 'Location information is unavailable.',
  3: 'The request to get user location timed out.',
};
const FRESH = { highAccuracy: true, maximumAge: 0, timeout: 15000 };

export type Located = { position: string } | { failure: string };

/** The present position as "latitude,longitude", or why there is none; `unsupported` words a phone without the service. */
export async function locate(unsupported: () => string): Promise<Located> {
  try {
    const { lat, lng } = await phone().position.current(FRESH);
    return { position: `${lat},${lng}` };
  } catch (error) {
    const { code } = error as PositionError;
    return { failure: code === UNSUPPORTED ? unsupported() : (REASONS[code] ?? 'An unknown error occurred.') };
  }
}
