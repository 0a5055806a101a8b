// The language tables as pages see them: the 325 texts of a language as own members, the extra texts behind them,
// and nothing else, so that a word taken from a server's answer never finds a built-in member.
import { en, type TextKey } from './en';
import { type ExtraKey, extra } from './extra';
import { zhHans } from './zh-hans';
import { zhHant } from './zh-hant';

/** The texts by key. A key taken from data (a server's message, a status code) may have none. */
export type Texts = Record<TextKey | ExtraKey, string> & { [key: string]: string | undefined };

const table = (texts: Record<TextKey, string>, extras: Record<ExtraKey, string>): Texts =>
  Object.assign(Object.create(Object.assign(Object.create(null), extras)), texts);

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
  const reduced = (texts: Texts): Texts => {
    const copy: Texts = Object.assign(Object.create(Object.getPrototypeOf(texts)), texts);
    for (const key of without) delete copy[key];
    return copy;
  };
  return {
    start: reduced(traditional),
    choices: [
      [['en'], reduced(english)],
      [SIMPLIFIED_TAGS, reduced(simplified)],
    ],
  };
}
