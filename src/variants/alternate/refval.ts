// A field whose value can be picked from the rows of another table. It shows the value itself.
import $ from 'jquery';
import type { LookupDialogOptions } from '../../controls/refval/lookupDialog';
import { addButton, buttonOf, lockInput } from '../../core/inputButton';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { asText } from '../../data/values';
import { begin, createObj, optionsOf, run } from '../../kit/control/registry';
import { late } from '../../kit/late';

const dialog = late(() => import('../../controls/refval/lookupDialog'));
// The listener sits on the document, so it also serves fields added later. The first focus in such
// a field uses it up.
$(document).one('focusin', '.semantic-refval', dialog.ahead);

const optionsFor = (input: HTMLElement): LookupDialogOptions => optionsOf<LookupDialogOptions>($(input), 'refval');

function pick(input: HTMLElement, row: Row): void {
  run('refval', $(input), 'setValue', [row[optionsFor(input).valueField ?? '']]);
  // jQuery's `val` fires no event, so listeners hear of a pick only through this trigger. A script
  // that calls `setValue` itself stays unheard.
  $(input).trigger('change');
}

const methods = {
  options: (set: JQuery): LookupDialogOptions => optionsOf<LookupDialogOptions>(set, 'refval'),
  init(set: JQuery, given?: LookupDialogOptions): void {
    for (const input of set.get()) {
      begin<LookupDialogOptions>(input, 'refval', given);
      addButton(input, { icon: 'search', title: text('query').trim() });
      // The button must exist by now, because `bindEvent` looks it up to attach the click.
      run('refval', $(input), 'bindEvent', []);
    }
  },
  bindEvent(set: JQuery): void {
    for (const input of set.get() as HTMLInputElement[]) {
      // Options are read when the dialog opens, not when the handler is bound, so changes made
      // after `init` still count. Each call adds one more handler, so bind a field once.
      buttonOf(input).on('click', ({ currentTarget }) =>
        dialog.press(currentTarget, ({ openLookup }) => openLookup(input, optionsFor(input), (row) => pick(input, row))),
      );
    }
  },
  /** The dialog asks for the field's own conditions: it has none. */
  getWhereItems: () => [],
  getValue: (set: JQuery): unknown => set.val(),
  setValue: (set: JQuery, value?: unknown): void => void set.val(asText(value)),
  readonly: (set: JQuery, locked?: boolean): void => lockInput(set, locked),
};

Object.assign($.fn, { refval: createObj('refval', { methods }) });
