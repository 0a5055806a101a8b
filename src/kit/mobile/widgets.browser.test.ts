import $ from 'jquery';
import { afterEach, beforeEach, expect, it } from 'vitest';
import '../../../app/styles/mobile.css';
import { disable, enable, enhance, refresh, showLoading, widgetOf } from '.';

let root: HTMLElement;
const one = <E extends HTMLElement>(selector: string): E => $(root).find<E>(selector)[0];
const seen = (selector: string): string[] =>
  $(root)
    .find(selector)
    .filter(':visible')
    .get()
    .map(({ textContent }) => textContent ?? '');

beforeEach(() => {
  root = $('<div></div>').appendTo(document.body)[0];
});
afterEach(() => root.remove());

const ALL = `<a class="ok" data-role="button">OK</a><a id="plain">Plain</a>
  <label for="city">City</label><select id="city"><option></option><option value="O'Brien &quot;1&quot;">O'Brien</option></select>
  <label for="on">Active</label><select id="on" data-role="slider"><option value="N">Off</option><option value="Y">On</option></select>
  <input id="rate" type="range" value="15"><textarea></textarea><input type="hidden" id="hidden">
  <fieldset data-role="controlgroup"><input type="checkbox" id="c"><label for="c">Tools</label></fieldset>
  <ul data-role="listview" data-filter="true" data-split-icon="delete"><li><a href="#x">Message</a><a>Delete</a></li></ul>
  <table data-role="table"><thead><tr><th class="commandheader"></th><th>City</th></tr></thead><tbody><tr><td></td><td>Ulm</td></tr></tbody></table>
  <input type="checkbox" data-role="none" id="none">`;

it('makes widgets where they stand, and making them twice changes nothing', () => {
  root.innerHTML = ALL;
  const places = [...root.querySelectorAll('*')].map((element) => [element, element.parentElement]);
  enhance(root);
  const markup = root.innerHTML;
  enhance(root);
  expect(root.innerHTML).toBe(markup);
  expect(places.filter(([element, parent]) => element?.parentElement !== parent)).toEqual([]);
  const kinds = ['.ok', '#plain', '#city', '#on', '#rate', 'textarea', '#hidden', '#c', 'ul', 'table', '#none'].map((at) =>
    widgetOf(one(at)),
  );
  expect(kinds).toEqual(['button', undefined, 'select', 'switch', 'slider', 'text', undefined, 'check', 'list', 'table', undefined]);
  expect(one('tbody td:last-child').dataset.title).toBe('City');
});

it('shows what a field says, keeps values with quotes, and leaves other fields alone', () => {
  root.innerHTML = ALL;
  enhance(root);
  const city = one<HTMLSelectElement>('#city');
  city.value = 'O\'Brien "1"';
  refresh(city);
  disable(city);
  expect([city.value, city.disabled, one<HTMLSelectElement>('#on').disabled]).toEqual(['O\'Brien "1"', true, false]);

  const list = one<HTMLSelectElement>('#on');
  const shown = one<HTMLButtonElement>('.ui-switch');
  const state = () => [list.value, shown.textContent, shown.getAttribute('aria-checked')];
  let changes = 0;
  list.onchange = () => {
    changes += 1;
  };
  shown.click();
  expect(state()).toEqual(['Y', 'On', 'true']);
  one('[for="on"]').click();
  expect(state()).toEqual(['N', 'Off', 'false']);
  list.value = 'Y';
  refresh(list);
  disable(list);
  shown.click();
  expect(state()).toEqual(['Y', 'On', 'true']);
  enable(list);
  expect([shown.disabled, changes]).toEqual([false, 2]);
});

it('filters entries; a title goes with the last of its own', () => {
  root.innerHTML = `<ul data-role="listview" data-filter="true"><li data-role="list-divider">Sales</li><li><a>Orders</a></li>
    <li data-role="list-divider">倉庫</li><li><a>Products</a></li><li><a>產品</a></li></ul>`;
  enhance(root);
  const field = one<HTMLInputElement>('.ui-input-search input');
  const type = (words: string): string[] => {
    field.value = words;
    field.dispatchEvent(new Event('input', { bubbles: true }));
    return seen('li');
  };
  expect(type(' ORD')).toEqual(['Sales', 'Orders']);
  expect(type('產')).toEqual(['倉庫', '產品']);
  $('<li><a>產地</a></li>').appendTo(one('ul'));
  refresh(one('ul'));
  expect(seen('li')).toEqual(['倉庫', '產品', '產地']);
  expect(type('')).toHaveLength(6);
});

it('says that something is on its way until the last has ended, and not to whoever comes back', () => {
  const box = () =>
    $('.ui-loading')
      .map((_, { textContent, className }) => `${textContent} ${className.includes('is-blocking')}`)
      .get();
  const saved = showLoading({ text: 'Saving', isBlocking: true });
  const read = showLoading({ text: 'Loading' });
  expect(box()).toEqual(['Loading true']);
  saved();
  saved();
  expect(box()).toEqual(['Loading false']);
  read();
  expect(box()).toEqual([]);
  showLoading();
  window.dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
  expect(box()).toEqual([]);
});
