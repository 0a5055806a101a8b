// A list of whole numbers, as one text.
import $ from 'jquery';
import { call, start } from '../../kit/desktop/control';
import '../../kit/desktop/fields/textbox';
import type { GridEditor } from '../../kit/desktop/grid';
import { editorNamed } from '../../kit/desktop/grid/editors';

export const array: GridEditor = {
  ...editorNamed('textbox', {}),
  init(container) {
    const field = $('<input>').appendTo(container);
    start('textbox', field, { validType: 'crossSiteScript', tipPosition: 'left' });
    return field;
  },
  // A list such as [1, 2] shows as 1,2; any other value goes to the textbox as it is.
  setValue: (field, value) => call('textbox', field, 'setValue', Array.isArray(value) ? value.join(',') : value),
  // Pieces without a leading number fall out and fractions are cut: "3, x, 4.7" gives [3, 4], and
  // an empty text gives an empty list.
  getValue: (field) =>
    call('textbox', field, 'getValue')
      .split(',')
      .map((piece) => Number.parseInt(piece, 10))
      .filter((number) => !Number.isNaN(number)),
};
