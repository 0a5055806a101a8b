// A record that its form shows in edit already while it is being locked: nobody waits for that but a save.
import type { Row } from '../../data/records';
import { rowSets } from '../../data/rowset';
import { gridsOf } from '../datagrid/grid';
import type { Grid } from '../datagrid/model';
import type { LockStep } from '../transport';
import { showOpened } from './dialog';
import { formOf, related, skin } from './form';
import type { Form } from './model';
import { takeNews } from './news';
import { isLocking } from './saving';
import { isEntered } from './unsaved';

const isTouched = ({ set, edit }: Grid): boolean => set.waits || !!edit;
const detailsOf = (form: Form): Grid[] => gridsOf(related(form, 'getDetailGrid'));

/** Whether the form still changes the record with which it was opened. */
const isEditing = ({ element, record, options }: Form, opened: Row): boolean =>
  record.opened === opened && options.status === 'updated' && (!skin().isDialog(element) || skin().isOpen(element));

/**
 * For a form that has just begun to edit the record it shows. When somebody else has that, its user reads so, and looks at what is stored. A
 * question that has failed costs him nothing that he has entered: it is asked again before a save.
 */
export function lockBeside(element: HTMLElement): void {
  const form = formOf(element);
  if (!form || !isLocking(form)) return;
  const { opened } = form.record;
  const { remoteName = '', keys = '' } = form.options;
  const source = form.profile.source();
  let asked: Promise<boolean> | undefined;
  const answer: LockStep = (fresh, isOpen) => {
    asked = undefined;
    if (!isEditing(form, opened)) {
      if (fresh) source.removeLock(remoteName, keys, [opened], () => undefined);
      return;
    }
    if (isOpen && (isEntered(form) || detailsOf(form).some(isTouched))) return;
    form.lock = undefined;
    if (!fresh) showOpened(form);
    else {
      for (const grid of related(form, 'getViewGrid').get()) rowSets.get(grid)?.keepLock(opened);
      takeNews(form, fresh);
    }
  };
  const ask = (): Promise<boolean> =>
    new Promise((end) =>
      source.addLock(remoteName, keys, opened, 'edit', (fresh, ...why) => {
        answer(fresh, ...why);
        end(!!fresh);
      }),
    );
  form.lock = () => {
    if (isEditing(form, opened)) asked ??= ask();
    return asked;
  };
  form.lock();
}
