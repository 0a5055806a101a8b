// The menu of the sample system. Add a page of yours to the folder where it fits:
//   page('PVQ/myPage', ['My page', '我的頁面', '我的页面'], 'list')
// opens app/PVQ/myPage.html; the last word is an icon of the page kit ("glyphicon-list").
// Captions: English, Traditional Chinese, Simplified Chinese.

export type Captions = [english: string, traditional: string, simplified: string];

export interface MenuItem {
  MENUID: string;
  CAPTION: string;
  CAPTION0: string;
  CAPTION1: string;
  CAPTION2: string;
  PACKAGE: string;
  FORM: string;
  ITEMPARAM: string;
  MODULETYPE: string;
  IMAGEURL: string;
  PARENT: string;
  MENUTABLE1?: MenuItem[];
}

export function item(id: string, captions: Captions, members: Partial<MenuItem>): MenuItem {
  const [CAPTION0, CAPTION1, CAPTION2] = captions;
  const empty = { PACKAGE: '', FORM: '', ITEMPARAM: '', MODULETYPE: 'B', IMAGEURL: 'page.svg', PARENT: '' };
  return { MENUID: id, CAPTION: CAPTION0, CAPTION0, CAPTION1, CAPTION2, ...empty, ...members };
}

/** The signs that the console offers for entries, each with the icon that fits it in the app. */
export const signs: Record<string, string> = {
  page: 'file',
  home: 'home',
  user: 'user',
  users: 'users',
  cart: 'shopping-cart',
  package: 'cube',
  truck: 'truck',
  calendar: 'calendar',
  time: 'clock',
  chart: 'bar-chart',
  report: 'file-text',
  table: 'table',
  search: 'search',
  link: 'link',
  flow: 'random',
  settings: 'cog',
  folder: 'folder',
};

export const icon = (name: string): string => (name ? `class=glyphicon glyphicon-${name}` : '');

/** A page of the app, as "folder/name"; `parameters` reach the page as "name=value&name=value". */
function page(address: string, captions: Captions, picture = 'list-alt', parameters = ''): MenuItem {
  const [PACKAGE, FORM] = address.split('/');
  const ITEMPARAM = [parameters, icon(picture)].filter(Boolean).join('&');
  return item(FORM, captions, { PACKAGE, FORM, ITEMPARAM });
}

export function folder(id: string, captions: Captions, picture: string, children: MenuItem[]): MenuItem {
  const MENUTABLE1 = children.map((child) => ({ ...child, PARENT: id }));
  return item(id, captions, { ITEMPARAM: icon(picture), IMAGEURL: 'folder.svg', MENUTABLE1 });
}

const deskPage = (name: string, captions: Captions, picture: string, parameters = ''): MenuItem => ({
  ...page(`client/${name}`, captions, picture, parameters),
  MENUID: `DESK${name.toUpperCase()}`,
  MODULETYPE: 'J',
});

const deskPages = [
  deskPage('PVQOrders', ['Orders', '訂單', '订单'], 'shopping-cart'),
  deskPage('customers', ['Customers', '客戶', '客户'], 'user'),
  deskPage('products', ['Products', '產品', '产品'], 'tags'),
  deskPage('movements', ['Stock movements', '庫存異動', '库存异动'], 'transfer'),
  deskPage('employee', ['Employees', '員工', '员工'], 'briefcase'),
  deskPage('PVQLeave', ['Ask for leave', '請假申請', '请假申请'], 'plane', 'FLOWFILENAME=Leave.xoml&FLNAVIGATOR_MODE=0&NAVIGATOR_MODE=1'),
  deskPage('report', ['Report', '報表', '报表'], 'file'),
  deskPage('sample', ['Orders and lines', '訂單與明細', '订单与明细'], 'list-alt'),
];

export const menus: MenuItem[] = [
  folder('SALES', ['Sales', '業務', '销售'], 'shopping-cart', [
    page('PVQ/PVQOrders', ['Orders', '訂單', '订单'], 'shopping-cart'),
    page('PVQ/PVQSingle1Customers', ['Customers', '客戶', '客户'], 'user'),
    page('PVQ/PVQSingle1Customers2', ['Customers by credit', '客戶信用', '客户信用'], 'credit-card'),
    page('PVQ/PVQQueryCustomers', ['Find customers', '查詢客戶', '查询客户'], 'search'),
    page('PVQ/PVQVisits', ['Service visits', '維修服務', '维修服务'], 'wrench'),
    page('PVQ/PVQSingle1Products', ['Products', '產品', '产品'], 'tags'),
    page('PVQ/PVQGridOrders', ['Order table', '訂單表', '订单表'], 'list-alt'),
    page('PVQ/PVQGridMovements', ['All movements', '全部異動', '全部异动'], 'th-list'),
  ]),
  folder('STAFF', ['Staff', '人事', '人事'], 'briefcase', [
    page('PVQ/PVQSingleEmpl', ['Employees', '員工', '员工'], 'user'),
    page('PVQ/PVQFormEmployees', ['Employee cards', '員工資料卡', '员工资料卡'], 'credit-card'),
    page('VELDMARK/pvqCONTACT', ['Address book', '通訊錄', '通讯录'], 'earphone'),
    page('VELDMARK/pvqANNOUNCEMENT', ['Announcements', '公告訊息', '公告消息'], 'bullhorn'),
  ]),
  folder('WORKFLOW', ['Workflow', '流程', '流程'], 'random', [
    item('WORKLIST', ['Work items', '待辦事項', '待办事项'], { PACKAGE: '.', FORM: 'worklist', ITEMPARAM: icon('inbox') }),
    page('PVQ/PVQLeave', ['Ask for leave', '請假申請', '请假申请'], 'plane'),
  ]),
  folder('VIEWS', ['Overviews', '總覽', '总览'], 'eye-open', [
    page('PVQ/PVQDashboard', ['Dashboard', '儀表板', '仪表板'], 'dashboard'),
    page('PVQ/PVQSchedule', ['Appointments', '行事曆', '日程'], 'calendar'),
    page('PVQ/PVQMovements', ['Stock movements', '庫存異動', '库存异动'], 'transfer'),
    page('PVQ/PVQUnits', ['Organisation', '組織圖', '组织架构'], 'tree-deciduous'),
    page('PVQ/PVQNewProducts', ['New products', '新產品', '新产品'], 'picture'),
    page('PVQ/PVQReport', ['Reports', '報表', '报表'], 'file'),
  ]),
  // Pages that the server itself delivers, from server/pages.
  folder('SERVED', ['Server pages', '伺服器頁面', '服务器页面'], 'cloud', [
    item('EDITIONORDERS', ['Orders and lines', '訂單與明細', '订单与明细'], {
      FORM: '{server}/edition/orders.html',
      ITEMPARAM: icon('shopping-cart'),
    }),
    item('EDITIONVISITS', ['Visits to sign', '維修服務簽收', '维修服务签收'], {
      FORM: '{server}/edition/visits.html',
      ITEMPARAM: icon('wrench'),
    }),
    item('ALTERNATEPRODUCTS', ['Products and pictures', '產品與圖片', '产品与图片'], {
      FORM: '{server}/alternate/products.html',
      ITEMPARAM: icon('tags'),
    }),
    item('ALTERNATESHOP', ['Shop window', '櫥窗', '橱窗'], { FORM: '{server}/alternate/shop.html', ITEMPARAM: icon('picture') }),
  ]),
  folder('LINKS', ['Links', '連結', '链接'], 'link', [
    // An address with "ParaToken=" gets the application's token before it opens.
    item('HELP', ['Help', '說明', '帮助'], { FORM: '{server}/Help/start.aspx?ParaToken=', ITEMPARAM: icon('question-sign') }),
    // "inappbrowser=true" opens it in the phone's own browser view.
    item('HELPWINDOW', ['Help in a window', '在視窗中看說明', '在窗口中看帮助'], {
      FORM: '{server}/Help/start.aspx?ParaToken=&inappbrowser=true',
      ITEMPARAM: icon('new-window'),
    }),
    // Pages made for phones alone: a window of their own, since they have their own log-on, menu and time-out page.
    item('MOBILE', ['Mobile pages', '行動版頁面', '手机版页面'], {
      FORM: '{server}/mobile/main.html?inappbrowser=true',
      ITEMPARAM: icon('phone'),
    }),
    // The main page for people at a desk, too.
    item('DESKMAIN', ['Main page at a desk', '桌面版主頁', '桌面版主页'], {
      FORM: '{server}/main?inappbrowser=true',
      ITEMPARAM: icon('blackboard'),
    }),
    item('PUSH', ['Push messages', '推播訊息', '推送消息'], { FORM: '{server}/Help/push.aspx', ITEMPARAM: icon('bell') }),
    item('MAPS', ['Maps app', '地圖程式', '地图应用'], { FORM: 'app:com.android.maps;maps://', ITEMPARAM: icon('map-marker') }),
  ]),
  { ...page('PVQ/page', ['Window messages', '視窗訊息', '窗口消息'], 'comment'), MODULETYPE: 'A' },
  item('PLANNED', ['Planned page', '規劃中的頁面', '规划中的页面'], { ITEMPARAM: icon('wrench') }),
  // What the tile menu leaves out: pages for people at a desk, from server/pages/client.
  { ...folder('DESK', ['At the desk', '桌面作業', '桌面作业'], 'blackboard', deskPages), MODULETYPE: 'J' },
];

/** A page made for phones, beside their menu page. */
const phonePage = (name: string, captions: Captions, image: string, more: Partial<MenuItem> = {}): MenuItem =>
  item(name.toUpperCase(), captions, { PACKAGE: '.', FORM: name, IMAGEURL: `${image}.svg`, ...more });

/** Opens a page to start a flow with a new row. */
const starts = (flow: string): Partial<MenuItem> => ({
  PACKAGE: 'sales',
  ITEMPARAM: `FLOWFILENAME=${flow}&FLNAVMODE=Submit&NAVIGATOR_MODE=1&NAVMODE=Insert`,
});

/** The menu of pages made for phones: groups and entries in one list. */
export const phoneMenus: MenuItem[] = [
  folder('SALES', ['Sales', '業務', '销售'], '', [
    phonePage('customers', ['Customers', '客戶', '客户'], 'people'),
    phonePage('orders', ['Orders', '訂單', '订单'], 'cart'),
    phonePage('sample', ['Orders and lines', '訂單與明細', '订单与明细'], 'cart'),
    phonePage('overview', ['Sales at a glance', '銷售概況', '销售概况'], 'chart'),
  ]),
  folder('STOCK', ['Stock', '庫存', '库存'], '', [phonePage('products', ['Products', '產品', '产品'], 'tag')]),
  folder('WORKFLOW', ['Workflow', '流程', '流程'], '', [
    phonePage('mainflow', ['Work items', '待辦事項', '待办事项'], 'flow'),
    phonePage('leave', ['Ask for leave', '請假申請', '请假申请'], 'leave', starts('Leave.xoml')),
  ]),
].flatMap(({ MENUTABLE1 = [], ...group }) => [group, ...MENUTABLE1]);
