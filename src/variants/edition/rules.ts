// The rules of default values and checks. The page that the server delivers also answers for the values that it computes.
import $ from 'jquery';
import { setRemoteRules } from '../../core/remoteRules';
import { installRules, rulePage } from '../../core/ruleTables';
import { DATE_WORDS, sharedDefaults } from '../../data/rules/defaults';
import { ask } from '../../platform/requests';

const { today, firstday, lastday, firstdaylm: firstdayLM, lastdaylm: lastdayLM } = DATE_WORDS;
const days = { firstday, lastday, firstdayLM, lastdayLM };
const words = { today, ...days };

const rules = {
  ...sharedDefaults({ ...rulePage, words }),
  function: ([name]: unknown[]) => rulePage.callFunction(`${name}`, ''),
};
installRules(rules, 'all');
Object.assign($.fn.defaultValue, {
  /** The day that one of these words names, for page scripts. */
  getDate(word: keyof typeof days): Date | undefined {
    const now = new Date();
    return days[word]?.(now.getFullYear(), now.getMonth());
  },
});

/** Page scripts may name another address in `currentUrl`. */
const page = (): string => (window as { currentUrl?: string }).currentUrl || window.location.href;

/** A member of the client's information; the empty text when the server does not answer. */
const getClientInfo = (key: string): string => ask(page(), { mode: 'clientinfo', key }) ?? '';
Object.assign(window, { getClientInfo });

setRemoteRules((fields) => ask(fields.mode === 'default' ? window.location.href : page(), fields));
