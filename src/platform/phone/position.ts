// Where the phone is. The plug-in asks for the permission that the web view's own position service lacks on a phone.
import type { GeolocationPlugin } from '@capacitor/geolocation';
import { type Bridge, pluginOf, reasonOf } from './bridge';
import type { PositionError, Positions } from './contract';

/**
 * Answers the current position as plain latitude and longitude, from the plug-in or else from the
 * browser's own service. Failures of both leave in one form, a numeric code with a message.
 */
const REFUSED = 1;
const UNAVAILABLE = 2;
const TIME_OUT = 3;

/** The plug-in's own codes end in these numbers. */
const CODES: Record<string, number> = { '0003': REFUSED, '0008': REFUSED, '0009': REFUSED, '0010': TIME_OUT };

/**
 * A numeric code passes unchanged; a text code is looked up by its last four characters.
 * 'OS-PLUG-GLOC-0003' gives 1, while an unlisted or missing code gives 2.
 */
const toError = (error: unknown): PositionError => {
  const { code } = (error ?? {}) as { code?: unknown };
  return { code: typeof code === 'number' ? code : (CODES[`${code}`.slice(-4)] ?? UNAVAILABLE), message: reasonOf(error) };
};

const fromBrowser = (settings: PositionOptions): Promise<GeolocationPosition> =>
  new Promise((done, fail) => {
    // Where the service is missing, the code is 0, which toError keeps because it is a number.
    if (navigator.geolocation) navigator.geolocation.getCurrentPosition(done, fail, settings);
    else fail({ code: 0, message: 'Geolocation is not supported by this browser.' });
  });

export function createPosition(bridge?: Bridge): Positions {
  const plugin = pluginOf<GeolocationPlugin>(bridge, 'Geolocation');
  return {
    async current({ highAccuracy, maximumAge, timeout } = {}) {
      const settings = { enableHighAccuracy: highAccuracy, maximumAge, timeout };
      try {
        const { coords } = plugin ? await plugin.getCurrentPosition(settings) : await fromBrowser(settings);
        return { lat: coords.latitude, lng: coords.longitude };
      } catch (error) {
        throw toError(error);
      }
    },
  };
}
