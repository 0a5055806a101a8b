// The bar with a form's own buttons, and the list of pages in it.
import $ from 'jquery';
import { guard, typeNamed } from '../../kit/control/registry';
import { localiseToolbar } from '../datagrid/columns';
import { family } from '../family';
import { call, skin } from './form';
import type { Form, Step } from './model';
import type { CoreForm, FormOptions, Status } from './types';

export const toolbarOf = ({ set }: Form): JQuery => set.find(skin().toolbar);

const actionOf = (button: Element): string | undefined =>
  guard('form button', button, () => $.parseOptions(button).onclick as string | undefined, undefined);

export const nameTools: Step = (form) => localiseToolbar(toolbarOf(form));

/** The page that a sign of the list leads to. */
function pageBehind(value: string, { page = 1, pageCount = 1 }: FormOptions): number {
  const pages: Record<string, number> = { first: 1, reload: 1, previous: Math.max(page - 1, 1), next: page + 1, last: pageCount };
  return pages[value] ?? Number.parseInt(value, 10);
}

export function bindToolbar(form: Form): void {
  const { set, options, profile } = form;
  const { tool, page } = family().skin.grid;
  const { toolbar, pager } = skin();
  set.on('click.form', `${toolbar} ${pager.find} ${page}`, (event) => {
    event.preventDefault();
    const sign = $(event.currentTarget);
    if (!sign.hasClass('disabled')) call(form, 'reload', pageBehind(sign.attr('value') ?? '', options));
  });
  set.on('click.form', `${toolbar} ${tool}`, ({ currentTarget, detail }) => {
    const action = actionOf(currentTarget);
    // A double press means one command: by its second half another button may have taken the place of the first one.
    if (!action || Number(detail) > 1) return;
    if (Object.prototype.hasOwnProperty.call(typeNamed(profile.type).methods, action)) call(form, action as keyof CoreForm);
    else $.callFunction(action, null, set);
  });
}

export const lockToolbar: Step<Status> = (form, status) => {
  const views = status === 'view';
  const toolbar = toolbarOf(form);
  for (const button of toolbar.find(family().skin.grid.tool).get()) {
    const edits = ['submit', 'reload'].includes(actionOf(button) ?? '');
    $(button).toggle(edits !== views);
  }
  // Another page would drop what is being typed: first it is saved or given up.
  toolbar.find(skin().pager.find).toggle(views);
};
