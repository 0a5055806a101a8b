// The pages of the handler edition: markup and looks are those of the app's own pages.
import '../../src/bundles/edition';
import { responsive } from './markup';
import type { Format } from './page';

export const edition: Format = { ...responsive, name: 'edition' };
