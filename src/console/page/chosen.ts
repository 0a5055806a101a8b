// The selectors of the console's solution and database, and what follows from their choices.
import $ from 'jquery';
import { ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { marked } from '../../kit/desktop/names';

interface Options {
  queryParams?: { type?: string };
  valueField?: string;
}

export const optionsFor = (selector: JQuery): Options => call('combobox', selector, 'options') as Options;
export const typeOf = (selector: JQuery): string => optionsFor(selector).queryParams?.type ?? '';

export const selectors = (): JQuery[] =>
  $(marked('combobox'))
    .get()
    .map((element) => $(element))
    .filter((selector) => ['solution', 'database'].includes(typeOf(selector)));

/** What whoever makes pages has to know before while another database is chosen than the one that they read: the first. */
export function databaseNote(): string {
  const selector = selectors().find((one) => typeOf(one) === 'database');
  const [first] = selector ? call('combobox', selector, 'getData') : [];
  const isOther = first && selector?.data('taken') !== first.name;
  return isOther ? ownWords('Pages read the database {0}, whichever is chosen here.').replace('{0}', () => `${first.name}`) : '';
}
