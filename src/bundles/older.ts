// The older build of the extension file, for pages that load it in place of adapter.js.
import './adapter';
import '../controls/older';
