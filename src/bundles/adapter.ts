// What the app's own pages load over the core: the data handler's protocol and its error display.
import $ from 'jquery';
import '../core/adapter/handlers';
import '../core/adapter/formats';
import '../core/adapter/errors';
import '../core/adapter/endpoint';
import '../core/adapter/grid';
import '../core/adapter/home';
import '../kit/beside/app';
import '../controls/call/messageLink';
import '../controls/msgPush';
import { startAdapter } from '../core/adapter/start';
import { keepPages } from '../kit/logonOver';

keepPages(async () => (await import('../settings/logon/password')).askPassword);
$(startAdapter);
