// How a form begins, and what its buttons do.
import $ from 'jquery';
import { RecordForm } from '../../data/recordform/recordForm';
import { Reads } from '../../data/rowset';
import { text } from '../../data/texts';
import { begin, typeNamed } from '../../kit/control/registry';
import { searchByEnter } from '../../kit/searchKey';
import { markerOf } from '../family';
import { bindDialog, mayDismiss } from './dialog';
import { fieldsOf } from './fields';
import { call, keepForm, related, skin } from './form';
import { dress } from './messages';
import type { Form, FormProfile } from './model';
import { pageOf } from './saving';
import type { FormDefaults, FormOptions } from './types';

export const startForm = (profile: FormProfile) => (set: JQuery, given?: Partial<FormOptions>) => {
  for (const element of set.get()) {
    const options = begin<FormOptions>(element, profile.type, given);
    const form = { element, set: $(element), options, profile, reads: new Reads(options) } as Form;
    const { steps } = typeNamed(profile.type).defaults as unknown as FormDefaults;
    form.record = new RecordForm(pageOf(form), profile.steps, steps);
    keepForm(form);
    dress(form, fieldsOf(form));
    for (const step of profile.start) step(form);
  }
};

/** The operations that a form's own buttons run, with the texts on them. */
const BUTTONS = { submit: 'ok', close: 'cancel', query: 'query', clear: 'clear' } as const;

/** A query has no record, but a button for the search, or a grid to search. */
const isQuery = (form: Form): boolean =>
  !form.options.remoteName && (form.set.find('.form-query').length > 0 || related(form, 'getQueryGrid').length > 0);

/** Binds anew what the form has bound before; what page scripts have bound stays. */
export function bindForm(form: Form): void {
  const { element, set, profile } = form;
  const press = (buttons: string, work: (event: JQuery.TriggeredEvent) => void): void => {
    set.on('click.form', buttons, (event) => {
      if (event.currentTarget.closest(markerOf(profile.type)) !== element) return;
      event.preventDefault();
      work(event);
    });
  };
  set.off('.form');
  for (const [name, key] of Object.entries(BUTTONS) as [keyof typeof BUTTONS, string][]) {
    if (text(key)) skin().caption(set.find(`.form-${name}`), text(key).trim());
    press(`.form-${name}`, () => {
      call(form, name);
      if (name === 'clear') call(form, 'loadRow', call(form, 'getDefaultValues', {}));
    });
  }
  press(skin().closers, (event) => {
    if (mayDismiss(form)) call(form, 'close');
    else event.stopImmediatePropagation(); // its markup may have the kit close the dialog
  });
  set.on('change.form', '.form-control[name]', ({ currentTarget }) => {
    if (!currentTarget.closest(markerOf('datagrid'))) $.triggerValueChanged(element.id, currentTarget.name);
  });
  searchByEnter(
    set,
    () => call(form, 'query'),
    () => isQuery(form),
  );
  bindDialog(form);
}
