// Editors that are a list below the cell.
import $ from 'jquery';
import { start } from '../../kit/desktop/control';
import type { ComboOptions } from '../../kit/desktop/fields/combobox';
import '../../kit/desktop/fields/combobox';
import type { GridEditor } from '../../kit/desktop/grid';
import { editorNamed } from '../../kit/desktop/grid/editors';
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
    ...editorNamed('combobox', {}),
    init(container, { window: _window, ...options }) {
      const field = $('<input>').appendTo(container);
      start('combobox', field, { freeText: true, validType: 'crossSiteScript', ...list(options, gridOf(container)) });
      return field;
    },
  };
}
