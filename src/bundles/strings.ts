// The texts of the app, in the language of its user.
import { installStrings } from '../settings/strings/language';
import { standardEdition } from '../settings/strings/tables';

installStrings(standardEdition);
