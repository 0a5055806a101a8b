// The pages of the handler edition: markup and looks are those of the app's own pages.
import { page } from 'vitest/browser';
import '../../app/styles/app.css';
import '../../src/bundles/edition';
import { responsive } from './markup';
import type { Format } from './page';

await page.viewport(1280, 800);

export const edition: Format = { ...responsive, name: 'edition' };
