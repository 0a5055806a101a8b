// Icons are inline pictures that take the colour and size of the text around them.
import {
  ArrowLeft,
  Banknote,
  Bell,
  BookOpen,
  Briefcase,
  Building2,
  CalendarDays,
  Camera,
  ChartColumn,
  ChartPie,
  CheckCheck,
  ChevronDown,
  CircleQuestionMark,
  ClipboardList,
  Clock,
  CloudDownload,
  Contact,
  CreditCard,
  createElement,
  ExternalLink,
  Eye,
  Factory,
  FileText,
  Folder,
  Gift,
  Globe,
  Heart,
  House,
  type IconNode,
  Image,
  Info,
  KeyRound,
  Landmark,
  LayoutGrid,
  Link,
  List,
  Lock,
  LogOut,
  Mail,
  MapPin,
  Megaphone,
  Menu,
  MessageCircle,
  Package,
  Pencil,
  Phone,
  Plane,
  Printer,
  QrCode,
  Receipt,
  Search,
  Settings,
  ShieldCheck,
  ShoppingCart,
  Signature,
  SlidersHorizontal,
  Star,
  Store,
  Table,
  Tags,
  Truck,
  User,
  Users,
  Warehouse,
  Workflow,
  Wrench,
  X,
} from 'lucide';
import { escapeText } from '../data/markup';

/**
 * The keys are the names other modules ask for, and IconName is derived from them, so a new icon
 * needs just a new pair here. Removing or renaming a key makes the type check fail wherever the
 * old name is still used.
 */
const pageIcons = {
  back: ArrowLeft,
  chevron: ChevronDown,
  close: X,
  contacts: Contact,
  external: ExternalLink,
  favourite: Heart,
  grid: LayoutGrid,
  home: House,
  info: Info,
  key: KeyRound,
  logoff: LogOut,
  list: List,
  menu: Menu,
  message: Mail,
  news: Bell,
  user: User,
};

export type IconName = keyof typeof pageIcons;

// Menu items name their icon by the class words of an icon font ("fa fa-shopping-cart", "glyphicon glyphicon-user").
const MENU_ICONS: readonly (readonly [words: string, IconNode])[] = [
  ['list', List],
  ['folder archive', Folder],
  ['cart shopping basket bag', ShoppingCart],
  ['shop store', Store],
  ['user person male female', User],
  ['users group people team tree hierarchy sitemap', Users],
  ['card credit', CreditCard],
  ['search zoom binoculars', Search],
  ['tag tags barcode', Tags],
  ['briefcase suitcase case', Briefcase],
  ['phone earphone mobile call tty', Phone],
  ['contact address vcard id badge', Contact],
  ['bullhorn megaphone announcement news newspaper', Megaphone],
  ['link chain paperclip', Link],
  ['external window share', ExternalLink],
  ['question help info', CircleQuestionMark],
  ['marker map pin location road compass', MapPin],
  ['comment comments chat message bubble', MessageCircle],
  ['wrench tools tool hammer', Wrench],
  ['cog cogs gear gears settings setting', Settings],
  ['sliders adjust filter tasks', SlidersHorizontal],
  ['envelope mail inbox send', Mail],
  ['calendar date', CalendarDays],
  ['time clock history hourglass stopwatch', Clock],
  ['file document paste copy duplicate', FileText],
  ['clipboard check edit form', ClipboardList],
  ['pencil pen write', Pencil],
  ['signature', Signature],
  ['ok thumbs approve done', CheckCheck],
  ['stats chart bar line dashboard signal', ChartColumn],
  ['pie', ChartPie],
  ['table th grid columns', Table],
  ['money usd dollar yen euro coins piggy gbp', Banknote],
  ['invoice receipt bill calculator', Receipt],
  ['bank university', Landmark],
  ['truck delivery shipping transfer', Truck],
  ['plane travel taxi car', Plane],
  ['box boxes package cube cubes product products', Package],
  ['warehouse pallet storage hdd', Warehouse],
  ['industry factory production', Factory],
  ['building office company city', Building2],
  ['home house', House],
  ['globe world earth language', Globe],
  ['book education graduation', BookOpen],
  ['lock key', Lock],
  ['shield security', ShieldCheck],
  ['bell alert exclamation warning', Bell],
  ['eye view preview', Eye],
  ['star', Star],
  ['heart', Heart],
  ['gift', Gift],
  ['picture image photo', Image],
  ['camera facetime video', Camera],
  ['print printer fax', Printer],
  ['qrcode qr scan', QrCode],
  ['download cloud save import', CloudDownload],
  ['random share flow project retweet', Workflow],
];

/**
 * One flat map from a single word to its picture. When a word stands in two rows, the later row
 * wins, because a Map keeps the last value set for a key: "share" is listed with ExternalLink and
 * again with Workflow, and draws Workflow. The order of the rows matters for such words alone.
 */
const byWord = new Map(MENU_ICONS.flatMap(([words, node]) => words.split(' ').map((word) => [word, node] as const)));

/**
 * The picture is hidden from screen readers and kept out of the tab order, so whatever holds it
 * must bring its own text or label.
 */
const draw = (node: IconNode): SVGElement => createElement(node, { 'aria-hidden': 'true', focusable: 'false' });

/**
 * Makes a new element on each call, since one element can stand in only one place of the document.
 * Where markup is put together as a string, iconMarkup is the one to use.
 */
export const icon = (name: IconName): SVGElement => draw(pageIcons[name]);

/**
 * Keyed by the picture and not by its name, so the page icon "list" and the menu word "list",
 * which both mean List, share one text. It can't outgrow the two tables above.
 */
const drawn = new Map<IconNode, string>();

/** For what is made of one text: each picture is drawn once. */
function markupOf(node: IconNode): string {
  // On a hit the same text is simply stored again by the next line.
  const markup = drawn.get(node) ?? draw(node).outerHTML;
  drawn.set(node, markup);
  return markup;
}

/**
 * Gives a string that can be repeated freely, unlike the element from icon().
 */
export const iconMarkup = (name: IconName): string => markupOf(pageIcons[name]);

/** The picture for a menu item's class words; the last word that has one decides. */
export function menuIcon(classWords: string, usual: 'folder' | 'list'): string {
  // Anything but a letter separates words, digits and hyphens included: "fa fa-shopping-cart"
  // gives fa, fa, shopping, cart. An empty text gives one empty word, which the map doesn't have.
  const words = classWords.toLowerCase().split(/[^a-z]+/);
  // Turned round so that find meets the last word first: "fa fa-file-text-o" tries o and text in
  // vain, then takes file. reverse changes the array in place, which does no harm to an array made
  // here.
  const known = words.reverse().find((word) => byWord.has(word));
  // The page kit's own font has the rest.
  if (!known && /(^|\s)glyphicon-/.test(classWords)) return `<span class="${escapeText(classWords)}"></span>`;
  // The cast hides a possible undefined: "folder" and "list" must stay among the words of
  // MENU_ICONS, or an item without a known word would have nothing to draw.
  return markupOf(byWord.get(known ?? usual) as IconNode);
}
