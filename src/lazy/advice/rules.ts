// The rules that default values and checks name in a text, such as maxLength[200].
import $ from 'jquery';
import { meant } from '../../data/meant';
import type { Options } from '../../data/options';
import { pageHas, tell, whatExists } from './tell';
import type { Sentences } from './vocabulary';

type Told = Record<'default rule' | 'check rule', Sentences>;

/** What the options `defaultValue` and `validType` can't mean. */
export const rulesOf =
  (told: Told) =>
  (where: string, { defaultValue, validType }: Options): void => {
    const check = (option: string, text: unknown, type: 'defaultValue' | 'validatebox', sentences: Sentences): void => {
      const [name] = /[A-Za-z_]+/.exec(`${text ?? ''}`) ?? [];
      if (!name) return;
      const rules = Object.keys($.fn[type].defaults.rules);
      if (!rules.includes(name))
        tell(where, `${option} names the rule "${name}", which this page lacks${whatExists(name, rules, sentences)}`);
      const called = name === 'function' && /\[\s*['"]([^'"]*)/.exec(`${text}`)?.[1];
      if (called && !pageHas(called)) tell(where, `${option} calls "${called}", which is no global function of this page`);
    };
    check('defaultValue', defaultValue, 'defaultValue', told['default rule']);
    check('validType', validType, 'validatebox', told['check rule']);
  };

/** `show` writes a value by a format; where that gives nothing, whatever the value, no format takes the word. */
export function checkFormat(where: string, format: unknown, told: Sentences, show: (value: string) => unknown): void {
  if (typeof format !== 'string' || !format) return;
  if (/^yyyy.mm\b/.test(format)) tell(where, `the format "${format}" shows minutes behind the year; the month is "MM"`);
  if (['1', 'Z:1'].some(show)) return;
  tell(where, `there is no format "${format}"${whatExists(format, Object.keys(told), told)}`);
}

/** What a column asks for in vain, since something else must be there for it. */
export function checkNeeds(where: string, column: Options, isTotalled: boolean, told: Sentences): void {
  const { format, total } = column;
  if (format && !('formatter' in column)) tell(where, `format is "${format}", and no formatter writes the value by it. ${told.format}`);
  if (total && total !== 'none' && !isTotalled)
    tell(where, `total is "${total}", and the grid has no totalMode, without which nothing is totalled`);
}

/** A label and its control that name the field differently belong to nothing. */
export function checkLabel(where: string, form: Element, { field, queryName }: Options): void {
  const name = `${queryName || field || ''}`;
  const controls = [...form.querySelectorAll('[name], [textboxname]')];
  const names = controls.map((control) => control.getAttribute('textboxname') ?? control.getAttribute('name') ?? '');
  const near = name && !names.includes(name) && meant(name, names);
  if (near) tell(where, `there is a label for "${name}", but no control of that name; did you mean "${near}"?`);
}

/** What buttons of a control's toolbar run, each given with its caption: an operation of the control, or a function of the page. */
export function checkButton(
  where: string,
  type: string,
  caption: string,
  onclick: unknown,
  operations: readonly string[],
  told: Sentences,
): void {
  if (typeof onclick !== 'string' || !onclick || pageHas(onclick)) return;
  // An operation that authors are not told of is hardly meant where one of theirs is spelt nearly so.
  if (operations.includes(onclick) && !meant(onclick, Object.keys(told))) return;
  const runs = `the button "${caption.trim()}" runs "${onclick}", which is neither an operation of ${type} nor a global function of this page`;
  tell(where, `${runs}${whatExists(onclick, Object.keys(told), told)}`);
}
