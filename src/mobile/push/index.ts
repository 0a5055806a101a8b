// Push messages. The log-on page and pages that list them load it.
import './list';
import './register';
