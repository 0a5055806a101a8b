// What the user may do with the row that a form shows.
import $ from 'jquery';
import { lockFields as lock } from '../../data/recordform/record';
import { fieldsOf } from './fields';
import { related } from './form';
import type { Form, Step } from './model';
import type { Status } from './types';

export function setStatus(form: Form, status: Status): void {
  form.options.status = status;
  form.record.settle();
  for (const step of form.profile.status) step(form, status);
}

/** A control of several inputs has the last word on its parts, which carry no names. */
export const lockFields: Step<Status> = (form, status) => {
  const fields = fieldsOf(form);
  const keys = form.record.isNew ? undefined : form.options.keys; // the server may refuse the key of a row that waits
  lock([...fields.filter(({ name }) => !name), ...fields.filter(({ name }) => name)], status, keys);
};

/** Without changes there is nothing to give up: OK closes the form. */
export const showCloser: Step<Status> = ({ set }, status) => {
  set.toggleClass('is-viewed', status === 'view');
  set.find('.form-close').toggle(status !== 'view');
};

/** A detail that its page has locked stays so whatever the form does. */
export const lockDetails: Step<Status> = (form, status) => {
  for (const grid of related(form, 'getDetailGrid').get())
    $(grid).datagrid('readonly', status === 'view' || !!$.parseOptions(grid).readonly);
};
