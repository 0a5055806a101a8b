// The dialog of one appointment: its title, text, start and end.
import $ from 'jquery';
import { readDate } from '../../data/formats/dates';
import { hasChanged, noteFilled } from '../../data/recordform/filled';
import { endAfter, endsBefore, type ScheduleEvent } from '../../data/schedule';
import { text } from '../../data/texts';
import { mayHoldUnsaved } from '../../data/unsaved';
import { fieldPort, notTaken } from '../form/fields';
import { mayDrop } from '../mayDrop';
import { stateFor } from './state';
import type { ScheduleOptions } from './types';

export const dialogOf = (schedule: HTMLElement): JQuery => $(document.getElementById(`${schedule.id}_modal`) ?? []);

const templates = new Map<string, Promise<string>>();

/** The dialog's body is a file, so that an app can have its own. It is asked for when a schedule starts. */
export function loadTemplate(folder: string): Promise<string> {
  const address = `${folder.replace(/\/$/, '')}/event.html`;
  const known = templates.get(address);
  if (known) return known;
  const template = fetch(address).then((answer) => {
    if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
    return answer.text();
  });
  templates.set(address, template);
  template.catch(() => templates.delete(address));
  return template;
}

export function createDialog(schedule: HTMLElement, { editable }: ScheduleOptions): void {
  dialogOf(schedule).remove();
  const buttons = [
    { key: 'remove', command: 'delete_row', btnCls: 'btn-danger' },
    { key: 'save', command: 'submit', btnCls: 'btn-primary' },
  ].filter(() => editable);
  const dialog = $.createModal({ id: `${schedule.id}_modal`, buttons: [] }).addClass('schedule-dialog');
  dialog.attr('data-keyboard', `${!editable}`); // a stray key loses nothing that was typed
  // Until then the appointment is the dialog's, whatever is read behind it; a second press while it fades does nothing.
  dialog.on('hide.bs.modal', ({ target }) => {
    if (target === dialog.get(0)) stateFor(schedule).shown = undefined;
  });
  // Before the kit closes it.
  dialog.find('.close').on('click', (event) => {
    if (!isEntered(dialog)) return;
    event.stopPropagation();
    mayDrop('dropChanges', () => void dialog.modal('hide'));
  });
  const footer = dialog.find('.modal-footer');
  for (const { key, command, btnCls } of buttons) {
    footer.append($('<button type="button" class="btn"></button>').addClass(btnCls).attr('command', command).text(text(key).trim()));
  }
  footer.append($('<button type="button" class="btn btn-default" data-dismiss="modal"></button>').text(text('close').trim()));
}

const DATE = { selectOnly: true, format: 'yyyy/mm/dd hh:ii', minView: 'hour', pickerPosition: 'top-right' };
type DateField = { datebox?: (options: object) => void };

const written = (time: number): string => (Number.isNaN(time) ? '' : new Date(time).Format('yyyy/MM/dd hh:mm'));

const fieldsIn = (body: JQuery): HTMLElement[] =>
  body.find<HTMLElement>(['title', 'text', 'start', 'end'].map((name) => `[name=${name}]`).join()).get();

const isEntered = (dialog: JQuery): boolean => fieldsIn(dialog).some((field) => hasChanged(field, fieldPort(field)));
mayHoldUnsaved(() => isEntered($('.schedule-dialog.in')));

const momentIn = (field: HTMLElement | undefined): Date | undefined => (field ? readDate(fieldPort(field).read()) : undefined);

/** A new start takes the end along. */
function moveTogether(body: JQuery, options: ScheduleOptions): void {
  const [start, end] = ['start', 'end'].map((name) => body.find<HTMLElement>(`[name=${name}]`).get(0));
  let before = momentIn(start);
  $(start ?? []).on('change', () => {
    const [now, until] = [momentIn(start), momentIn(end)];
    if (end && now && before && until && until >= before)
      fieldPort(end).write(written(endAfter(now.getTime(), { start: before.getTime(), end: until.getTime() }, options)));
    before = now ?? before;
  });
}

/** Shows an event; the footer's commands run as operations of the schedule. */
export function openDialog(schedule: HTMLElement, event: ScheduleEvent, options: ScheduleOptions, markup: string): void {
  const { editable } = options;
  const dialog = dialogOf(schedule);
  const body = dialog.find('.modal-body').html(markup);
  const values = { title: event.title, text: event.text, start: written(event.start), end: written(event.end) };
  for (const [name, value] of Object.entries(values)) body.find(`[name=${name}]`).val(`${value ?? ''}`);
  for (const label of (body.find('label[title]') as JQuery<HTMLLabelElement>).get()) {
    const keys = (label.title || '').split(' ');
    $(label).text(keys.map(text).join('').trim()).removeAttr('title');
    const field = $(label).parent().find('[name]').get(0);
    if (!field || label.htmlFor) continue;
    field.id ||= `${schedule.id}_${field.getAttribute('name')}`;
    label.htmlFor = field.id;
  }
  dialog.find('.modal-title').text(`${event.title ?? ''}`);
  dialog.find('.modal-header').attr('class', `modal-header schedule-colour ${event.class ?? ''}`);
  for (const field of body.find('.bootstrap-datebox').get())
    ($(field) as DateField).datebox?.({ ...DATE, container: `#${schedule.id}_modal` });
  for (const field of fieldsIn(body)) noteFilled(field, fieldPort(field), fieldPort(field).read());
  moveTogether(body, options);
  dialog.find('.modal-footer [command]').off('click.schedule');
  dialog.find('.modal-footer [command]').on('click.schedule', function (this: HTMLElement) {
    $(schedule).schedule(this.getAttribute('command') as 'submit' | 'delete_row');
  });
  body.find('form').on('submit', (submitted) => submitted.preventDefault());
  if (!editable) body.find('input, textarea, button').prop('disabled', true);
  dialog.modal('show');
}

/** What has been changed in the dialog's fields. Missing is also what an app's own template has no field for, and a date that is empty or unreadable. */
export function readDialog(schedule: HTMLElement): { title?: unknown; text?: unknown; start?: Date; end?: Date } {
  const field = (name: string): unknown => {
    const element = dialogOf(schedule).find(`[name=${name}]`).get(0);
    return element && hasChanged(element, fieldPort(element)) ? fieldPort(element).read() : undefined;
  };
  return { title: field('title'), text: field('text'), start: readDate(field('start')), end: readDate(field('end')) };
}

/** What keeps the dialog from being saved: an end that the user has put before the start. */
export function faultIn(schedule: HTMLElement, options: ScheduleOptions): string {
  const [start, end] = ['start', 'end'].map((name) => dialogOf(schedule).find<HTMLElement>(`[name=${name}]`).get(0));
  const isWrong = !!end && hasChanged(end, fieldPort(end)) && endsBefore(momentIn(start), momentIn(end), options);
  return isWrong ? notTaken(`${fieldPort(end).read()}`) : '';
}
