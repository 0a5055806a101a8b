// The editors that a cell can be edited with. Field controls are driven by their operations, whichever script brings them;
// where a page lacks one, its cells get a plain input.
import $ from 'jquery';
import type { GridEditor } from './types';

type Options = Record<string, unknown>;
type Field = (this: JQuery, call: string | Options, argument?: unknown) => unknown;

/**
 * Looked up anew at each call, so a control whose script arrives after this module has loaded is
 * still found.
 */
const field = (type: string): Field | undefined => ($.fn as unknown as Record<string, Field | undefined>)[type];
/**
 * Zero counts as not given, also as text: a maxLength of 0 or '0' sets no limit, while '20' passes
 * and becomes 20.
 */
const isGiven = (value: unknown): boolean => value !== undefined && value !== null && value !== '' && Number(value) !== 0;

const append = (cell: JQuery, markup: string): JQuery => $(markup).addClass('form-control').appendTo(cell);

/**
 * `prepare` runs on the input once it is in the cell, before a readonly option disables it. Only a
 * real `true` does so, not the text 'true'.
 */
function plain(type: string, prepare?: (input: JQuery, options: Options) => void): GridEditor {
  return {
    init(cell, options) {
      const input = append(cell, type === 'textarea' ? '<textarea rows="2"></textarea>' : `<input type="${type}">`);
      prepare?.(input, options);
      if (options.readonly === true) input.prop('disabled', true);
      return input;
    },
    getValue: (input) => input.val(),
    // Null and undefined empty the input; 0 and false are written out as '0' and 'false'.
    setValue: (input, value) => void input.val(`${value ?? ''}`),
  };
}

function prepareText(input: JQuery, { maxLength, onBlur }: Options): void {
  if (isGiven(maxLength)) input.attr('maxlength', Number(maxLength));
  // The handler gets the DOM input as `this` and no event.
  if (typeof onBlur === 'function') input.on('blur', () => onBlur.call(input[0]));
}

const textbox = plain('text', prepareText);

/** An editor made of a field control; `settings` makes the control's options from the column's. */
function control(type: string, markup: string, settings: (options: Options) => Options = (options) => options): GridEditor {
  return {
    init(cell, options) {
      const run = field(type);
      // The plain input takes the column's own options; `settings` is meant for the control alone.
      if (!run) return textbox.init(cell, options);
      const input = append(cell, markup);
      run.call(input, settings(options));
      // The control must exist before it can take an operation, so this follows the call with the
      // options.
      if (options.readonly === true) run.call(input, 'readonly', true);
      return input;
    },
    getValue: (input) => (field(type) ? field(type)?.call(input, 'getValue') : textbox.getValue(input)),
    setValue: (input, value) => void (field(type) ? field(type)?.call(input, 'setValue', value) : textbox.setValue(input, value)),
  };
}

/**
 * A datetimebox is a datebox with the time added to its format: without one given, it becomes
 * 'yyyy-mm-dd hh:ii'.
 */
export const editors: Record<string, GridEditor> = {
  textbox,
  textarea: plain('textarea', prepareText),
  combobox: control('combobox', '<select></select>'),
  refval: control('refval', '<input type="text">'),
  numberbox: plain('number', (input, { min, max }) => {
    // With the default step of 1 the browser would hold 1.5 to be invalid.
    input.attr({ step: 'any', inputmode: 'decimal' });
    if (isGiven(min)) input.attr('min', Number(min));
    if (isGiven(max)) input.attr('max', Number(max));
    // Both limits must be empty texts; options that are absent altogether don't count.
    if (min === '' && max === '') input.addClass('no-spiner');
  }),
  datebox: control('datebox', '<input type="text">'),
  datetimebox: control('datebox', '<input type="text">', (options) => ({
    ...options,
    format: `${options.format || 'yyyy-mm-dd'} hh:ii`,
    minView: 'hour',
  })),
  timebox: control('timebox', '<input type="text">'),
  switch: control('switch', '<input type="checkbox">'),
};
