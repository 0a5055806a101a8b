// What these pages bring for their controls: the device's name, the user's language, and their own captions in it.
(() => {
  const here = document.currentScript.src;
  const language = localStorage.langCode || navigator.language;
  localStorage.language = language;
  // biome-ignore lint/suspicious/noDocumentCookie: the server names the menu's entries in the same language
  document.cookie = `language=${encodeURIComponent(language)}; path=/; SameSite=Lax`;
  localStorage.uuid ||= Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('');

  // Pages open without a network, too. What this one loads past the worker, since that is not there yet, is kept all the same.
  navigator.serviceWorker?.register(new URL('worker.js', here)).then(async () => {
    if (navigator.serviceWorker.controller) return;
    const { active } = await navigator.serviceWorker.ready;
    const tell = (files) => active.postMessage(files.map(({ name }) => name));
    tell([{ name: location.href }]);
    new PerformanceObserver((list) => tell(list.getEntries())).observe({ type: 'resource', buffered: true });
  });

  /** For new orders, also where no server can be asked. */
  window.today = () => new Date().toLocaleDateString('sv');

  /** For columns with amounts: the format "N2" leaves 52.9 as it is. */
  window.withCents = (value) =>
    value === '' ? value : Number(value).toLocaleString('en', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

  /** The buttons of a page that sends a work item on; `operation` is what its OK does. */
  window.bindFlowPage = (page, operation) => {
    const flow = $(`${page} .tarn-flowpage`);
    const steps = { ok: operation, preview: 'previewFlow', file: 'uploadFile' };
    for (const [button, step] of Object.entries(steps)) flow.on('click', `a.${button}`, () => flow.flowpage(step));
  };

  /** Traditional and simplified characters. */
  const words = {
    'Log on': ['登入', '登入'],
    Menu: ['選單', '菜单'],
    Messages: ['訊息', '消息'],
    Refresh: ['刷新', '刷新'],
    'Change password': ['修改密碼', '修改密码'],
    Customers: ['客戶', '客户'],
    Customer: ['客戶', '客户'],
    'Customer number': ['客戶編號', '客户编号'],
    Number: ['編號', '编号'],
    Company: ['公司', '公司'],
    Contact: ['聯絡人', '联系人'],
    Address: ['地址', '地址'],
    'Postal code': ['郵遞區號', '邮政编码'],
    City: ['城市', '城市'],
    Region: ['地區', '地区'],
    Phone: ['電話', '电话'],
    'E-mail': ['電子郵件', '电子邮件'],
    Remark: ['備註', '备注'],
    Orders: ['訂單', '订单'],
    Order: ['訂單', '订单'],
    'Order line': ['訂單明細', '订单明细'],
    'Order lines': ['訂單明細', '订单明细'],
    Line: ['項次', '项次'],
    'Product number': ['產品編號', '产品编号'],
    Quantity: ['數量', '数量'],
    Amount: ['金額', '金额'],
    'Order from': ['起始訂單編號', '起始订单编号'],
    'Find orders': ['查詢訂單', '查询订单'],
    'Ordered from': ['訂購日期起', '订购日期起'],
    Attachment: ['附件', '附件'],
    Clear: ['清除', '清除'],
    'Name or city': ['名稱或城市', '名称或城市'],
    Date: ['日期', '日期'],
    Seller: ['業務員', '业务员'],
    Status: ['狀態', '状态'],
    Payment: ['付款方式', '付款方式'],
    Total: ['總額', '总额'],
    Urgent: ['緊急', '紧急'],
    Yes: ['是', '是'],
    No: ['否', '否'],
    new: ['新訂單', '新订单'],
    confirmed: ['已確認', '已确认'],
    shipped: ['已出貨', '已发货'],
    paid: ['已付款', '已付款'],
    invoice: ['發票', '发票'],
    prepaid: ['預付', '预付'],
    card: ['信用卡', '信用卡'],
    Export: ['匯出', '导出'],
    Visits: ['維修服務', '维修服务'],
    Visit: ['維修服務', '维修服务'],
    'Planned for': ['預定時間', '预定时间'],
    From: ['開始', '开始'],
    Until: ['結束', '结束'],
    Machine: ['機器', '机器'],
    Engineer: ['工程師', '工程师'],
    Signed: ['已簽名', '已签名'],
    'Phone book': ['通訊錄', '通讯录'],
    Call: ['撥打', '拨打'],
    Back: ['返回', '返回'],
    Photo: ['照片', '照片'],
    Position: ['位置', '位置'],
    Signature: ['簽名', '签名'],
    Reason: ['原因', '原因'],
    Check: ['檢查', '检查'],
    Repair: ['維修', '维修'],
    Installation: ['安裝', '安装'],
    Products: ['產品', '产品'],
    Product: ['產品', '产品'],
    Category: ['類別', '类别'],
    Unit: ['單位', '单位'],
    Price: ['單價', '单价'],
    'In stock': ['庫存', '库存'],
    Barcode: ['條碼', '条码'],
    Picture: ['圖片', '图片'],
    'Sales at a glance': ['銷售概況', '销售概况'],
    'All regions': ['所有地區', '所有地区'],
    'Orders by region': ['各地區訂單', '各地区订单'],
    'Sales by month': ['每月銷售額', '每月销售额'],
    'Units by category': ['各類別數量', '各类别数量'],
    '% of the aim for the latest month': ['最近一個月目標達成率（%）', '最近一个月目标达成率（%）'],
    Ordered: ['已訂購', '已订购'],
    Paid: ['已付款', '已付款'],
    Shipped: ['已出貨', '已发货'],
    Open: ['處理中', '处理中'],
    'Work items': ['待辦事項', '待办事项'],
    Refresh: ['刷新', '刷新'],
    Close: ['關閉', '关闭'],
    Leave: ['請假', '请假'],
    Employee: ['員工', '员工'],
    Kind: ['假別', '类别'],
    Holiday: ['休假', '休假'],
    Training: ['教育訓練', '培训'],
    Other: ['其他', '其他'],
    Lines: ['明細', '明细'],
    People: ['人員', '人员'],
    Roles: ['角色', '角色'],
    Hasten: ['催辦', '催办'],
    Comment: ['意見', '意见'],
    'Name or barcode': ['品名或條碼', '品名或条码'],
  };
  const edition = /^zh-(tw|hk|hant)/i.test(language) ? 0 : /^zh/i.test(language) ? 1 : -1;
  const translated = (text) => words[text.trim()]?.[edition];
  /** For columns that hold one of a few words; nothing leaves the value as it is. */
  window.inOwnWords = (value) => translated(`${value}`);
  if (edition < 0) return;
  document.documentElement.lang = language;

  function translate(root) {
    const texts = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const node = texts.currentNode;
      node.data = translated(node.data) ?? node.data;
    }
    for (const field of root.querySelectorAll('[placeholder]')) field.placeholder = translated(field.placeholder) ?? field.placeholder;
    for (const button of root.querySelectorAll('[title]')) button.title = translated(button.title) ?? button.title;
    for (const control of root.querySelectorAll('[tarnic-options*="aption:"], [class*="tarn-plot"]')) {
      const options = control.getAttribute('tarnic-options');
      const captions = /((?:aption|title|label):')([^']+)/g;
      control.setAttribute(
        'tarnic-options',
        options.replace(captions, (_, before, text) => before + (translated(text) ?? text)),
      );
    }
    if (root.dataset.title) root.dataset.title = translated(root.dataset.title) ?? root.dataset.title;
    document.title = translated(document.title) ?? document.title;
  }
  document.addEventListener('DOMContentLoaded', () => translate(document.body));
  // Pages that are fetched into this document, before their controls start
  document.addEventListener('pagecreated', ({ target }) => translate(target), true);
})();
