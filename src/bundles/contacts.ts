// The address-book page's own script.
import '../shell/contacts/page';
