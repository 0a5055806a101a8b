// The log-on page and the password page.
import $ from 'jquery';
import '../settings/handlers';
import { installLogonPage } from '../settings/logon/page';
import { startPasswordPage, submitAccount } from '../settings/password';

installLogonPage();
window.submitAccount = submitAccount;
$(startPasswordPage);
