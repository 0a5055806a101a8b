// Joins one more table into a typed SELECT, by a comparison that the user chooses.
import $ from 'jquery';
import { columnsInSql, findSource, joinInto, type Source, selectAll } from '../../data/joins';
import { nameInSql } from '../../data/sqlText';
import { call, start } from '../../kit/desktop/control';
import { openDialog } from '../../kit/desktop/dialog';
import type { ComboOptions } from '../../kit/desktop/fields/combobox';
import '../../kit/desktop/fields/form';
import { asked } from '../properties/list';
import { caption, ownWords } from '../support/words';

const KINDS = ['Left Join', 'Right Join', 'Inner Join', 'Full Join', 'Cross Join'];
/**
 * It has to be spelled as in KINDS: the chosen value is compared with it, both to disable the
 * column lists and to leave them out of the validation.
 */
const CROSS = 'Cross Join';

/**
 * The caller's options are spread last, so they can replace the width and the rule that a choice
 * is required.
 */
function list(label: string, options: ComboOptions): { field: JQuery; cell: JQuery } {
  const field = $('<input>');
  const cell = $('<td></td>').append(field);
  start('combobox', field, { width: 120, required: true, ...options });
  call('combobox', field, 'textbox').attr('aria-label', label);
  return { field, cell };
}

/** The columns of a table, or of what stands in its place; the first one is chosen. */
const columns = (label: string, table: string) => {
  // `onLoad` reads `made`, so the rows must arrive after `list` has returned. A table without
  // columns gives no first row, and the value is then set to undefined.
  const made = list(label, {
    ...asked({ type: 'schema', mode: 'getColumn', commandText: `SELECT * FROM ${table}` }),
    valueField: 'value',
    textField: 'value',
    onLoad: (rows) => call('combobox', made.field, 'setValue', rows[0]?.value),
  });
  return made;
};

/**
 * Gives the text that also reads the table, whose columns are named as they stand in it; all of them when there are none. Gives nothing when the
 * user cancels.
 */
export function openJoinEditor(sql: string, table: string, chosen: readonly string[], done: (sql?: string) => void): void {
  // The columns a and b become "a,b". An empty array joins to an empty text, which is falsy, and
  // so `columnsInSql` is asked for the whole table instead.
  const all = chosen.join(',') || columnsInSql(table, []);
  // Without a source in the typed text there is nothing to join to: no dialog opens, and `done`
  // gets a plain SELECT from the new table at once.
  const source = findSource(sql);
  if (source) ask(sql, source, { table, columns: all }, done);
  else done(selectAll(table, all));
}

function ask(sql: string, source: Source, given: { table: string; columns: string }, done: (sql?: string) => void): void {
  const { table } = given;
  // The source brings its own label and its own text for the query; the added table is shown under
  // its plain name and goes through `nameInSql` only for the query.
  const [own, other] = [columns(source.text, source.table), columns(table, nameInSql(table))];
  const kind = list('Join', {
    data: KINDS.map((value) => ({ value, text: value })),
    value: KINDS[0],
    onChange(value) {
      // A cross join has no comparison, so both column lists are switched off; any other kind
      // switches them on again.
      for (const { field } of [own, other]) call('combobox', field, value === CROSS ? 'disable' : 'enable');
    },
  });
  const word = (words: string): JQuery => $('<td></td>').text(words);
  const form = $('<table class="form-table join-form"></table>').append(
    $('<tr></tr>').append(word(''), kind.cell, word(''), word(table)),
    $('<tr></tr>').append(word('On'), own.cell, word('='), other.cell),
  );
  const chosenIn = ({ field }: typeof kind): string => call('combobox', field, 'getValue');
  // Stays undefined until OK has passed its checks, and this is how cancelling is told from a
  // result.
  let joined: string | undefined;
  const close = (): void => call('dialog', dialog, 'close');
  const ok = (): void => {
    const isCross = chosenIn(kind) === CROSS;
    // A cross join validates the kind alone, the others the kind and both columns. The first list
    // that fails ends the check, and the dialog stays open.
    if (![kind, ...(isCross ? [] : [own, other])].every(({ field }) => call('combobox', field, 'validate'))) return;
    // Must be set before `close`, since closing hands it on.
    joined = joinInto(sql, source, { ...given, kind: chosenIn(kind), on: [chosenIn(own), chosenIn(other)] });
    close();
  };
  const dialog = openDialog({
    title: ownWords('Join SQL Command Text Editor'),
    width: 350,
    content: form,
    buttons: [
      { text: caption('ok'), iconCls: 'icon-ok', main: true, onclick: ok },
      { text: caption('cancel'), iconCls: 'icon-cancel', onclick: close },
    ],
    // The one place where `done` is called once the dialog is open, whichever way it was closed.
    onClose: () => done(joined),
  });
}
