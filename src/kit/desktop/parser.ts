// Brings the markup of a page to life: every element marked with a control's name becomes that control.
import $ from 'jquery';
import { controlNamed, start } from './control';
import { marked } from './names';

/** Regions and dialogs before what stands in them, and fields before their forms and grids, which read them. */
const ORDER = [
  ['layout', 'tabs', 'panel', 'dialog', 'menu', 'linkbutton', 'progressbar', 'pager'],
  ['textbox', 'numberbox', 'datebox', 'searchbox', 'filebox', 'combobox', 'combogrid', 'combotree', 'slider', 'form'],
  ['tree', 'datagrid', 'propertygrid', 'draggable', 'droppable', 'resizable'],
].flat();

/** Starts the controls within an element; a control that the page does not load leaves its elements as plain markup. */
export function parse(within: JQuery | Element = document.body): void {
  const part = $(within as HTMLElement);
  for (const name of ORDER) if (controlNamed(name)) start(name, part.find(marked(name)).addBack(marked(name)));
}
