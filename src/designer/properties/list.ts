// Editors that are a list below the cell.
import $ from 'jquery';
import { call, start } from '../../kit/desktop/control';
import type { ComboOptions } from '../../kit/desktop/fields/combobox';
import '../../kit/desktop/fields/combobox';
import type { GridEditor } from '../../kit/desktop/grid';
import { type DesignFields, queryOf } from '../support/request';
import { tellTimeout } from './asking';
import { gridOf } from './grid';
import type { EditorOptions } from './window';

/** Asks for the entries each time that the list stands in a cell; one that fails stays empty. */
export const asked = (fields: DesignFields): ComboOptions => ({
  url: '../design',
  queryParams: queryOf(fields),
  fresh: true,
  onLoadError: tellTimeout,
});

/** `list` tells what the list has, from the options of the row's editor; `grid` is the one that the cell stands in. */
export function listEditor(list: (options: EditorOptions, grid: JQuery) => ComboOptions): GridEditor {
  return {
    init(container, { window: _window, ...options }) {
      const field = $('<input>').appendTo(container);
      start('combobox', field, { freeText: true, validType: 'crossSiteScript', ...list(options, gridOf(container)) });
      return field;
    },
    getValue: (field) => call('combobox', field, 'getValue'),
    setValue: (field, value) => call('combobox', field, 'setValue', value),
    destroy: (field) => call('combobox', field, 'destroy'),
    resize: (field, width) => call('combobox', field, 'resize', width),
    check: (field) => call('combobox', field, 'fault'),
    pending: (field) => call('combobox', field, 'pending'),
  };
}
