// The older build of the extension file, for pages that load it in place of adapter.js. It changes device fields and carousels too.
import './adapter';
import './devices';
import './lists';
import './views';
import '../controls/older';
