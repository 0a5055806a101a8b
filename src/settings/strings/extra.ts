// Texts that callers ask for under names beside the language tables: other code may count the keys of those.
export const extra = {
  en: {
    approving: 'Approving',
    first: 'First ',
    loggedOnAgain: 'Your session had ended. You are logged on again: please repeat the last step.',
    massage: 'Messages ',
    openAutoQuery: 'Auto query ',
    priview: 'Preview ',
    rejected: 'Rejected',
    return: 'Return ',
    sessionOver:
      'Your session has ended, and logging on again failed. What you entered is not saved: try again, or note it down before you leave this page.',
    tryAgain: 'Try again',
    unread: 'These rows could not be read. Once they are here you can change them, and totals follow.',
  },
  zhHant: {
    approving: '簽核中',
    first: '最前',
    loggedOnAgain: '連線曾逾時, 現已重新登入, 請重複上一個步驟。',
    massage: '訊息',
    openAutoQuery: '自動查詢',
    priview: '預覽',
    rejected: '已作廢',
    return: '退回',
    sessionOver: '連線逾時, 且自動登入失敗。您輸入的資料尚未儲存: 請再試一次, 或在離開此頁前先記下。',
    tryAgain: '重試',
    unread: '無法讀取這些資料。讀取成功後才能修改，合計也會隨之更新。',
  },
  zhHans: {
    approving: '签核中',
    first: '最前',
    loggedOnAgain: '连接曾超时, 现已重新登录, 请重复上一个步骤。',
    massage: '消息',
    openAutoQuery: '自动查询',
    priview: '预览',
    rejected: '已作废',
    return: '退回',
    sessionOver: '连接超时, 且自动登录失败。您输入的数据尚未保存: 请再试一次, 或在离开此页前先记下。',
    tryAgain: '重试',
    unread: '无法读取这些数据。读取成功后才能修改，合计也会随之更新。',
  },
};

/**
 * The English block sets the keys: `table` takes its extras as a record over this type, so a key
 * added there and forgotten in a Chinese block fails the type check. The other way round nothing
 * complains: a key that stands in a Chinese block alone becomes a member of that table, but
 * callers get it typed as possibly undefined, and English has no text for it.
 */
export type ExtraKey = keyof typeof extra.en;
