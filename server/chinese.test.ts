// Whoever reads Chinese meets one word for one thing, and full-width signs, in the texts of the app, its pages and the server.
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';

/** What stands in the texts that callers know, in traditional and simplified characters, and what would be a second word for it. */
const SECOND_WORDS: Record<string, RegExp> = {
  '用戶 用户': /使用者/,
  '簽核 签核': /核准|批准|批核|審核|审批/,
  保存: /儲存|储存/,
  '登入 登出': /登录|登錄|注销/,
  刷新: /重新整理/,
  '加載 加载': /載入|载入/,
  打印: /列印/,
  '激活 禁用': /停用/,
  '密鑰 密钥': /金鑰/,
  '欄位 字段': /栏位/,
  '視圖 视图': /檢視/,
  '逾時 逾时': /逾期/,
};

/** These stay as callers know them, whatever their signs. */
const KNOWN = /沒有新通訊錄資料!|沒有網路連線!|没有网路连线!|^="/;
const HALF_WIDTH = /\p{Script=Han}(?:[,:;?!]| +\p{Script=Han})/u;

/** Each text with its file. The two language tables hold known texts, so only their words are looked at. */
const texts = ['app', 'server', 'src']
  .flatMap((folder) => (readdirSync(folder, { recursive: true }) as string[]).map((file) => `${folder}/${file}`))
  .filter((file) => /\.(ts|js|html)$/.test(file) && !/\.test\.ts$|\/sample\.ts$|\/kit\.html$/.test(file))
  .flatMap((file) =>
    [...readFileSync(file, 'utf8').matchAll(/'((?:[^'\\\n]|\\.)*)'/g)]
      .map(([, text]) => text)
      .filter((text) => /\p{Script=Han}/u.test(text))
      .map((text) => ({ file, text })),
  );

test('one word for one thing, and signs as wide as the characters', () => {
  expect(texts.length).toBeGreaterThan(1500);
  const second = Object.values(SECOND_WORDS);
  expect(texts.filter(({ text }) => second.some((word) => word.test(text)))).toEqual([]);
  expect(texts.filter(({ file, text }) => !/zh-han/.test(file) && HALF_WIDTH.test(text) && !KNOWN.test(text))).toEqual([]);
});
