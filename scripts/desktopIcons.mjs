// The signs of desktop pages: the classes by which their markup names them, and the pictures that the build writes into the sheet.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { icons } from 'lucide';

/** Each picture with its classes, less their beginning `icon-`. */
const SIGNS = {
  // what buttons do
  Plus: 'add menu-add',
  Pencil: 'edit menu-edit',
  Trash: 'delete remove flow-delete',
  Copy: 'copy',
  ClipboardPaste: 'paste',
  Save: 'save',
  Search: 'search menu-search',
  RefreshCw: 'reload refresh',
  Check: 'ok flow-approve',
  X: 'cancel close',
  Eye: 'select view',
  Undo2: 'undo flow-return flow-retake',
  Hammer: 'build',
  Printer: 'print menu-print',
  Download: 'export download flow-select',
  Upload: 'import upload',
  Funnel: 'filter',
  Eraser: 'clear',
  LogOut: 'logoff',
  Settings: 'settings menu-settings',
  WandSparkles: 'wizard',
  Play: 'run',
  Menu: 'menu',
  // what they tell
  Info: 'info',
  TriangleExclamationPoint: 'warning',
  CircleX: 'error',
  CircleQuestionMark: 'help question',
  Ban: 'no flow-reject',
  SquareCheck: 'checked',
  Square: 'unchecked',
  // what things are
  Key: 'key',
  User: 'user menu-user',
  Folder: 'folder menu-folder',
  Database: 'database',
  Table: 'table menu-table',
  FolderTree: 'table-folder',
  TableProperties: 'coldef',
  Columns3: 'column',
  Terminal: 'tarncommand',
  ScrollText: 'script',
  Type: 'label',
  Image: 'image',
  Variable: 'variable',
  Calendar: 'date menu-calendar',
  Clock: 'time menu-time',
  File: 'file menu-page',
  Server: 'server',
  Monitor: 'client',
  MonitorSmartphone: 'bootstrap',
  AppWindow: 'semantic',
  FileChartColumn: 'report menu-report',
  House: 'home menu-home',
  ShoppingCart: 'menu-cart',
  Package: 'menu-package',
  Users: 'menu-users',
  Truck: 'menu-truck',
  ChartColumn: 'menu-chart',
  Link: 'menu-link',
  Workflow: 'flow menu-flow',
  // work items
  Send: 'flow-submit',
  Pause: 'flow-pause',
  UserPlus: 'flow-plus',
  Bell: 'flow-notify',
  MessageSquareText: 'flow-comment',
  Zap: 'flow-hasten',
  Star: 'flow-important',
  AlarmClock: 'flow-urgent',
  // what the kit's own parts show
  ChevronDown: 'down',
  ChevronUp: 'up',
  ChevronLeft: 'left',
  ChevronRight: 'right',
  ChevronFirst: 'first',
  ChevronLast: 'last',
  Ellipsis: 'more',
  GripVertical: 'grip',
};

/**
 * Writes the values in single quotes, because the finished picture stands inside a double-quoted
 * url(). The "key" entry is left out, as it is no attribute of the shape.
 */
const attributesOf = (attributes) =>
  Object.entries(attributes)
    .filter(([name]) => name !== 'key')
    .map(([name, value]) => ` ${name}='${value}'`)
    .join('');

/** As masks they take any colour; where there are many of them, they are drawn as they are. */
const HEAD =
  "<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24' fill='none' stroke='#5a6b7d' stroke-width='2' stroke-linecap='round' stroke-linejoin='round'>";

function picture(name) {
  // Stops the build with the name at fault; otherwise a name that the package doesn't know would
  // only show as an error about undefined.
  if (!icons[name]) throw new Error(`scripts/desktopIcons.mjs: the icon package has no "${name}"`);
  const shapes = icons[name].map(([tag, attributes]) => `<${tag}${attributesOf(attributes)}/>`);
  // Only the three signs that would harm the address are encoded. A bare # would begin a fragment
  // and cut the picture off, so '#5a6b7d' becomes '%235a6b7d'.
  return `url("data:image/svg+xml,${`${HEAD}${shapes.join('')}</svg>`.replace(/[<>#]/g, encodeURIComponent)}")`;
}

/**
 * One rule for each picture, shared by all its classes: Pencil gives .icon-edit,.icon-menu-edit
 * with a single --icon. The rule sets only this property; drawing it is left to other styles.
 */
const rules = () =>
  Object.entries(SIGNS).map(([name, classes]) => {
    const selectors = classes.split(' ').map((word) => `.icon-${word}`);
    return `${selectors.join(',')}{--icon:${picture(name)}}`;
  });

/**
 * The folders searched for names of signs. Each must exist, since reading a missing one throws and
 * ends the build.
 */
const USERS = ['server/pages', 'server/design', 'src/kit/desktop', 'src/desktop', 'src/designer', 'src/console'];

/** A sign without a picture would be a dark square. */
function checkNames() {
  // Joined and split again to get single words, so that "menu-add" counts as a name of its own and
  // not as part of "add menu-add".
  const known = Object.values(SIGNS).join(' ').split(' ');
  const files = USERS.flatMap((folder) => readdirSync(folder, { recursive: true }).map((file) => join(folder, String(file))));
  // Finds names written out in full, such as iconCls: 'icon-save', with or without quotes around
  // the key, and compares "save" with the list. A name put together at run time goes unnoticed.
  for (const file of files.filter((name) => /\.(html|json|ts)$/.test(name)))
    for (const [, sign] of readFileSync(file, 'utf8').matchAll(/\biconCls['"]?: *['"]icon-([\w-]+)['"]/g))
      if (!known.includes(sign)) throw new Error(`${file}: scripts/desktopIcons.mjs has no picture for "icon-${sign}"`);
}

/**
 * A plugin for esbuild that acts only when the bundle loads the desktop icon sheet. The names are
 * checked first, so a missing picture fails the build before any rule is made; then the rules
 * follow the sheet's own text.
 */
export const desktopIcons = {
  name: 'desktop-icons',
  setup({ onLoad }) {
    onLoad({ filter: /desktop[/\\]icons\.css$/ }, ({ path }) => {
      checkNames();
      return { loader: 'css', contents: [readFileSync(path, 'utf8'), ...rules()].join('\n') };
    });
  },
};
