// Brings the markup of a page to life: every element marked with a control's name becomes that control.
import $ from 'jquery';
import { type ControlName, fieldTypes, kitControls, start } from './control';
import { marked } from './names';

/** Regions and dialogs stand before what they hold; then come the fields, and after them the forms and grids that read them. */
const AROUND: readonly ControlName[] = ['layout', 'tabs', 'panel', 'dialog', 'menu', 'linkbutton'];

function inOrder(): ControlName[] {
  const within = kitControls.filter((name) => !AROUND.includes(name));
  const isField = (name: string): boolean => fieldTypes.includes(name);
  return [...AROUND, ...within.filter(isField), ...within.filter((name) => !isField(name))];
}

/** Starts the controls within an element; a control that the page does not load leaves its elements as plain markup. */
export function parse(within: JQuery | Element = document.body): void {
  const part = $(within as HTMLElement);
  for (const name of inOrder()) start(name, part.find(marked(name)).addBack(marked(name)));
}
