// Whether the rows of a source hold what the controls that show them ask for.
import $ from 'jquery';
import { meant } from '../../data/meant';
import type { Options } from '../../data/options';
import type { Row } from '../../data/records';
import { written } from './markup';
import { idOf, tell, whatExists } from './tell';
import type { Vocabulary } from './vocabulary';

/** Such a column need not show a field: it makes something of the whole row. */
function hasOwnFormatter({ formatter }: Options): boolean {
  const { methods = {} } = ($.fn as unknown as Record<string, { methods?: object } | undefined>).datagrid ?? {};
  return typeof formatter === 'function' && !Object.values(methods).includes(formatter);
}

const listOf = (value: unknown): Options[] => (Array.isArray(value) ? value : []);

/** Whoever reads these rows: the options themselves, or a lookup that stands inside them, such as that of a column. */
const readersIn = (options: Options, source: string): Options[] => [
  ...(options.remoteName === source ? [options] : []),
  ...Object.values(options).flatMap((value) => ($.isPlainObject(value) ? readersIn(value as Options, source) : [])),
];

export function checkRows(words: Vocabulary, source: string, rows: readonly Row[]): void {
  const held = [...new Set(rows.flatMap(Object.keys))];
  const ask = (where: string, what: string, field: unknown, mustBe = true): void => {
    if (typeof field !== 'string' || !field || held.includes(field) || !(mustBe || meant(field, held))) return;
    tell(where, `${what} is "${field}", but the rows of ${source} lack that${whatExists(field, held)}`);
  };
  const askAll = (where: string, options: Options): void => {
    for (const reader of readersIn(options, source)) {
      for (const [name, value] of Object.entries(reader)) if (words.fields.test(name)) ask(where, name, value);
      for (const { field } of listOf(reader.columns)) ask(where, "a column's field", field);
      for (const { sourceField } of listOf(reader.columnMatchs)) ask(where, 'a sourceField', sourceField);
    }
  };
  for (const control of held.length ? Object.keys(words.controls) : []) {
    for (const element of document.querySelectorAll(`.${words.marker}${control}`)) {
      const options = written(words, element);
      const where = `${control} ${idOf(element)}`;
      askAll(where, options);
      const { find, called } = words.parts[control] ?? {};
      for (const part of find ? element.querySelectorAll(find) : []) {
        const own = written(words, part);
        askAll(`${where} ${called} "${own.field}"`, own);
        // A form may have fields of the page's own.
        if (options.remoteName === source) ask(where, `a ${called}'s field`, own.field, called === 'column' && !hasOwnFormatter(own));
      }
    }
  }
}
