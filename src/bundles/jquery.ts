// The element kit, as the page's one global.
import '../kit/jquery';
