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

export function checkRows(words: Vocabulary, source: string, rows: readonly Row[]): void {
  const held = [...new Set(rows.flatMap(Object.keys))];
  const ask = (where: string, what: string, field: unknown, mustBe = true): void => {
    if (typeof field !== 'string' || !field || held.includes(field) || !(mustBe || meant(field, held))) return;
    tell(where, `${what} is "${field}", but the rows of ${source} lack that${whatExists(field, held)}`);
  };
  for (const control of held.length ? Object.keys(words.controls) : []) {
    for (const element of document.querySelectorAll(`.${words.marker}${control}`)) {
      const options = written(words, element);
      if (options.remoteName !== source) continue;
      const where = `${control} ${idOf(element)}`;
      for (const [name, value] of Object.entries(options)) if (words.fields.test(name)) ask(where, name, value);
      for (const { field } of listOf(options.columns)) ask(where, "a column's field", field);
      const { find, called } = words.parts[control] ?? {};
      for (const part of find ? element.querySelectorAll(find) : []) {
        const own = written(words, part);
        // A form may have fields of the page's own.
        ask(where, `a ${called}'s field`, own.field, called === 'column' && !hasOwnFormatter(own));
      }
    }
  }
}
