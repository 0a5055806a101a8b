// What moves pages and tables: the console's dialogs for files, and the tool that copies them elsewhere.
import '../console/transfer/importexport';
import '../console/transfer/menu';
