/*
 * Puts rotators into the page next to the elements that they fill, runs slide and looks at what
 * these elements hold afterwards. The variable where is what narrow hands to a read as its
 * condition, so a test changes the next read by setting it before calling slide. The reset and the
 * renamed product come before each test, and expected names build on them.
 */
import $ from 'jquery';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { answered, hold, release, tell } from '../../../test/support/tell';
import { call } from '../control/registry';
import './rotator';

const products = "remoteName:'sBasic.Products',tableName:'Products',fieldName:'ProductName',onBeforeLoad:narrow";

/**
 * The place of a string gives the tile's number: the first one feeds Menu0. The condition 1=0 from
 * the markup would find no rows, and narrow replaces it.
 */
function show(...options: string[]): void {
  const rotator = (more: string, at: number): string =>
    `<p id="Menu${at}">old</p><i class="tarn-rotator" tarnic-options="menuID:${at},${products},whereString:'1=0'${more}"></i>`;
  document.body.innerHTML = options.map(rotator).join('');
  call('rotator', $('.tarn-rotator'), 'slide');
}

/**
 * Pictures are known by their src, texts have none.
 */
const items = (at: number): string[] =>
  $(`#Menu${at} > *`)
    .get()
    .map((item) => item.getAttribute('src') ?? item.textContent);

let where: string;
beforeEach(async () => {
  await tell('reset', { user: 'demo' });
  await tell('query', { sql: "UPDATE Products SET ProductName = 'a & b.png' WHERE ProductID = 1" });
  where = 'ProductID < 3';
  Object.assign(window, { narrow: (options: { whereString: string }) => Object.assign(options, { whereString: where }) });
});
afterEach(() => {
  document.body.textContent = '';
});

test('every rotator fills its own tile, with texts or with pictures', async () => {
  // The third has no imageFolder, so its answer is dropped and "old" stays; the fourth type has no
  // entry in ITEMS, which empties the tile.
  show(",rotatorType:'text'", ",rotatorType:'image',imageFolder:'/pics'", ",rotatorType:'image'", ",rotatorType:'other'");
  await vi.waitFor(() => expect([1, 2].map((at) => items(at - 1).length)).toEqual([2, 2]));
  // Without waiting for all four answers, "old" in Menu2 would prove nothing.
  await answered('sBasic.Products', 4);
  expect(items(0)[0]).toBe('a & b.png');
  expect(items(1)[0]).toMatch(/\/pics\/a%20%26%20b\.png$/);
  expect([$('#Menu0 .is-shown').text(), $('#Menu2').text(), $('#Menu3').text()]).toEqual(['a & b.png', 'old', '']);
});

test('a tile keeps what it has when a read fails, and takes no answer that is older than it', async () => {
  await tell('next', { match: 'sBasic.Products', title: 'No' });
  show(",rotatorType:'text'");
  await answered('sBasic.Products');
  expect($('#Menu0').text()).toBe('old');
  // Holds back the first slide by its condition; the second asks with another one and overtakes
  // it.
  await hold('ProductID < 3');
  call('rotator', $('.tarn-rotator'), 'slide');
  where = 'ProductID = 1';
  call('rotator', $('.tarn-rotator'), 'slide');
  await vi.waitFor(() => expect(items(0)).toEqual(['a & b.png']));
  await release();
  // Three reads: the refused one, the overtaken one and the newest.
  await answered('sBasic.Products', 3);
  expect(items(0)).toEqual(['a & b.png']);
});
