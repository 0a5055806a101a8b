// The name of a function of the designer's script that handles an event. A double press, or Ctrl+Enter, leads to it, and writes it first where
// it is missing.
import $ from 'jquery';
import { addHandler, findHandler, type HandlerStyle, handlerName, handlerStyles } from '../../data/handlers';
import { getPropertyValues, type PropertyRow } from '../../data/properties/rows';
import { text } from '../../data/texts';
import { call, start } from '../../kit/desktop/control';
import '../../kit/desktop/fields/textbox';
import type { GridEditor } from '../../kit/desktop/grid';
import { editorNamed } from '../../kit/desktop/grid/editors';
import '../../kit/desktop/tabs';
import { selectedControl, valuesOf } from '../properties/controls';
import { gridOf } from '../properties/grid';
import type { EditorOptions } from '../properties/window';
import type { CodeText } from '../support/codeText';
import { editorOptions } from '../support/control';
import { designerName } from '../support/designers';

const rowsOf = (grid: JQuery): PropertyRow[] => call('datagrid', grid, 'getRows') as PropertyRow[];

/** The control's ID or kind; without a control the designer's kind. */
function ownerName(designer: JQuery): unknown {
  const control = selectedControl(designer);
  if (control.length) return valuesOf(control).id || control.data('type');
  const name = designerName(designer);
  return editorOptions(designer, name).type ?? name;
}

/** The column that an event belongs to, also when it is one of the column's field editor. */
function fieldName(grid: JQuery): unknown {
  const definition = call('propertygrid', grid, 'editorPropertyGrid');
  const owner = definition && call('propertygrid', definition, 'parentPropertyGrid');
  return getPropertyValues(rowsOf(owner ?? grid)).field;
}

/** A function of an object can be found, but not written. */
const isMember = (name: string): boolean => name.includes('.');

function lead(designer: JQuery, name: string, options: EditorOptions, style: HandlerStyle): void {
  call('tabs', designer, 'select', text('script'));
  const area = call('tabs', designer, 'panel', text('script')).find('textarea');
  const code = area
    .get()
    .map((one) => $(one).data('editor') as CodeText | undefined)
    .find(Boolean);
  if (!code) return;
  const handler = { name, arguments: options.arguments as string[] | undefined, content: options.content as string | undefined };
  const isThere = isMember(name) || findHandler(code.getValue(), name, style) !== undefined;
  if (!isThere) code.setValue(addHandler(code.getValue(), handler, style));
  code.refresh();
  const show = (): void => code.goTo(findHandler(code.getValue(), name, style) ?? 0);
  show();
  // Under the windows of other editors the script can't have the keyboard before they have closed.
  $('dialog[open]')[0]?.addEventListener('close', show, { once: true });
}

/** What leads from the inputs to their functions. */
const ways = new WeakMap<Element, () => void>();

const isCall = ({ key, ctrlKey, metaKey }: JQuery.KeyDownEvent): boolean => key === 'Enter' && (ctrlKey || metaKey);

// In a row that was not edited yet the key has opened it just now.
$(document).on('keydown', (pressed) => {
  const input = isCall(pressed) ? $(pressed.target).closest('tr').find('.field-text')[0] : undefined;
  if (input) ways.get(input)?.();
});

const handler = (style: HandlerStyle, hasField: boolean): GridEditor => ({
  ...editorNamed('textbox', {}),
  init(container, options) {
    const field = $('<input>').appendTo(container);
    const grid = gridOf(container);
    const event = rowsOf(grid)[call('datagrid', grid, 'options').editIndex ?? -1]?.name;
    start('textbox', field, { validType: 'crossSiteScript' });
    const go = (): void => {
      const designer = call('propertygrid', grid, 'designer');
      const typed = call('textbox', field, 'getValue').trim();
      const name = isMember(typed) ? typed : handlerName(typed) || handlerName(ownerName(designer), hasField ? fieldName(grid) : '', event);
      call('textbox', field, 'setValue', name);
      // the row has its name before the script takes the place of the grid
      call('datagrid', grid, 'endEdit', () => lead(designer, name, options, style));
    };
    const input = call('textbox', field, 'textbox').on('dblclick', go);
    input.on('keydown', (pressed) => {
      if (!isCall(pressed)) return;
      pressed.preventDefault();
      pressed.stopPropagation();
      go();
    });
    ways.set(input[0], go);
    return field;
  },
});

export const event = handler(handlerStyles.event, false);
export const script = handler(handlerStyles.script, true);
