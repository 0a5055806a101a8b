// While an appointment is on its way to the server nothing else can be done with it, or in the calendar that will be read anew.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { changeRow } from '../saveRow';
import { dialogOf } from './dialog';
import { containerOf, stateFor } from './state';

/** Answers what ends the wait. */
export function cover(schedule: HTMLElement): () => void {
  if (!stateFor(schedule).options.remoteName) return () => undefined;
  const dialog = dialogOf(schedule).filter('.in').find('.modal-content');
  const part = dialog.length ? dialog : containerOf(schedule);
  const { activeElement } = document;
  part.attr('aria-busy', 'true').children().prop('inert', true);
  $.loading(part, text('saving'));
  return () => {
    $.loaded(part);
    part.removeAttr('aria-busy').children().prop('inert', false);
    if (document.activeElement === document.body) (activeElement as HTMLElement | null)?.focus();
  };
}

/** Changes a row and saves it. */
export function changeCovered(schedule: HTMLElement, row: Row, change: () => void, saved: () => void, refused?: () => void): void {
  const uncover = cover(schedule);
  const then = (next?: () => void) => (): void => {
    uncover();
    next?.();
  };
  changeRow(stateFor(schedule).options.remoteName, row, change, then(saved), then(refused));
}
