// Grids and lists that have nothing to show say so.
import $ from 'jquery';
import { text } from '../data/texts';

const TICK = 100;

/** Readers of screens hear only of what changes in a place that they know: the words follow when it stands. */
export function noRowsLine(): JQuery {
  const line = $('<div class="no-rows" role="status"></div>');
  window.setTimeout(() => line.text(text('noRows')), TICK);
  return line;
}
