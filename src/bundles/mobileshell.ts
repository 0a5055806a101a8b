// The way into the pages made for phones: log-on, menu and password.
import '../mobile/logon';
import '../mobile/main';
import '../mobile/password';
