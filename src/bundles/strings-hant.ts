// The string table for pages that start in Traditional Chinese.
import { installStrings } from '../settings/strings/language';
import { traditionalEdition } from '../settings/strings/tables';

installStrings(traditionalEdition());
