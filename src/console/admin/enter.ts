// Enter in a field does what the main button beside it does: it saves the form, or runs the search.
import $ from 'jquery';

const ELSEWHERE = '.datagrid, .field-searchbox, .pager';

$(document).on('keydown', '.admin input, .inner-dialog input', ({ key, target, originalEvent, isDefaultPrevented }) => {
  if (key !== 'Enter' || originalEvent?.isComposing || isDefaultPrevented() || $(target).closest(ELSEWHERE).length) return;
  const buttons = $(target).closest('dialog').find('.button-main:visible:enabled');
  if (buttons.length === 1) buttons[0].click();
});
