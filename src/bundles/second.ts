// The behaviour of the second page kit, in which the application server's own look is written.
import 'fomantic-ui-css/components/transition.js';
import 'fomantic-ui-css/components/dimmer.js';
import 'fomantic-ui-css/components/modal.js';
import 'fomantic-ui-css/components/tab.js';
