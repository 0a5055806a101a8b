// A press anywhere on a row ticks it, where rows have boxes to tick: a row that only looks chosen would be left out of what is done next.
import $ from 'jquery';

$(document).on('click', '.datagrid-view td', ({ currentTarget, originalEvent }) => {
  if (!$('#dialogDesign .admin').length || (originalEvent as MouseEvent | undefined)?.detail === 2) return;
  $(currentTarget).siblings('.datagrid-check').children('input').get(0)?.click();
});
