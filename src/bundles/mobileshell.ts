// The way into the pages made for phones: log-on, menu and password.
import '../mobile/pages/logon';
import '../mobile/pages/main';
import '../mobile/pages/password';
