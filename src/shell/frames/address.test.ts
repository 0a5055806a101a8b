/*
 * Checks which way of opening openingOf picks for an address, with the same answers expected from
 * each of the three places where the main page can live.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { openingOf } from './address';

afterEach(() => void vi.unstubAllGlobals());

// Where the app's pages live: on a web server, on Android, on an iPhone.
describe.each(['http://127.0.0.1:8080/main.html', 'https://app.erp.example.com/main.html', 'capacitor://app.erp.example.com/main.html'])(
  'from %s',
  (page) => {
    it.each([
      ['PVQ/orders.html', 'frame'],
      ['../PVQ/orders.html?p=1#a', 'frame'],
      ['//erp.example.com/a', 'frame'],
      ['https://erp.example.com/a', 'frame'],
      ['HTTP://erp.example.com/a', 'frame'],
      ['https://erp.example.com/?inappbrowser=true', 'browser'],
      ['PVQ/.html', 'notice'],
      ['app:com.maps;maps:', 'app'],
      ['javascript:top.x=1', 'nothing'],
      [' java\nscript:top.x=1', 'nothing'],
      ['data:text/html,x', 'nothing'],
      ['blob:x', 'nothing'],
      ['file:///etc/hosts', 'nothing'],
      ['https://', 'nothing'],
    ])('the address %j opens: %s', (address, opening) => {
      // openingOf reads no location itself; the stub is there for the page address check beneath
      // it. A URL object offers the same parts as a real location, such as href, protocol and
      // host.
      vi.stubGlobal('window', { location: new URL(page) });
      expect(openingOf(address)).toBe(opening);
    });
  },
);
