// The captions of these pages in the user's language. Runs once the markup stands, before the controls read it.
(() => {
  /** Traditional and simplified characters. */
  const words = {
    Products: ['產品', '产品'],
    Product: ['產品', '产品'],
    'Shop window': ['櫥窗', '橱窗'],
    Picture: ['圖片', '图片'],
    Category: ['類別', '类别'],
    Categories: ['類別', '类别'],
    Code: ['代碼', '代码'],
    Price: ['單價', '单价'],
    Unit: ['單位', '单位'],
    Stock: ['庫存', '库存'],
    'In stock': ['庫存', '库存'],
    Sold: ['銷售', '销售'],
    'Still sold': ['銷售中', '销售中'],
    'No longer': ['已停售', '已停售'],
    'Find products': ['查詢產品', '查询产品'],
    'Product contains': ['品名包含', '品名包含'],
  };
  // A language stored in langCode goes before the browser's own.
  const language = localStorage.langCode || navigator.language;
  if (!/^zh/i.test(language)) return;
  // Index into each pair of words: zh-TW, zh-HK and zh-Hant take 0, the traditional form; other
  // Chinese such as zh-CN takes 1.
  const edition = /^zh-(tw|hk|hant)/i.test(language) ? 0 : 1;
  // Looks the text up without its outer blanks; what isn't in the list comes back unchanged,
  // blanks included.
  const translated = (text) => words[text.trim()]?.[edition] ?? text;

  document.title = translated(document.title);
  const texts = document.createTreeWalker(document.querySelector('body'), NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) texts.currentNode.data = translated(texts.currentNode.data);
  for (const element of document.querySelectorAll('[data-options]')) {
    // Only quoted values of these three options change, so title:'Price' becomes title:'單價' while
    // field names stay as they are.
    element.dataset.options = element.dataset.options.replace(
      /\b(title|panelTitle|text):'([^']*)'/g,
      (_, name, text) => `${name}:'${translated(text)}'`,
    );
  }
})();
