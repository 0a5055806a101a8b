// What pages are put together from. A module that several scripts need stands in the first of them that a page loads: scripts/homes.mjs.

/** Scripts that bring a library alone. */
export const libraries = ['jquery', 'bootstrap', 'second'];

/**
 * Parts that pages of some kinds load only where their markup asks for them: with a marker class of one of these controls, or as the
 * editor of a grid's column.
 */
export const appParts = {
  cards: ['card'],
  lists: ['datalist', 'carousels'],
  views: ['reportviewer', 'tree'],
  schedule: ['schedule'],
  clientmove: ['clientmove'],
  choices: ['selectoptions', 'dateselect', 'slider', 'multiinput', 'timebox'],
  signature: ['signature', 'QRcode'],
  devices: ['geolocation', 'scan', 'capture', 'call'],
  map: ['geomap', 'place'],
  contacts: [],
  announcements: [],
};

/** The same of pages that the application server delivers in formats of its own; `lists` is for them, too. */
const devices = ['geolocation', 'scan', 'capture', 'call', 'geomap', 'place', 'msgpush'];
const editionParts = {
  editionchoices: ['selectoptions', 'slider', 'multiinput'],
  editiondrawn: ['signature', 'tarnqrcode'],
  editionphone: devices,
  editiondevices: devices,
  editionmaps: ['geomap', 'place'],
  editionreports: ['reportviewer'],
};

/** The same of pages made for phones alone. */
const mobileParts = {
  mobileshell: ['logon', 'main', 'password', 'msgpush', 'flow'],
  mobilefields: ['selects', 'radiobuttons', 'checkboxes', 'refval', 'datebox', 'time', 'flipswitch', 'file'],
  mobilecharts: ['plotpiechart', 'plotlinechart', 'plotbarchart', 'plotDashBoard'],
};

const mobileFlowParts = { mobileactions: ['flowpage'] };

const alternateParts = {
  alternatelists: ['datalist', 'carousel'],
  alternatechoices: ['selectoptions'],
  alternatedates: ['datebox'],
  alternatefiles: ['fileupload'],
};

const desktopParts = {
  desktoptree: ['tree', 'combotree'],
  desktopmore: ['propertygrid', 'slider', 'draggable', 'droppable', 'resizable'],
};

/** Parts that the console fetches with `using` when their editor is opened first. What all designers share is `consoledesigner`. */
const consoleParts = {
  consoledesigner: [], // before those that need it
  consolepages: [],
  consolereport: [],
  consoletables: [],
  consoleviews: [],
  consolewizards: [],
  consoleadmin: [],
  consoletransfer: [],
};

/**
 * For each such part the others that must stand before it: what two parts share stands there, and not in the page's first scripts.
 * @type {Record<string, string[]>}
 */
export const fetchedBefore = {
  consolepages: ['consoledesigner'],
  consolereport: ['consoledesigner'],
  editionmaps: ['editionphone', 'editiondevices'],
};

export const parts = {
  ...appParts,
  ...editionParts,
  ...alternateParts,
  ...mobileParts,
  ...mobileFlowParts,
  ...desktopParts,
  ...consoleParts,
};

/** Parts for the very same controls are always on a page together. */
export const comeTogether = (one, other) => one === other || (!!parts[one]?.length && parts[one] === parts[other]);

/** Pages that list their scripts themselves, as all pages once did, name these where they need them; the other parts were in core.js. */
export const named = ['cards', 'map', 'contacts', 'announcements'];

const ofEdition = ['lists', ...Object.keys(editionParts)];

const data = ['jquery', 'bootstrap', 'strings', 'core'];

/** The scripts of each kind of page after settings.js and base.js. What they may weigh stands in budgets.json. */
export const kinds = {
  start: { scripts: ['strings', 'start'] },
  logon: { scripts: ['jquery', 'bootstrap', 'strings', 'logon'] },
  weblogon: { scripts: ['jquery', 'bootstrap', 'strings', 'logon', 'weblogon'] },
  main: { scripts: ['jquery', 'bootstrap', 'strings', 'menu', 'main'] },
  timeout: { scripts: ['strings', 'timeout'] },
  framed: { scripts: [...data, 'adapter', 'workflow'], parts: Object.keys(appParts) },
  older: {
    scripts: [...data, 'older', 'workflow'],
    parts: Object.keys(appParts).filter((name) => !['lists', 'views', 'devices'].includes(name)),
  },
  browser: { scripts: [...data, 'adapter', 'browser'] },
  edition: { scripts: ['jquery', 'bootstrap', 'strings', 'edition'], parts: ofEdition },
  'edition-flow': {
    scripts: ['jquery', 'bootstrap', 'strings', 'edition', 'editionflow', 'workflow'],
    parts: ofEdition.filter((name) => name !== 'editionphone'),
  },
  alternate: { scripts: ['jquery', 'second', 'strings', 'alternate'], parts: Object.keys(alternateParts) },
  mobile: { scripts: ['jquery', 'mobilekit', 'mobile'], parts: Object.keys(mobileParts) },
  'mobile-flow': {
    scripts: ['jquery', 'mobilekit', 'mobile', 'mobileflow'],
    parts: Object.keys({ ...mobileParts, ...mobileFlowParts }),
  },
  desktop: { scripts: ['jquery', 'strings', 'desktopkit', 'desktop'], parts: Object.keys(desktopParts) },
  console: { scripts: ['jquery', 'strings', 'desktopkit', 'desktoptree', 'console'], parts: Object.keys(consoleParts) },
  'desktop-main': {
    scripts: ['jquery', 'strings', 'desktopkit', 'desktop', 'desktoptree', 'desktopflow', 'desktopmain'],
    parts: ['desktopmore'],
  },
  'desktop-flow': {
    scripts: ['jquery', 'strings', 'desktopkit', 'desktop', 'desktopflow'],
    parts: Object.keys(desktopParts),
  },
  served: { scripts: data, parts: Object.keys(appParts) },
  /** A server's pages that start in Traditional Chinese. */
  'served-hant': { scripts: ['jquery', 'bootstrap', 'strings-hant', 'core'], parts: Object.keys(appParts) },
};

/** The colours that a desktop page may have, each in a sheet of its own. */
export const themes = ['standard', 'dark', 'contrast'];

/** The sheets that pages load; the others in app/styles are imported by these. */
export const pageStyles = [
  'app',
  'logon',
  'start',
  'main',
  'calendar',
  'picker',
  'second',
  'mobile',
  'desktop',
  'design',
  ...themes.map((name) => `themes/${name}`),
];
