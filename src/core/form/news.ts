// What others have stored since a form was opened.
import { takeFresh } from '../../data/recordform/fresh';
import type { Row } from '../../data/records';
import { inOneGo } from '../../kit/together';
import { typingIn } from '../../kit/typing';
import { call as callGrid, gridsOf } from '../datagrid/grid';
import { outdate } from '../datagrid/renewing';
import { fieldsOf } from './fields';
import { related, skin, tell } from './form';
import type { Form } from './model';

/** It comes into what the user has left alone, and the page hears of it. */
export function takeNews(form: Form, fresh: Row): void {
  const { opened } = form.record;
  const isTypedIn = ({ element }: { element: HTMLElement }): boolean => !!typingIn(skin().editorOf(element).add(element));
  const hasNews = inOneGo(() => takeFresh(fieldsOf(form), fresh, isTypedIn));
  Object.assign(opened, fresh);
  for (const grid of gridsOf(related(form, 'getViewGrid'))) callGrid(grid, 'updateRow', { index: grid.set.rows.indexOf(opened) });
  if (hasNews) tell(form, 'onLoad', fresh);
  outdate(gridsOf(related(form, 'getDetailGrid')));
}
