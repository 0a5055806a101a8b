// Comes last on pages of the handler edition with maps or places, also where only a page's own formatter writes them.
import { loadVendorScript } from '../kit/maps/script';

loadVendorScript();
