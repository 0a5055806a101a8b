// Which scripts each kind of page loads, in this order, after settings.js, base.js and lib.js.
// The build refuses a module that stands in two scripts of one page.
export const pages = {
  start: ['strings', 'start'],
  logon: ['strings', 'logon'],
  main: ['strings', 'menu', 'main'],
  timeout: ['strings', 'timeout'],
  browser: ['strings', 'core', 'adapter', 'browser'],
  framed: ['strings', 'cards', 'core', 'adapter', 'expired', 'map'],
  older: ['strings', 'cards', 'core', 'older', 'expired', 'map'],
  contacts: ['strings', 'core', 'adapter', 'expired', 'contacts'],
  announcements: ['strings', 'core', 'adapter', 'expired', 'announcements'],
  served: ['strings', 'core'],
};

/** Modules of core.js that the scripts after it read there instead of running a copy of their own. */
export const published = [
  'src/core/errors.ts',
  'src/core/registry.ts',
  'src/core/startup.ts',
  'src/core/transport.ts',
  'src/core/upload.ts',
  'src/kit/dialogs.ts',
  'src/kit/inputButton.ts',
];

/** The sheets that pages load; the others in app/styles are imported by these. */
export const pageStyles = ['app', 'logon', 'start', 'main', 'calendar', 'picker'];
