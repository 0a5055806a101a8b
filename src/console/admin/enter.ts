// Enter in a field does what the main button beside it does: it saves the form, or runs the search.
import $ from 'jquery';

const ELSEWHERE = '.datagrid, .field-searchbox, .pager';

$(document).on('keydown', '.admin input, .inner-dialog input', (event) => {
  const { key, target, originalEvent } = event;
  if (key !== 'Enter' || originalEvent?.isComposing || event.isDefaultPrevented() || $(target).closest(ELSEWHERE).length) return;
  const buttons = $(target).closest('dialog').find('.button-main:visible:enabled');
  if (buttons.length !== 1) return;
  event.preventDefault(); // or the key would press the button of a message that opens now
  buttons[0].click();
});
