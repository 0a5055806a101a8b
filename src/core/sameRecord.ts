// The question whether a record on the server is the one that the user has entered, asked when its save got no answer.
import $ from 'jquery';
import { text } from '../data/texts';
import { type Resemblance, tellingFields } from '../data/unanswered';
import { family, markerOf } from './family';

/** So many fields are enough to know a record again. */
const SHOWN = 8;

/** What the page calls a field of these rows, in a form or above a column. */
function captionOf(controls: JQuery, field: string): string {
  const label = controls
    .find('.form-field, th')
    .filter((_, one) => $.parseOptions(one).field === field)
    .first();
  return label.text().trim() || `${$.parseOptions(label).title ?? field}`;
}

/** Days have no time. Drawings and the like, which nobody can read, give nothing. */
function shown(value: unknown): string {
  const line = `${value ?? ''}`.replace(/T00:00:00(\.0+)?$/, '');
  return /\S{60}/.test(line) ? '' : line;
}

/** The record with its keys first, then what is not as it was entered, then the rest. */
export function tableOf(resemblance: Resemblance, controls: JQuery): JQuery {
  const { remoteName, stored, sent, differences } = resemblance;
  const own = controls.filter((_, control) => $.parseOptions(control).remoteName === remoteName);
  const fields = tellingFields(resemblance).filter((field) => differences.includes(field) || shown(stored[field]));
  const lines = fields.slice(0, SHOWN).map((field) => {
    const value = $('<td>').text(shown(stored[field]) || '–');
    if (differences.includes(field))
      value.append($('<div class="text-warning">').text(`${text('asEntered')} ${shown(sent[field]) || '–'}`));
    return $('<tr>').append($('<th scope="row">').text(captionOf(own, field)), value);
  });
  return $('<table class="table table-condensed">').append($('<tbody>').append(lines));
}

export function askIfSame(resemblance: Resemblance, answer: (same: boolean) => void): void {
  const { bindDialog, open, close, remove } = family().skin.form;
  let isSame = false;
  const end = (same: boolean) => (): void => {
    isSame = same;
    close(dialog[0]);
  };
  const dialog = $.createModal({
    id: 'sameRecord',
    title: text('isStored'),
    body: $('<div>').append($('<p>').text(text('isSame')), tableOf(resemblance, $(`${markerOf('form')}, ${markerOf('datagrid')}`))),
    buttons: [
      { text: text('notSame'), btnCls: 'btn-default', handler: end(false) },
      { text: text('isMine'), btnCls: 'btn-primary', handler: end(true) },
    ],
  });
  dialog.find('.close').remove(); // there is no third way
  bindDialog(dialog[0], {
    opens: () => undefined,
    opened: () => undefined,
    closed() {
      remove(dialog[0]);
      answer(isSame);
    },
  });
  open(dialog[0], true);
}
