// What forms do on pages that the application server delivers.
import $ from 'jquery';
import { fieldsOf } from '../../core/form/fields';
import type { FormProfile } from '../../core/form/model';
import { checkFields } from '../../data/recordform/record';
import { coreSteps, inForm } from '../../data/recordform/submit';
import { splitRemoteName } from '../../data/records';

const { awaitFields, awaitDetails, endDetails, ask, validate, leaveView, ...others } = coreSteps;

/** The lock goes back, as after Cancel. Until the next row is opened, a closed form's status tells what was saved. */
const show = inForm((form, submission, next) => {
  const { page } = form;
  if (page.staysOpen()) {
    page.unlock();
    others.show(form, submission, next);
    return;
  }
  form.end(submission);
  page.write(submission.row);
  page.hide();
  next();
});

/** The members of a form's profile that these pages have in common. */
export const formCommon = {
  table: ({ remoteName = '' }) => splitRemoteName(remoteName).command,
  /** A control's name is that of its field. */
  member: (name) => name,
  details: (shown) => shown,
  /** Only what is required is checked at all, and entries that stand for no value. */
  check: (form) =>
    checkFields(
      fieldsOf(form).filter(({ label, fault }) => label?.required || fault?.()),
      $.validate,
      form.options.validateStyle === 'dialog',
    ),
  applied: (saved) => saved,
  /** What is only looked at is checked as well. */
  steps: { awaitFields, awaitDetails, endDetails, ask, validate, leaveView, ...others, show },
} satisfies Partial<FormProfile>;
