// What the code editor's library says, in the page's language.

const WORDS: readonly (readonly [english: string, traditional: string, simplified: string])[] = [
  ['Find', '尋找', '查找'],
  ['Replace', '取代為', '替换为'],
  ['next', '下一個', '下一个'],
  ['previous', '上一個', '上一个'],
  ['all', '全部', '全部'],
  ['match case', '區分大小寫', '区分大小写'],
  ['by word', '全字', '全字'],
  ['regexp', '規則運算式', '正则表达式'],
  ['replace', '取代', '替换'],
  ['replace all', '全部取代', '全部替换'],
  ['close', '關閉', '关闭'],
  ['current match', '目前的相符項', '当前匹配项'],
  ['on line', '位於第幾行：', '所在行：'],
  ['replaced match on line $', '已取代第 $ 行的相符項', '已替换第 $ 行的匹配项'],
  ['replaced $ matches', '已取代 $ 個相符項', '已替换 $ 个匹配项'],
  ['Go to line', '移至行號', '转到行号'],
  ['go', '前往', '转到'],
  ['Completions', '建議', '建议'],
  ['Selection deleted', '已刪除選取的文字', '已删除所选文字'],
  ['folded code', '摺疊的程式碼', '折叠的代码'],
  ['unfold', '展開', '展开'],
  ['Folded lines', '已摺疊的行', '已折叠的行'],
  ['Unfolded lines', '已展開的行', '已展开的行'],
  ['Fold line', '摺疊此行', '折叠此行'],
  ['Unfold line', '展開此行', '展开此行'],
  ['to', '至', '至'],
];

/**
 * The keys are the library's own English texts, so an altered key finds nothing and that phrase
 * stays English. `$` keeps its place in a translation: the library puts a value there, such as a
 * line number.
 */
export function codeWords(): Record<string, string> {
  const { lang } = document.documentElement;
  if (!/^zh/i.test(lang)) return {};
  // `zh-CN`, `zh-Hans` and `zh-SG` get the simplified words; a bare `zh`, `zh-TW` or `zh-Hant`
  // gets the traditional ones.
  const isSimplified = /cn|hans|sg/i.test(lang);
  return Object.fromEntries(WORDS.map(([english, traditional, simplified]) => [english, isSimplified ? simplified : traditional]));
}
