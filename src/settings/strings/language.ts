// The language of a page: the table in force is the global `locale`, read by every script at the moment it shows a text.
import { local } from '../../platform/storage';
import { choose, type Edition, type Texts } from './tables';

declare global {
  var locale: Texts;
}

const named = (name: string): HTMLElement[] => [...document.getElementsByName(name)];

function setTexts(elements: Iterable<HTMLElement>, text: string): void {
  for (const element of elements) element.textContent = text;
}

const LABELLED = ['user', 'password', 'database', 'solution'] as const;

const fillLogon = (): void => {
  document.title = locale.logon;
  setTexts(named('logon'), locale.logon);
  setTexts(named('logonText'), locale.logonText);
  for (const field of LABELLED) setTexts(document.querySelectorAll<HTMLElement>(`label[for="${field}"]`), locale[field]);
};

/** The fixed elements of the app's own pages, by what the page's address contains; the first that occurs decides. */
const pageTexts: readonly (readonly [page: string, fill: () => void])[] = [
  ['default.htm', () => (document.title = locale.Initial)],
  ['index.html', fillLogon],
  [
    'main.html',
    () => {
      document.title = locale.Main;
      setTexts(named('Favorite'), locale.Favorite);
    },
  ],
  [
    'timeout.html',
    () => {
      document.title = locale.timeoutLogon;
      for (const element of named('Continue')) element.innerHTML = locale.Continue;
      setTexts(named('LoginAgain'), locale.LoginAgain);
      setTexts(document.querySelectorAll<HTMLElement>('.description'), locale.timeoutLogon);
    },
  ],
  ['/logon', fillLogon], // the same page as browsers get it from the server
];

/** Puts the texts in force into the page's fixed elements. */
export function setUiText(): void {
  pageTexts.find(([page]) => window.location.href.includes(page))?.[1]();
}

/** Makes an edition the page's string table; `setLocale` remembers the tag for the pages that follow. */
export function installStrings(edition: Edition): void {
  function setLocale(language?: string): void {
    if (language) {
      local.set('langCode', language);
      const chosen = choose(edition, language);
      if (chosen) {
        window.locale = chosen;
        // Chinese signs have a Traditional and a Simplified shape; the browser picks the font by this tag.
        document.documentElement.lang = language;
      }
    }
    window.setUiText();
  }
  const gettingPreferredLanguageError = (): void => console.log('Error getting Preferred Language');
  Object.assign(window, { locale: edition.start, setLocale, setUiText, gettingPreferredLanguageError });
}

declare global {
  interface Window {
    /** Chooses the page's language by a tag such as "zh-hant-tw", in lower case as the phone names it. */
    setLocale(language?: string): void;
    setUiText(): void;
    gettingPreferredLanguageError(): void;
  }
}
