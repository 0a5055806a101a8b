// Pages of the second kit.
import $ from 'jquery';
import '../../src/bundles/second';
import '../../src/core/model';
import '../../src/core/dialogs';
import '../../src/core/files';
import '../../src/core/formats';
import '../../src/core/rules';
import '../../src/core/form';
import '../../src/core/datagrid';
import '../../src/core/adapter/handlers';
import '../../src/core/adapter/errors';
import '../../app/styles/second.css';
import { setFamily } from '../../src/core/family';
import { alert, confirm } from '../../src/kit/second/dialogs';
import { formSkin } from '../../src/kit/second/formSkin';
import { gridSkin } from '../../src/kit/second/gridSkin';
import { loaded, loading } from '../../src/kit/second/mask';
import { closeDialog, finishLeaving } from '../../src/kit/second/modal';
import type { Format } from './page';

// The markup below has to match this marker: `bootstrap-datagrid` and `bootstrap-form` are the
// marker followed by a name from `started`.
setFamily({ marker: 'bootstrap-', started: ['form', 'datagrid'], skin: { grid: gridSkin, form: formSkin } });
Object.assign($, { alert, confirm, loaded, loading });

/**
 * The pair `['CODE', 'required:true']` gives the label the options `field:'CODE',required:true`.
 * Nothing is escaped, so a double quote in the options would end the attribute early.
 */
const field = ([name, options]: readonly [string, string]): string =>
  `<div class="field"><label class="form-field" data-options="field:'${name}',${options}">${name}</label><input class="form-control" name="${name}"></div>`;
/**
 * A dialog with the class `out` can still count as visible; dropping it keeps `messages` and
 * `answer` from picking it up.
 */
const messages = (): JQuery => $('.message-dialog:visible').filter((_i, dialog) => !dialog.classList.contains('out'));

export const second: Format = {
  name: 'second',
  grid: (id, options, columns, tools) => `<div><div class="ui buttons">
      ${tools.map(([caption, action]) => `<button type="button" class="ui button" data-options="onclick:'${action}'">${caption}</button>`).join('')}</div>
    <table id="${id}" class="ui table bootstrap-datagrid" data-options="${options}"><thead><tr>
      ${columns.map((column) => `<th data-options="${column}"></th>`).join('')}</tr></thead><tbody></tbody></table><div class="ui small buttons"></div></div>`,
  // `detail` lands inside the content but after the `ui form` block, so it is not among the
  // fields.
  form: (id, options, fields, detail = '') => `<div id="${id}" class="ui modal bootstrap-form" data-options="${options}">
      <div class="header">Product<i class="close icon"></i></div>
      <div class="content"><div class="ui form">${fields.map(field).join('')}</div>${detail}</div>
      <div class="actions">${['close', 'submit', 'query'].map((name) => `<button type="button" class="ui button form-${name}"></button>`).join('')}</div>
    </div>`,
  // Headers of message dialogs come first, then the messages inside visible forms, whatever their
  // order on the page.
  messages: () =>
    [...messages().find('.header').get(), ...$('.bootstrap-form:visible .ui.message').get()].map((message) => `${message.textContent}`),
  // With several dialogs open, the last in document order is answered; with none, the result is
  // undefined.
  answer: (button) =>
    messages()
      .last()
      .find(button === 'ok' ? '.ok' : '.cancel')
      .get(0),
  isOpen: formSkin.isOpen,
  isCovered: () => !!$('.loading-mask').length,
  tidy() {
    // `get()` makes a plain array before the first dialog is closed, so changes to the page cannot
    // disturb the loop. Hidden dialogs are included.
    for (const dialog of $('.ui.modal').get()) {
      closeDialog(dialog);
      finishLeaving(dialog);
    }
  },
};
