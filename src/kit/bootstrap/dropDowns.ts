// The kit closes its drop-down lists at a press elsewhere. They close, too, when the keyboard goes elsewhere.
import $ from 'jquery';

$(document).on('focusout', '.open', function ({ relatedTarget }) {
  const next = relatedTarget as Node | null;
  // Safari gives the focus not to a pressed link, but to what lies around it.
  if (next && !this.contains(next) && !next.contains(this)) $(this).children('[data-toggle=dropdown]').dropdown('toggle');
});
