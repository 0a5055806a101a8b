// The time-out page.
import { startTimeOutPage } from '../shell/timeout/page';

startTimeOutPage();
