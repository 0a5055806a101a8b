// The language tables as pages see them: the 325 texts of a language, and the extra texts as members that no listing shows.
import { en, type TextKey } from './en';
import { type ExtraKey, extra } from './extra';
import { zhHans } from './zh-hans';
import { zhHant } from './zh-hant';

/** The texts by key. A key taken from data (a server's message, a status code) may have none. */
export type Texts = Record<TextKey | ExtraKey, string> & { [key: string]: string | undefined };

/** All three are made on every page, so nothing is copied. */
function table(texts: Record<string, string>, extras: Record<ExtraKey, string>): Texts {
  for (const [key, value] of Object.entries(extras)) Object.defineProperty(texts, key, { value, writable: true, configurable: true });
  return texts as Texts;
}

export const english = table(en, extra.en);
export const traditional = table(zhHant, extra.zhHant);
export const simplified = table(zhHans, extra.zhHans);

/** An edition of the string table: what a page starts with, and which tags choose another language. */
export interface Edition {
  start: Texts;
  /** The first prefix that a tag begins with decides; any other tag leaves the table in force. */
  choices: readonly (readonly [prefixes: readonly string[], texts: Texts])[];
}

const TRADITIONAL_TAGS = ['zh-tw', 'zh-hant', 'zh-cmn-hant'];
const SIMPLIFIED_TAGS = ['zh-cn', 'zh-hans', 'zh-cmn-hans'];

/** The edition of the app's pages. */
export const standardEdition: Edition = {
  start: english,
  choices: [
    [TRADITIONAL_TAGS, traditional],
    [SIMPLIFIED_TAGS, simplified],
  ],
};

/** The table that a tag chooses, or undefined when the one in force stays. */
export const choose = (edition: Edition, tag: string): Texts | undefined =>
  edition.choices.find(([prefixes]) => prefixes.some((prefix) => tag.startsWith(prefix)))?.[1];

/** The edition that starts in Traditional Chinese, without the texts of the address book. */
export function traditionalEdition(): Edition {
  const without = ['CompanyName', 'DisplayName', 'EnterNameOrExtension', 'Extension', 'FullName', 'UpdateAddressBook'];
  const reduced = (texts: Texts, extras: Record<ExtraKey, string>): Texts =>
    table(Object.fromEntries(Object.entries(texts).filter(([key]) => !without.includes(key))) as Record<string, string>, extras);
  return {
    start: reduced(traditional, extra.zhHant),
    choices: [
      [['en'], reduced(english, extra.en)],
      [SIMPLIFIED_TAGS, reduced(simplified, extra.zhHans)],
    ],
  };
}
