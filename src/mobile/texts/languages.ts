// The codes under which the server's text tables keep their languages.

type Code = 'ENG' | 'HKG' | 'SIM' | 'TRA';

const TAGS: Record<string, Code> = {
  'zh-hk': 'HKG',
  'zh-hans-cn': 'SIM',
  'zh-cn': 'SIM',
  'zh-hant-tw': 'TRA',
  'zh-tw': 'TRA',
};

/** Scripts without a country: only the texts of controls know them. */
const SCRIPTS: Record<string, Code> = { 'zh-hans': 'SIM', 'zh-hant': 'TRA' };

export const messageLanguage = (tag = ''): Code => TAGS[tag.toLowerCase()] ?? 'ENG';
export const controlLanguage = (tag = ''): Code => SCRIPTS[tag.toLowerCase()] ?? messageLanguage(tag);
