import $ from 'jquery';
import { text } from '../data/texts';

/** Asks whether what the user has entered may go. The answers are the same everywhere, and Enter keeps it. */
export const mayDrop = (question: 'dropChanges' | 'readAnew', then: () => void): void =>
  $.alert(text(question), 'warning', { ok: text('discard'), cancel: text('keepEditing') }, () => then());
