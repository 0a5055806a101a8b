// The kit closes its drop-down lists at a press elsewhere. They close, too, when the keyboard goes elsewhere.
import $ from 'jquery';

$(document).on('focusout', '.open', function ({ relatedTarget }) {
  if (relatedTarget && !this.contains(relatedTarget as Node)) $(this).children('[data-toggle=dropdown]').dropdown('toggle');
});
