/*
 * Runs `pageOf` over the same names from three places a list can stand at, and expects an address
 * for pages of this site or of the application server, undefined otherwise. The globals are
 * stubbed before each call and taken away after each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { pageOf } from './page';

afterEach(() => void vi.unstubAllGlobals());

// Where the list stands: on a web server, on Android, on an iPhone, whose pages have no origin.
describe.each(['http://127.0.0.1:8080/app/worklist.html', 'https://app.example.com/main.html', 'capacitor://app.example.com/main.html'])(
  'from %s',
  (page) => {
    beforeEach(() => {
      vi.stubGlobal('window', { location: new URL(page) });
      vi.stubGlobal('webSiteUrl', 'https://erp:8443/site');
    });

    it.each([
      ['sales.new.form', 'sales/new.form.html'],
      ['/PVQ/leave', '/PVQ/leave.html'],
      ['https://erp:8443/site/leave', 'https://erp:8443/site/leave.html'],
      ['https://elsewhere/x', undefined],
      ['http://erp:8443/x', undefined],
      ['https://erp/x', undefined],
      ['//elsewhere/x', undefined],
      ['javascript:alert(1)//x', undefined],
      ['data:text/html,x', undefined],
      ['', undefined],
    ])('an item of the page %j opens %s', (WEBFORM_NAME, address) => expect(pageOf({ WEBFORM_NAME })).toBe(address));

    it('no sign that browsers take for a slash leads elsewhere', () => {
      const address = pageOf({ WEBFORM_NAME: '/\\elsewhere/x' });
      // Under http and https `URL` reads the backslash as a slash, which makes "elsewhere" the
      // host. Under capacitor it stays a plain character of the path.
      expect(address && new URL(address, page).host).toBe(page.startsWith('http') ? undefined : 'app.example.com');
    });
  },
);

it('a client has its own page behind its own sign', () => {
  vi.stubGlobal('window', { location: new URL('http://127.0.0.1/') });
  const item = { FORM_NAME: 'm:A.b.c', WEBFORM_NAME: 'X.y' };
  // The sign is compared with its case: "M:" does not match "m:A.b.c", so WEBFORM_NAME decides.
  expect(['m:', 'M:', undefined].map((sign) => pageOf(item, sign))).toEqual(['A/b.c.html', 'X/y.html', 'X/y.html']);
});
