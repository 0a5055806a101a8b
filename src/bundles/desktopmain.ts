// The main page of desktop pages.
import { startMainPage } from '../desktop/main';

startMainPage();
