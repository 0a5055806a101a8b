// The form of the alternate style: a dialog in which a row is shown, entered or changed; also the query form of grids.
import $ from 'jquery';
import { formDefaults, formOperations } from '../../core/form/engine';
import { formPort } from '../../core/form/fields';
import type { FormPart, FormProfile } from '../../core/form/model';
import { conditionsOf } from '../../core/form/query';
import { bindForm } from '../../core/form/start';
import { lockFields, showCloser } from '../../core/form/status';
import { createObj } from '../../kit/control/registry';
import { postFile } from '../../kit/filePost';
import { formCommon } from '../shared/forms';

const { ask: _ask, ...steps } = formCommon.steps;

/** Whatever has a name is checked and searched by, also where only fields of rows carry the class. Choices belong to the field beside them. */
const byName = (form: FormPart): FormPart => ({
  ...form,
  profile: { ...profile, fields: `${profile.fields}, select[name], input[name]:not([type=radio], [type=checkbox], [type=file])` },
});

const profile: FormProfile = {
  ...formCommon,
  type: 'form',
  fieldTypes: ['combobox', 'datebox', 'refval', 'selectoptions', 'fileupload'],
  source: () => $,
  /** A list need not say that it is a field. */
  fields: '.form-control, .semantic-combobox',
  port: formPort,
  start: [bindForm],
  status: [lockFields, showCloser],
  /** The field that complains is marked: its message needs no caption. */
  check: (form) => formCommon.check(byName(form)).map((complaint) => ({ ...complaint, line: complaint.message })),
  conditions: (form) => conditionsOf(byName(form)).map(({ field, operator, value }) => ({ field, operator, value })),
  steps,
  left: [],
};

const methods = { ...formOperations(profile), ajaxSubmit: postFile((answer) => answer === true) };

$.fn.form = createObj('form', { methods, defaults: formDefaults(profile) });
