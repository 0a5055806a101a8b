// Settings and lists that are saved whole: what a page sends replaces all that the server has. So it goes there only after it has been read, and
// with what others have changed since.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import { rowSets } from '../../data/rowset/rowset';
import { text } from '../../data/texts';
import { page } from '../../designer/support/page';
import { askServer, type DesignFields } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { caption } from '../../designer/support/words';
import { call, start } from '../../kit/desktop/control';
import { firstPlace } from '../../kit/desktop/layers';
import { alert } from '../../kit/desktop/messages';
import type { TreeOptions } from '../../kit/desktop/tree';

/** Each setting as it was read, and as it has gone out since without an answer: as JSON texts, since rows are changed in place. */
type Known = Record<string, string[] | undefined>;
const read = new WeakMap<Element, Known>();

/** What nobody has entered reads alike, however it is stored. */
const asText = (value: unknown): string => (value === undefined || value === null || `${value}` === '' ? '' : JSON.stringify(value));
const asRead = (settings: object): Known => Object.fromEntries(Object.entries(settings).map(([name, value]) => [name, [asText(value)]]));

function showFailure(part: JQuery, again: () => void): void {
  const button = $('<button type="button" class="button"></button>').text(caption('tryAgain'));
  const notice = $('<div class="notice" role="alert"></div>').append($('<p></p>').text(text('settingsNotRead')), button);
  button.on('click', () => {
    notice.remove();
    part.prop('hidden', false);
    again();
  });
  part.prop('hidden', true).last().after(notice);
}

/** Reads the settings that a part of the page shows: until they are there nothing can be entered. */
export function readSettings<Settings extends object>(part: JQuery, type: string, show: (settings: Settings) => void): void {
  const place = part.parent();
  part.prop('inert', true);
  page.loading(place);
  askServer<Settings>(
    { type, mode: 'load' },
    {
      json: true,
      done(settings) {
        if (!part[0]?.isConnected) return; // its page has been closed, and perhaps opened anew
        for (const element of part.get()) read.set(element, asRead(settings));
        show(settings);
      },
      failed(request) {
        if (!part[0]?.isConnected) return;
        showFailure(part, () => readSettings(part, type, show));
        page.showError(request);
      },
      ended() {
        page.loaded(place);
        part.prop('inert', false);
        // The keyboard has waited at the dialog itself.
        if (document.activeElement?.matches('dialog')) firstPlace(part[0])?.focus();
      },
    },
  );
}

/** Goes on when what the user sees is all that there is. */
function ifKnown(isKnown: boolean, save: () => void): void {
  if (isKnown) save();
  else void alert(text('readFirst'), { icon: 'error' });
}

export const ifSettingsRead = (part: JQuery, save: () => void): void =>
  ifKnown(
    part.get().some((element) => read.has(element)),
    save,
  );

/** A route is known by its name, any other row by all that it says: an address may be open for several databases. */
const nameOf = (row: unknown): unknown => (row as Row).name ?? JSON.stringify(row);

/**
 * A list as it has been changed here, with the rows that others have added since it was read, and without those that they have taken away. Of one
 * that both have changed this user's holds.
 */
function merged(own: unknown, known: string[], now: unknown): unknown {
  if (!Array.isArray(own) || !Array.isArray(now)) return own;
  const textsOf = (rows: unknown[]): string[] => rows.map((row) => JSON.stringify(row));
  const [mine, stored] = [own, now].map(textsOf);
  const former = known.map((text) => textsOf(JSON.parse(text || '[]')));
  const kept = own.filter((_, i) => stored.includes(mine[i]) || !former.every((rows) => rows.includes(mine[i])));
  const names = kept.map(nameOf);
  return [...kept, ...now.filter((row, i) => ![mine, ...former].flat().includes(stored[i]) && !names.includes(nameOf(row)))];
}

/** Saves the settings of that part. What nobody has changed here goes back as the server has it by now; `done` gets all that is stored then. */
export function saveSettings(part: JQuery, type: string, data: Row, done: (stored: Row) => void): void {
  const known = read.get(part[0]) ?? {};
  const own = Object.entries(data).filter(([name, value]) => (known[name] ?? ['']).some((text) => text !== asText(value)));
  const save = (now: Row): void => {
    const changed = own.map(([name, value]) => [name, merged(value, known[name] ?? [''], now[name])]);
    const whole: Row = { ...data, ...now, ...Object.fromEntries(changed) };
    askServer(
      { type, mode: 'save', data: whole },
      {
        progress: 'saving',
        done() {
          read.set(part[0], asRead(whole));
          done(whole);
        },
        failed(request) {
          if (isUnanswered(request)) for (const [name, value] of own) known[name] = [...(known[name] ?? ['']), asText(value)];
          tellUnsaved(request);
        },
      },
    );
  };
  askServer<Row>({ type, mode: 'load' }, { json: true, isRead: true, progress: 'saving', done: save });
}

/** What the server has in a list now: somebody may have changed it since the page has read it. */
export const readAnew = <Answer>({ url, queryParams }: Pick<TreeOptions, 'url' | 'queryParams'>, done: (answer: Answer) => void): void =>
  askServer<Answer>({ ...queryParams } as DesignFields, { address: url, json: true, isRead: true, progress: 'saving', done });

export function ifRowsRead(grid: JQuery, save: () => void): void {
  const set = rowSets.get(grid[0]);
  ifKnown(set?.unread === false && !set.reading, save);
}

export const ifTreeRead = (tree: JQuery, save: () => void): void => ifKnown(call('tree', tree, 'isWhole'), save);

/** Reads the rows anew, with these parameters in place of former ones. Until they have come nobody knows what there is. */
export function readRows(grid: JQuery, params: Record<string, unknown> = {}): void {
  const { url, queryParams } = call('datagrid', grid, 'options');
  start('datagrid', grid, { url, queryParams: { ...queryParams, ...params }, page: 1, data: undefined });
}
