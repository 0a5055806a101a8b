/*
 * Checks how one row of the server's menu becomes a caption, class words for an icon and an
 * address. Three tables try these helpers alone, and the last test sends nested rows through
 * readMenu, which combines them.
 */
import { expect, test } from 'vitest';
import { addressOf, captionOf, iconOf, readMenu } from './items';

/**
 * Each value differs, so a result shows which member it came from.
 */
const captions = { CAPTION: 'own', CAPTION0: 'English', CAPTION1: '繁體', CAPTION2: '简体' };

// A language without a pattern, such as zh-hk, and an empty caption both fall back to CAPTION.
test.each([
  ['en-us', captions, 'English'],
  ['zh-tw', captions, '繁體'],
  ['zh-hant-hk', captions, '繁體'],
  ['zh-cmn-hans-cn', captions, '简体'],
  ['zh-hk', captions, 'own'],
  ['ja-jp', captions, 'own'],
  ['', captions, 'own'],
  ['en-us', { ...captions, CAPTION0: '' }, 'own'],
  ['zh-cn', {}, ''],
])('caption for "%s" of %j', (language, item, caption) => expect(captionOf(item, language)).toBe(caption));

// The last class pair counts even when it is empty.
test.each([
  ['class=fa fa-user', 'fa fa-user'],
  ['A=1&CLASS=one&Class=two', 'two'],
  ['class=one=more', 'one'],
  ['class=one&class=', ''],
  ['subclass=x', ''],
  ['', ''],
])('icon of "%s"', (ITEMPARAM, icon) => expect(iconOf({ ITEMPARAM })).toBe(icon));

test.each([
  [{ PACKAGE: 'PVQ', FORM: 'orders' }, 'PVQ/orders.html'],
  [{}, '/.html'],
  [{ PACKAGE: null, FORM: null }, '/.html'],
  [{ PACKAGE: 'PVQ', FORM: 'https:///host///path' }, 'https:/host/path'],
  [{ PACKAGE: 'PVQ', FORM: 'approvals' }, 'PVQ/approvals.html'],
  [{ FORM: 'app:com.maps;maps:///x' }, 'app:com.maps;maps:/x'],
])('address of %j', (item, address) => expect(addressOf(item)).toBe(address));

test('two levels: kinds of other clients are left out, and a child of a folder is an entry whatever it holds', () => {
  const child = { MENUID: 'child', MODULETYPE: 'J', MENUTABLE1: [{ MENUID: 'grandchild' }] };
  const items = [
    { MENUID: 'folder', MODULETYPE: 'B', MENUTABLE1: [child] },
    { MENUID: 'report', MODULETYPE: 'R', MENUTABLE1: [child] },
    { MENUID: 'entry', MODULETYPE: 'A', MENUTABLE1: [] },
  ];
  // The filter by type works on the top level alone: the child of type J stays, the report of type
  // R goes.
  expect(readMenu(items, '')).toMatchObject([
    { id: 'folder', entries: [{ id: 'child', address: '/.html' }] },
    { id: 'entry', address: '/.html' },
  ]);
});
