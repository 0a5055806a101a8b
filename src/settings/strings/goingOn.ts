// The texts of the dialogs about who goes on with a page. Pages of all families may have to open them: they bring their texts along.
const en = {
  title: '{other} has logged on',
  explanation:
    'This page belongs to {own}, but {other} has logged on in another window. What was entered here stays, and can be saved once {own} has logged on again.',
  logOn: 'Log on as {own}',
  goOn: 'Drop it and go on as {other}',
  ended: 'Your session has ended',
  stays: 'Log on again to go on. What you have entered stays.',
  notNow: 'Not now',
  unsent: 'Changes that wait on this device and are not sent: {0}. Log off all the same?',
};

const zhHant: typeof en = {
  title: '{other} 已登入',
  explanation: '此頁屬於 {own}，但 {other} 已在另一個視窗登入。在此輸入的內容會保留，{own} 重新登入後即可保存。',
  logOn: '以 {own} 登入',
  goOn: '放棄這些內容，以 {other} 繼續',
  ended: '連線已逾時',
  stays: '請重新登入以繼續。您輸入的內容會保留。',
  notNow: '稍後再說',
  unsent: '此裝置上有 {0} 筆異動尚未送出，仍要登出嗎？',
};

const zhHans: typeof en = {
  title: '{other} 已登入',
  explanation: '此页属于 {own}，但 {other} 已在另一个窗口登入。在此输入的内容会保留，{own} 重新登入后即可保存。',
  logOn: '以 {own} 登入',
  goOn: '放弃这些内容，以 {other} 继续',
  ended: '连线已超时',
  stays: '请重新登入以继续。您输入的内容会保留。',
  notNow: '稍后再说',
  unsent: '此设备上有 {0} 条更改尚未发送，仍要退出吗？',
};

/** For a tag such as "zh-hant-tw", as the string table chooses by it. */
export function goingOnTexts(tag: string): typeof en {
  if (/^zh-(tw|(cmn-)?hant)/i.test(tag)) return zhHant;
  return /^zh-(cn|(cmn-)?hans)/i.test(tag) ? zhHans : en;
}
