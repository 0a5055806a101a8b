// A record that its form shows in edit already while it is being locked: nobody waits for that but a save.
import { takeFresh } from '../../data/recordform/fresh';
import type { Row } from '../../data/records';
import { rowSets } from '../../data/rowset';
import { inOneGo } from '../../kit/together';
import { typingIn } from '../../kit/typing';
import { call as callGrid, gridsOf } from '../datagrid/grid';
import type { Grid } from '../datagrid/model';
import type { LockStep } from '../transport';
import { showOpened } from './dialog';
import { fieldsOf } from './fields';
import { formOf, related, skin, tell } from './form';
import type { Form } from './model';
import { isLocking } from './saving';
import { isEntered } from './unsaved';

const isTouched = ({ set, edit }: Grid): boolean => set.waits || !!edit;
const detailsOf = (form: Form): Grid[] => gridsOf(related(form, 'getDetailGrid'));

/** What others have stored since the form was filled. Details that wait with changes stay as they are. */
function takeNews(form: Form, fresh: Row): void {
  const { opened } = form.record;
  const isTypedIn = ({ element }: { element: HTMLElement }): boolean => !!typingIn(skin().editorOf(element).add(element));
  const hasNews = inOneGo(() => takeFresh(fieldsOf(form), opened, fresh, isTypedIn));
  Object.assign(opened, fresh);
  if (hasNews) tell(form, 'onLoad', fresh);
  for (const grid of detailsOf(form)) if (!isTouched(grid)) callGrid(grid, 'load', { page: grid.options.page });
}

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
