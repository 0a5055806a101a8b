// What the app's own pages load over the core: the data handler's protocol, its error display, and the device controls.
import '../core/adapter/handlers';
