// Maps and places by the vendor whose script is on the page, whatever the settings name.
import { amap } from './amap';
import { baidu } from './baidu';
import { google } from './google';
import { qq } from './qq';
import { mapsOf } from './services';

export { getPosition } from './services';
export type { Address, Answer, MapView, Position, Vendor } from './vendor';

export const { vendorHere, getLocation, getCurrentPosition, getAddress } = mapsOf([baidu, qq, amap, google]);
