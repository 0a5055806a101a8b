// The in-app browser page, over the core and its adapter.
import { startBrowserPage } from '../shell/browser/page';

startBrowserPage();
