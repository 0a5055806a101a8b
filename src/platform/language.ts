// The language that a device asks for. The texts go by the script of Chinese, which not every tag names.

/** A tag such as "zh-hk", in lower case as texts are chosen by it. */
export const textTag = (tag = navigator.language): string =>
  tag
    .toLowerCase()
    .replace(/^zh(?=-(hk|mo)$)/, 'zh-hant')
    .replace(/^zh(?=-sg$|$)/, 'zh-hans');
