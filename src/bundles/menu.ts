// The main page's client; the main page's own scripts come after it.
import '../settings/handlers';
import { installMenuPage } from '../settings/menu/page';

installMenuPage();
