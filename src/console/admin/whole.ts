// Settings and lists that are saved whole: what a page shows replaces all that the server has, so it goes there only after it has been read.
import $ from 'jquery';
import { rowSets } from '../../data/rowset/rowset';
import { text } from '../../data/texts';
import { page } from '../../designer/support/page';
import { design } from '../../designer/support/request';
import { call, start } from '../../kit/desktop/control';
import { firstPlace } from '../../kit/desktop/layers';
import { alert } from '../../kit/desktop/messages';

const read = new WeakSet<Element>();

function showFailure(part: JQuery, again: () => void): void {
  const button = $('<button type="button" class="button"></button>').text(text('tryAgain').trim());
  const notice = $('<div class="notice" role="alert"></div>').append($('<p></p>').text(text('settingsNotRead')), button);
  button.on('click', () => {
    notice.remove();
    part.prop('hidden', false);
    again();
  });
  part.prop('hidden', true).last().after(notice);
}

/** Reads the settings that a part of the page shows: until they are there nothing can be entered. */
export function readSettings<Settings>(part: JQuery, type: string, show: (settings: Settings) => void): void {
  const place = part.parent();
  part.prop('inert', true);
  page.loading(place);
  design<Settings>(
    { type, mode: 'load' },
    {
      json: true,
      done(settings) {
        for (const element of part.get()) read.add(element);
        show(settings);
      },
      failed(request) {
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
