/*
 * Drives the installed globals against a real document: a test picks the page by its address, puts
 * elements into the body, calls `setLocale` or `setUiText` and reads what was filled in. Address,
 * body, remembered tag and the global `locale` outlive a test, so they are set back around each
 * one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installStrings } from './language';
import { standardEdition } from './tables';

const address = window.location.href;
/**
 * A page name in the query is enough, since the whole address is searched; nothing is loaded.
 */
const openAs = (page: string) => history.replaceState(null, '', `?as=${page}`);

beforeEach(() => {
  localStorage.removeItem('langCode');
  installStrings(standardEdition);
});

afterEach(() => {
  history.replaceState(null, '', address);
  document.body.innerHTML = '';
  localStorage.removeItem('langCode');
});

test('a choice lasts for the page, and its tag is remembered', () => {
  expect(locale.ok).toBe('OK ');
  window.setLocale('zh-cn');
  expect(locale.ok).toBe('确定');
  window.setLocale('en-us');
  // No prefix of this edition fits "en-us": the tag is stored, yet the table in force stays.
  expect(locale.ok).toBe('确定');
  expect(localStorage.getItem('langCode')).toBe('en-us');
});

test.each(['index.html', '/logon'])('%s without a remembered tag gets its texts, and nothing is remembered', (page) => {
  const set = vi.spyOn(Storage.prototype, 'setItem');
  openAs(page);
  document.body.innerHTML = `<form id="logon"><h1 name="logon"></h1><label for="user"></label><input id="user"></form>`;
  window.setLocale('');
  expect(document.title).toBe('Logon');
  expect(document.querySelector('h1')?.textContent).toBe('Logon ');
  expect(document.querySelector('label')?.textContent).toBe('User ');
  expect(set).not.toHaveBeenCalled();
  set.mockRestore();
});

test('the first page name that the address contains decides', () => {
  document.body.innerHTML = '<b name="Favorite"></b><button name="Continue"></button><p class="description"></p>';
  const text = (selector: string) => document.querySelector(selector)?.textContent;
  openAs('main.html&from=index.html');
  // "index.html" stands before "main.html" in the list, so its later place in the address doesn't
  // matter.
  window.setLocale('zh-hant');
  expect([document.title, text('b')]).toEqual(['登入', '']);
  openAs('main.html');
  window.setUiText();
  expect([document.title, text('b'), text('button')]).toEqual(['主頁', '常用功能', '']);
  openAs('timeout.html');
  window.setUiText();
  const blanks = '\u00a0'.repeat(4);
  expect([document.title, text('button'), text('p')]).toEqual(['連線逾時', `${blanks}繼續${blanks}`, '連線逾時']);
});
