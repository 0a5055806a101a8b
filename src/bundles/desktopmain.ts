// The main page of desktop pages. Its tabs reach the phone's services through it.
import '../kit/desktop/tree';
import '../platform/phone';
import { startMainPage } from '../desktop/main';

startMainPage();
