// The texts of the question who goes on with a page, which pages of all families may have to ask: it brings them along.
const en = {
  title: '{other} has logged on',
  explanation:
    'This page belongs to {own}, but {other} has logged on in another window. What was entered here stays, and can be saved once {own} has logged on again.',
  logOn: 'Log on as {own}',
  goOn: 'Drop it and go on as {other}',
};

const zhHant: typeof en = {
  title: '{other} 已登入',
  explanation: '此頁屬於 {own}，但 {other} 已在另一個視窗登入。在此輸入的內容會保留，{own} 重新登入後即可保存。',
  logOn: '以 {own} 登入',
  goOn: '放棄這些內容，以 {other} 繼續',
};

const zhHans: typeof en = {
  title: '{other} 已登入',
  explanation: '此页属于 {own}，但 {other} 已在另一个窗口登入。在此输入的内容会保留，{own} 重新登入后即可保存。',
  logOn: '以 {own} 登入',
  goOn: '放弃这些内容，以 {other} 继续',
};

/** For a tag such as "zh-hant-tw", as the string table chooses by it. */
export function goingOnTexts(tag: string): typeof en {
  if (/^zh-(tw|(cmn-)?hant)/i.test(tag)) return zhHant;
  return /^zh-(cn|(cmn-)?hans)/i.test(tag) ? zhHans : en;
}
