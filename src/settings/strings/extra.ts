// Texts that callers ask for under names beside the language tables: other code may count the keys of those.
export const extra = {
  en: {
    approving: 'Approving',
    first: 'First ',
    massage: 'Messages ',
    openAutoQuery: 'Auto query ',
    priview: 'Preview ',
    rejected: 'Rejected',
    return: 'Return ',
  },
  zhHant: {
    approving: '簽核中',
    first: '最前',
    massage: '訊息',
    openAutoQuery: '自動查詢',
    priview: '預覽',
    rejected: '已作廢',
    return: '退回',
  },
  zhHans: {
    approving: '签核中',
    first: '最前',
    massage: '消息',
    openAutoQuery: '自动查询',
    priview: '预览',
    rejected: '已作废',
    return: '退回',
  },
};

export type ExtraKey = keyof typeof extra.en;
