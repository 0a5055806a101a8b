// Operations that scripts of the page call by a misspelt name.
import { meant } from '../../data/meant';
import { tell } from './tell';

const CALLS = /\.(\w+)\(\s*(['"])(\w+)\2/g;

/** `operationsOf` answers what a control can do, and nothing for any other function. */
export function checkCalls(operationsOf: (control: string) => readonly string[]): void {
  for (const { text } of document.scripts) {
    for (const [, control, , name] of text.matchAll(CALLS)) {
      const near = meant(name, operationsOf(control));
      if (near) tell('a script of this page', `${control} has no operation "${name}"; did you mean "${near}"?`);
    }
  }
}
