// Operations and elements that scripts of the page call by a misspelt name.
import { meant } from '../../data/meant';
import { tell } from './tell';

const CALLS = /\.(\w+)\(\s*(['"])(\w+)\2/g;
const SOUGHT = /\$\(\s*['"]#([\w-]+)/g;

/** An id that a script also writes without its "#" may be that of an element which it makes. */
const isMade = (text: string, id: string): boolean => new RegExp(`[^#\\w-]${id}(?![\\w-])`).test(text);

/** `operationsOf` answers what a control can do, and nothing for any other function. */
export function checkCalls(operationsOf: (control: string) => readonly string[]): void {
  const ids = [...document.querySelectorAll('[id]')].map(({ id }) => id);
  for (const { text } of document.scripts) {
    for (const [, control, , name] of text.matchAll(CALLS)) {
      const near = meant(name, operationsOf(control));
      if (near) tell('a script of this page', `${control} has no operation "${name}"; did you mean "${near}"?`);
    }
    for (const [, id] of text.matchAll(SOUGHT)) {
      const near = meant(id, ids);
      if (near && !isMade(text, id)) tell('a script of this page', `there is no element "#${id}"; did you mean "#${near}"?`);
    }
  }
}
