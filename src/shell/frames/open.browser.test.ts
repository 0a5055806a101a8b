/*
 * Opens entries through addTab and compares two results: the ordered list of what the outside
 * world was asked for, and what the home area shows afterwards. Phone port, session check, menu
 * and XMLHttpRequest are replaced by fakes that write into one shared list, so the order between
 * them is tested as well. The fakes read network, platform and status when they are used, which
 * lets a test change these after the setup.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import '../../bundles/strings';
import '../handlers';
import type { Phone } from '../../platform/phone';
import { publish } from '../page';
import { addTab } from './open';

/** What happened, in order. */
let events: string[];
let network: string;
let platform: string;
/** How the server answers. */
let status: number;
/**
 * Gives back a function, and the event is written when that one is called, not when note is.
 */
const note = (event: string) => async () => void events.push(event);

beforeEach(() => {
  events = [];
  network = 'wifi';
  platform = 'Android';
  status = 200;
  Object.assign(window, { webSiteUrl: 'https://erp.test/app' });
  const port = {
    network: { type: () => network },
    device: {
      // A getter, because tests set the platform after this object is built; a plain property
      // would stay "Android".
      get platform() {
        return platform;
      },
    },
    dialogs: { alert: (message: string) => note(`alert ${message}`)() },
    browser: { open: (address: string, options: string) => note(`browser ${address} ${options.split('=')[0]}`)() },
    launcher: {
      async launch(target: object) {
        events.push(`launch ${JSON.stringify(target)}`);
        // The event is written before the failure, so a failed launch shows up in the list ahead
        // of its alert.
        if ('uri' in target && target.uri === 'gone:') throw new Error('No app');
      },
    },
  };
  Object.assign(window.top ?? window, { phonePort: () => port as unknown as Phone });
  // Notes whether a frame already stood in the home area when the session was checked. This tells
  // the app's own pages, which do not wait for the check, from other addresses.
  const autoLogon2 = () => void events.push($('#home > iframe').length ? 'session of a page on its way' : 'session');
  publish({ addTab, loadMainMenu: (root) => void events.push(`menu ${root ?? ''}`), autoLogon2 });
  document.body.innerHTML = '<div class="navbar-header"></div><div id="home"><p>tiles</p></div><div class="sidebar-menu"></div>';
  // Records the request's address without everything up to the last "handler", so the expected
  // lists do not depend on the server's path.
  vi.spyOn(XMLHttpRequest.prototype, 'open').mockImplementation(
    (...given: unknown[]) => void events.push(`${given[1]}`.replace(/.*handler/, '')),
  );
  vi.spyOn(XMLHttpRequest.prototype, 'setRequestHeader').mockReturnValue();
  // Answers on the spot with own properties that cover the prototype's getters, and fires no load
  // event. The token holds "$&" because String.replace would read that as a pattern; it has to
  // arrive in the address unchanged.
  vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest) {
    Object.defineProperties(this, {
      status: { value: status },
      responseText: { value: status === 200 ? 'T$&' : '<html><title>No token</title>' },
    });
  });
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  // These two were assigned by hand, so restoring the mocks does not remove them.
  delete (window as { webSiteUrl?: string }).webSiteUrl;
  delete (window.top as { phonePort?: unknown }).phonePort;
});

const TOKEN = '/JqDataHandle.ashx?RemoteName=sManage.USERS';

// "offline" and the platform stand before the address.
test.each([
  ['PVQ/.html', ['alert Construction!'], 'tiles'],
  ['PVQ/orders.html', ['session of a page on its way'], 'own frame PVQ/orders.html'],
  ['about:blank?http', [], 'tiles'],
  ['https://x.test/a', ['session'], 'frame https://x.test/a'],
  ['https://erp.test/a', ['session'], 'own frame https://erp.test/a'],
  ['http://x.test/?ParaToken=&b=ParaToken=', ['session', TOKEN], 'frame http://x.test/?ParaToken=T$&&b=ParaToken='],
  ['HTTP://x.test/?ParaToken=', ['session'], 'frame HTTP://x.test/?ParaToken='],
  [
    'https://x.test/?ParaToken=&inappbrowser=true',
    ['session', TOKEN, 'browser https://x.test/?ParaToken=T$&&inappbrowser=true location'],
    'tiles',
  ],
  ['iOS https://x.test/?inappbrowser=true', ['session', 'browser https://x.test/?inappbrowser=true enableViewportScale'], 'tiles'],
  ['offline https://x.test/?inappbrowser=true', ['session'], 'tiles'],
  ['//x.test/orders.html', ['session'], 'frame //x.test/orders.html'],
  ['offline PVQ/orders.html', ['session of a page on its way'], 'own frame PVQ/orders.html'],
  ['offline http://127.0.0.1:9/orders.html', ['alert Lost Internet connection!'], 'tiles'],
  ['app:com.maps;maps:;x', ['session', 'launch {"packageName":"com.maps"}'], 'tiles'],
  ['app:at-http;maps:', ['session', 'launch {"uri":"at-http"}'], 'tiles'],
  ['iOS app:com.maps;maps:', ['session', 'launch {"uri":"maps:"}'], 'tiles'],
  ['browser app:com.maps;maps:', ['session'], 'tiles'],
  ['app:x?inappbrowser=true', ['session', 'browser app:x?inappbrowser=true location'], 'tiles'],
  ['iOS app:;gone:', ['session', 'launch {"uri":"gone:"}', 'alert Failed to open the app: No app, Please install: Title'], 'tiles'],
  ['javascript:top.x=1', [], 'tiles'],
  ['javascript:top.x=1//inappbrowser=true', [], 'tiles'],
  ['data:text/html,x', [], 'tiles'],
])('the address %s', async (line, expected, shown) => {
  // Splits off the leading word: "iOS app:;gone:" gives "iOS" and "app:;gone:". Without such a
  // word first is undefined, and the setup's wifi and Android hold.
  const [, first, address] = /^(?:(offline|iOS|browser) )?(.*)$/.exec(line) ?? [];
  if (first === 'offline') network = 'none';
  else if (first) platform = first;
  // The answer is false at once, while session, token and launch follow later; hence the waiting
  // below.
  expect(addTab('menu_1', 'Title', address)).toBe(false);
  await vi.waitFor(() => expect(events).toEqual(expected));
  const frame = $('#home > iframe');
  // Without a frame the text of the home area is compared, and "tiles" means that its content was
  // left alone.
  expect(frame.length ? `${frame.attr('allow') ? 'own frame' : 'frame'} ${frame.attr('src')}` : $('#home').text()).toBe(shown);
});

test('a link whose token can not be had opens without it, and the reason is told', async () => {
  // For any status but 200 the fake server sends an HTML page, whose title is expected as the
  // alert's message.
  status = 500;
  addTab('menu_1', 'Title', 'https://x.test/?ParaToken=');
  await vi.waitFor(() => expect(events).toEqual(['session', TOKEN, 'alert No token']));
  expect($('#home > iframe').attr('src')).toBe('https://x.test/?ParaToken=');
});

test('the back arrow leads to the folder that holds the entry; the second page takes the place of the first', () => {
  const arrow = () => $('.header-icon-1').trigger('click');
  // menu_1 stands at the top level, menu_2 in the submenu of folder F. The arrow therefore asks
  // for the menu without a root first, noted as "menu " with nothing after it, and then for F.
  $('.sidebar-menu').html('<a name="#menu_1"></a><div id="F"><a></a><div class="submenu"><a name="#menu_2"></a></div></div>');
  localStorage.setItem('onBackKeyDown', 'root');
  addTab('menu_1', 'One', 'one.html');
  arrow();
  expect(localStorage.getItem('onBackKeyDown')).toBe('root');
  addTab('menu_2', 'Two', 'two.html');
  arrow();
  expect(localStorage.getItem('onBackKeyDown')).toBe('F');
  expect(events.filter((event) => event.startsWith('menu'))).toEqual(['menu ', 'menu F']);
  // Until the frame's load event a second element stands beside it. The event is triggered by
  // hand, and afterwards the frame of the second page has to be the only content.
  expect($('#home').children().length).toBe(2);
  $('#home > iframe').trigger('load');
  expect($('#home').html()).toMatch(/^<iframe[^>]* src="two.html"><\/iframe>$/);
  addTab('cards_x', 'Card', 'card.html'); // unknown to the side menu: the arrow stays
  expect($('.header-icon-1').length).toBe(1);
});
