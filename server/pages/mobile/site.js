// What these pages bring for their controls: the device's name, the user's language, and their own captions in it.
(() => {
  const language = localStorage.langCode || navigator.language;
  localStorage.language = language;
  // biome-ignore lint/suspicious/noDocumentCookie: the server names the menu's entries in the same language
  document.cookie = `language=${encodeURIComponent(language)}; path=/; SameSite=Lax`;
  localStorage.uuid ||= Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('');

  /** Traditional and simplified characters. */
  const words = {
    'Log on': ['登入', '登录'],
    Menu: ['選單', '菜单'],
    'Change password': ['變更密碼', '修改密码'],
  };
  const edition = /^zh-(tw|hk|hant)/i.test(language) ? 0 : /^zh/i.test(language) ? 1 : -1;
  if (edition < 0) return;
  document.documentElement.lang = language;
  const translated = (text) => words[text.trim()]?.[edition];

  function translate(root) {
    const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const node = texts.currentNode;
      node.data = translated(node.data) ?? node.data;
    }
    for (const field of root.querySelectorAll('[placeholder]')) field.placeholder = translated(field.placeholder) ?? field.placeholder;
    if (root.dataset.title) root.dataset.title = translated(root.dataset.title) ?? root.dataset.title;
    document.title = translated(document.title) ?? document.title;
  }
  document.addEventListener('DOMContentLoaded', () => translate(document.body));
  // Pages that are fetched into this document, before their controls start
  document.addEventListener('pagecreated', ({ target }) => translate(target), true);
})();
