// What others have stored since a form was opened.
import $ from 'jquery';
import { hasChanged } from '../../data/recordform/filled';
import { takeFresh } from '../../data/recordform/fresh';
import type { Row } from '../../data/records';
import { takeInto } from '../../data/rowset/ownChanges';
import { inOneGo } from '../../kit/together';
import { typingIn } from '../../kit/typing';
import { call as callGrid, gridsOf } from '../datagrid/grid';
import { outdate } from '../datagrid/renewing';
import { fieldsOf } from './fields';
import { related, skin, tell } from './form';
import type { Form } from './model';

/** It comes into what the user has left alone; what is computed from both follows, and the page hears of it. */
export function takeNews(form: Form, fresh: Row): void {
  const { opened, isNew } = form.record;
  const isTypedIn = ({ element }: { element: HTMLElement }): boolean => !!typingIn(skin().editorOf(element).add(element));
  const news = inOneGo(() => takeFresh(fieldsOf(form), fresh, isTypedIn));
  const own = isNew ? news : fieldsOf(form).flatMap((field) => (hasChanged(field.element, field) ? field.name || field.member : []));
  takeInto(opened, fresh);
  for (const grid of gridsOf(related(form, 'getViewGrid'))) callGrid(grid, 'updateRow', { index: grid.set.rows.indexOf(opened) });
  if (own.length) for (const field of news) $.triggerValueChanged(form.element.id, field, { own });
  if (isNew) return; // it has got another number
  if (news.length) tell(form, 'onLoad', fresh);
  outdate(gridsOf(related(form, 'getDetailGrid')));
}
