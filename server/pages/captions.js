// The user's language, and the captions of these pages in it. Runs once the markup stands, before the controls read it.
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
    Orders: ['訂單', '订单'],
    Order: ['訂單', '订单'],
    'Find orders': ['查詢訂單', '查询订单'],
    Number: ['單號', '单号'],
    Date: ['日期', '日期'],
    Customer: ['客戶', '客户'],
    Customers: ['客戶', '客户'],
    'Customer begins with': ['客戶代碼開頭', '客户代码开头'],
    Company: ['公司', '公司'],
    City: ['城市', '城市'],
    Status: ['狀態', '状态'],
    Total: ['總額', '总额'],
    'Sold by': ['業務員', '业务员'],
    Urgent: ['急件', '急件'],
    Remark: ['備註', '备注'],
    Lines: ['明細', '明细'],
    Line: ['項次', '项次'],
    Quantity: ['數量', '数量'],
    Yes: ['是', '是'],
    No: ['否', '否'],
    'Service visits': ['維修服務', '维修服务'],
    'Service visit': ['維修服務', '维修服务'],
    'Planned for': ['預定時間', '预定时间'],
    Engineer: ['工程師', '工程师'],
    Place: ['地點', '地点'],
    Machine: ['機器', '机器'],
    'Machine no.': ['機器編號', '机器编号'],
    Warranty: ['保固', '保修'],
    Covered: ['保固內', '保修期内'],
    Expired: ['已過保', '已过保'],
    Result: ['結果', '结果'],
    'Work done': ['維修項目', '维修项目'],
    'Oil change': ['換油', '换油'],
    Filters: ['濾網', '滤网'],
    Belts: ['皮帶', '皮带'],
    Bearings: ['軸承', '轴承'],
    Training: ['操作教學', '操作培训'],
    Satisfaction: ['滿意度', '满意度'],
    Photo: ['照片', '照片'],
    Ticket: ['服務單', '服务单'],
    Signature: ['簽名', '签名'],
    Signed: ['已簽名', '已签名'],
  };
  // Set before storage is tried, so that the browser's language remains if reading localStorage
  // throws.
  let language = navigator.language.toLowerCase();
  try {
    language = localStorage.langCode || language;
  } catch {
    // In the phone's app these pages stand in a frame of another site, which may have no storage.
  }
  // Published before the return below, so that scripts find it in pages of any language, not just
  // Chinese ones.
  window.pageLanguage = language;
  // The markup is written in English, so other languages leave it as it stands.
  if (!/^zh/i.test(language)) return;
  // Picks the place in each pair: 0 for zh-TW, zh-HK and zh-Hant, 1 for other Chinese. A stored
  // langCode keeps its capitals, hence the i flag.
  const edition = /^zh-(tw|hk|hant)/i.test(language) ? 0 : 1;
  // Blanks around a text don't hinder the match, but a translated text loses them. Texts without
  // an entry, such as line breaks between elements, come back untouched.
  const translated = (text) => words[text.trim()]?.[edition] ?? text;

  document.title = translated(document.title);
  const texts = document.createTreeWalker(document.querySelector('body'), NodeFilter.SHOW_TEXT);
  // Writes into the text nodes alone, so elements and their attributes stay in place.
  while (texts.nextNode()) texts.currentNode.data = translated(texts.currentNode.data);
  for (const element of document.querySelectorAll('[data-options]')) {
    // Captions of controls stand inside their option strings, where the walk over text nodes can't
    // reach. The names listed below limit the change: onText:'Yes' becomes onText:'是', but
    // field:'City' must keep its name.
    element.dataset.options = element.dataset.options.replace(
      /\b(title|panelTitle|text|onText|offText):'([^']*)'/g,
      (_, name, text) => `${name}:'${translated(text)}'`,
    );
  }
})();
