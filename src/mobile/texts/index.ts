// The texts of phone pages in the user's language. The server keeps two tables: one for the texts of controls, one for single messages.
import $ from 'jquery';
import { send } from '../../platform/requests';
import { baseAddress } from '../../platform/settings';
import { local, session } from '../../platform/storage';
import { controlNamed, createTable } from '../control/registry';
import { toJSONString } from '../server/json';
import { controlLanguage, messageLanguage } from './languages';

const TRANSLATED = [
  'logon',
  'main',
  'changePassword',
  'datagrid',
  'form',
  'query',
  'validate',
  'file',
  'flow',
  'warning',
  'devices',
  'geolocation',
] as const;
const LONGEST_WAIT = 3000;

/** Undefined for an answer that is no table. */
function readTable(answer: string): Document | undefined {
  const table = new DOMParser().parseFromString(answer, 'text/xml');
  return table.querySelector('parsererror') ? undefined : table;
}

const within = (elements: readonly (Document | Element)[], name: string): Element[] => [
  ...new Set(elements.flatMap((element) => Array.from(element.getElementsByTagName(name)))),
];

const joined = (elements: readonly Element[]): string => elements.map(({ textContent }) => textContent).join('');

let controlTexts: { table: Document; language: string } | undefined;
export const languageInitialized = (): boolean => !!controlTexts;

/** Controls that have their texts; a page that is fetched may bring others. */
const filled = new Set<string>();

/** Puts the texts in the place of the English ones that the controls bring. */
export function fillControls(): void {
  if (!controlTexts) return;
  for (const name of TRANSLATED) {
    const { marker, defaults } = controlNamed(name) ?? {};
    if (!defaults || filled.has(name)) continue;
    filled.add(name);
    const own = marker ? within([controlTexts.table], marker) : [];
    for (const key of Object.keys(defaults)) {
      const found = within(within(own, key), controlTexts.language);
      if (found.length) defaults[key] = joined(found);
    }
  }
}

function fill(answer: string, tag: string): void {
  const table = answer ? readTable(answer) : undefined;
  if (!table) return;
  controlTexts = { table, language: controlLanguage(tag) };
  filled.clear();
  fillControls();
}

const CONTROL_TEXTS = 'sysmsg.mobile.xml';

/** Past all caches: a table may have changed with the last release. */
const tableAddress = (file: string): string => `${baseAddress()}/${file}?_=${Date.now()}`;

/** For page scripts: the texts are there when the call returns. */
export function initLanguage(tag: string): void {
  send<string>(tableAddress(CONTROL_TEXTS), {}, { method: 'GET', sync: true, success: (answer) => fill(answer, tag) });
}

/**
 * Before a page is created: its texts are on their way as long as this waits. Without a stored language they stay English. The first page of a
 * run of the app asks for them; the next ones find them.
 */
export function textsReady(): Promise<void> {
  const tag = local.get('language');
  if (!controlTexts && tag) fill(session.get(CONTROL_TEXTS), tag);
  if (controlTexts || !tag) {
    fillControls();
    return Promise.resolve();
  }
  return new Promise((done) => {
    const success = (answer: string): void => {
      fill(answer, tag);
      if (controlTexts) session.set(CONTROL_TEXTS, answer);
    };
    send<string>(tableAddress(CONTROL_TEXTS), {}, { method: 'GET', timeout: LONGEST_WAIT, success, completion: done });
  });
}

/** Texts by key, read when one is asked for that isn't there. */
function createMessages<Missing>(load: (keys: readonly string[], texts: Map<string, string>) => void, missing: Missing) {
  const texts = new Map<string, string>();
  return createTable({
    getValue(key: string): string | Missing {
      if (!texts.get(key)) load([key], texts);
      return texts.get(key) ?? missing;
    },
    load: (keys: readonly string[]): void => load(keys, texts),
  });
}

/** Messages by their path in the server's table, such as "Web/webClientMainFlow/UIText". */
export const sysmsgTable = createMessages(([path], texts) => {
  const success = (answer: string): void => {
    const table = readTable(answer);
    const names = [...path.split('/'), messageLanguage(local.get('language'))];
    if (table) texts.set(path, joined(names.reduce<(Document | Element)[]>(within, [table]) as Element[]));
  };
  send<string>(tableAddress('sysmsg.xml'), {}, { method: 'GET', sync: true, success });
}, '');

const pageAddress = (): string => (globalThis as { currentUrl?: string }).currentUrl || window.location.href;

/** Messages that the server's page itself computes. */
export const sysmsg = createMessages((keys, texts) => {
  const success = (answer: Record<string, string>): void => {
    for (const [key, text] of Object.entries(answer ?? {})) texts.set(key, text);
  };
  send(pageAddress(), { mode: 'message', keys: toJSONString(keys) }, { sync: true, json: true, success });
}, undefined);

Object.assign($, { initLanguage, sysmsg, sysmsgTable });
