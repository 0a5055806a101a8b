// Which scripts each kind of page loads, in this order, after settings.js, base.js and lib.js.
// The build refuses a module that stands in two scripts of one page.
export const pages = {
  start: ['strings', 'start'],
  logon: ['strings', 'logon'],
  main: ['strings', 'menu', 'main'],
  timeout: ['strings', 'timeout'],
  browser: ['strings', 'core', 'adapter', 'browser'],
  framed: ['strings', 'cards', 'core', 'adapter', 'expired'],
  served: ['strings', 'core'],
};

/** The sheets that pages load; the others in app/styles are imported by these. */
export const pageStyles = ['app', 'logon', 'start', 'main'];
