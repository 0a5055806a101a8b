// Loaded last by pages with maps or places, and by pages whose grids have cells of the format "map".
import '../controls/geomap';
import '../controls/place';
import { loadVendorScript } from '../kit/maps/script';

loadVendorScript();
