// Where a field stands: in a cell of the row that a grid has in edit, or in a form.
import $ from 'jquery';
import { writeEditor } from '../core/datagrid/editing';
import { call, gridOf } from '../core/datagrid/grid';
import type { Grid } from '../core/datagrid/model';
import { markerOf } from '../core/family';
import { controlsOf, fieldPort, labelOf } from '../core/form/fields';
import { watch } from '../data/recordform/filled';
import type { Row } from '../data/records';
import { isEmpty } from '../data/values';
import { guard } from '../kit/control/registry';
import { watchTyping } from '../kit/typing';

const cellOf = (element: Element): HTMLElement | null => element.closest<HTMLElement>('td[data-field]');

const gridAround = (element: Element): Grid | undefined => gridOf($(element).parents('table').first());
const formAround = (element: Element): JQuery => $(element).closest(markerOf('form')) as JQuery;

/** The name of the row's field: a grid's cell carries it, and in a form the label. */
export function fieldNameOf(element: Element): string | undefined {
  const label = labelOf(element).get(0);
  return cellOf(element)?.dataset.field || (label && guard('form field', label, () => $.parseOptions(label).field as string, undefined));
}

/** The row that the user is working on, as its fields stand now. */
export function rowAround(element: Element): Row {
  const grid = gridAround(element);
  if (grid) return call(grid, 'getRow');
  const form = formAround(element);
  return form.length ? form.form('getRow') : {};
}

const controlsNamed = (form: JQuery, field: string): HTMLElement[] =>
  controlsOf(form).filter((control) => control.getAttribute('name') === field);

/** What the user calls another field of the same row; undefined where there is none to fill. */
export function captionBeside(element: Element, field: string): string | undefined {
  const grid = gridAround(element);
  const column = grid?.edit?.cells.find((editor) => editor.column.field === field)?.column;
  const [control] = grid ? [] : controlsNamed(formAround(element), field);
  const caption = column?.title ?? (control && labelOf(control).text());
  return (column || control) && (caption?.trim() || field);
}

interface Watched {
  /** Whether it still reads as it did, and nobody has typed there since. */
  isOpen(): boolean;
  isBlank(): boolean;
}

/** Watches another field of the same row from now on. */
export function watchBeside(element: Element, field: string): Watched {
  const grid = gridAround(element);
  const places: Element[] = grid
    ? $(element)
        .closest('tr')
        .children(`[data-field="${CSS.escape(field)}"]`)
        .get()
    : controlsNamed(formAround(element), field);
  const ports = grid ? [{ read: () => call(grid, 'getRow')[field] }] : places.map((one) => fieldPort(one as HTMLElement));
  const [typed, unchanged] = [places.map(watchTyping), ports.map(watch)];
  return {
    isOpen: () => !typed.some((isTyped) => isTyped()) && unchanged.every((still) => still()),
    isBlank: () => ports.every(({ read }) => isEmpty(read())),
  };
}

/** The user may be in a field that this writes in, about to type: what comes next then replaces the value, as on coming there. */
function keepReplacing(write: () => void): void {
  const field = document.activeElement;
  const before = field instanceof HTMLInputElement ? field.value : undefined;
  write();
  if (field instanceof HTMLInputElement && field.value !== before) field.select();
}

/** Writes into another field of the same row, which formulas then hear of. */
export const writeBeside = (element: Element, field: string, value: unknown): void => keepReplacing(() => write(element, field, value));

function write(element: Element, field: string, value: unknown): void {
  const grid = gridAround(element);
  if (grid) {
    if (writeEditor(grid, field, value)) $.triggerValueChanged(grid.element.id, field);
    return;
  }
  const form = formAround(element);
  $(controlsNamed(form, field)).setValue(value);
  $.triggerValueChanged(form.attr('id'), field);
}

/** Tells the formulas of the grid or form that the field itself holds another value. */
export function tellFormulas(element: Element): void {
  const grid = gridAround(element);
  const field = (grid && cellOf(element)?.dataset.field) || element.getAttribute('name');
  if (field) $.triggerValueChanged(grid ? grid.element.id : formAround(element).attr('id'), field);
}
