// Settings of this installation. Every page of the app loads this file first.
// After a change, pack the app again (or, on a web server, put this file beside the pages): nothing else needs to be built.

// The application server's address: scheme, host and the site's folder, without a "/" at the end.
// As it stands, the pages ask the server that they come from. An app that is installed on a phone has no such server,
// so write the customer's address there, for example: window.webSiteUrl = 'https://erp.example.com/app';
window.webSiteUrl = window.location.origin;

// The database and the solution that a log-on takes without asking. Leave one empty ('') and the user chooses it.
window.defaultDatabase = 'DW_CRUD';
window.defaultSolution = 'SOLUTION1';

// true: the main page shows its workflow tabs and the headers of its work lists in the user's language.
window.isFlow = false;

// This app's own version. The server can ask for a newer one; empty (''): it is never asked.
window.currentVersion = '1.1.8';

// The maps of customers and places: the vendor ('google', 'baidu', 'qq' or 'amap') and the key that the vendor gave your firm.
// Without a key, pages show a place's coordinates in the map's stead.
// A page may name its own in a script before all others.
window.MAP_TYPE = window.MAP_TYPE ?? 'google';
window.MAP_KEY = window.MAP_KEY ?? '';
