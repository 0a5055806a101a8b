// The pages of the alternate style, which the second page kit draws.
import $ from 'jquery';
import { page } from 'vitest/browser';
import '../../src/bundles/second';
import '../../src/bundles/alternate';
import '../../app/styles/second.css';
import { formSkin } from '../../src/kit/second/formSkin';
import { closeDialog, finishLeaving } from '../../src/kit/second/modal';
import { element } from './markup';
import type { Format, FormField } from './page';

// The size is set while the module loads, so it holds before a test that imports the format draws
// its first page.
await page.viewport(1280, 800);

/**
 * The label carries the name and the options for the form. Empty options leave a comma at the end,
 * as in "field:'Title',", which whatever reads them has to bear.
 */
const field = ([name, options, control]: FormField): string =>
  `<div class="field"><label class="form-field" data-options="field:'${name}',${options}">${name}</label>${element('semantic-', name, control)}</div>`;
/**
 * A dialog on its way out has the class `out` but can still be visible. Without the filter a test
 * could read or answer a message that has been answered already.
 */
const messages = (): JQuery => $('.message-dialog:visible').filter((_i, dialog) => !dialog.classList.contains('out'));

export const alternate: Format = {
  name: 'alternate',
  grid: (id, options, columns, tools) => `<div><div class="ui buttons">
      ${tools.map(([caption, action]) => `<button type="button" class="ui button datagrid-btn" data-options="onclick:'${action}'">${caption}</button>`).join('')}</div>
    <table id="${id}" class="ui table semantic-datagrid" data-options="${options}"><thead><tr>
      ${columns.map((column) => `<th data-options="${column}"></th>`).join('')}</tr></thead><tbody></tbody></table><div class="ui small buttons"></div></div>`,
  form: (id, options, fields, detail = '') => `<div id="${id}" class="ui modal semantic-form" data-options="${options}">
      <div class="header">Product<i class="close icon"></i></div>
      <div class="content"><div class="ui form">${fields.map(field).join('')}</div>${detail}</div>
      <div class="actions">${['close', 'submit', 'query'].map((name) => `<button type="button" class="ui button form-${name}"></button>`).join('')}</div>
    </div>`,
  // Messages in dialogs come first, then those inside a visible form, in one list; an empty list
  // means that the page has nothing to say.
  messages: () =>
    [...messages().find('.header').get(), ...$('.semantic-form:visible .ui.message').get()].map((message) => `${message.textContent}`),
  // Takes the last message in the page and gives undefined when there is none, on which loops such
  // as `while (format.answer('ok'))` rely to end.
  answer: (button) =>
    messages()
      .last()
      .find(button === 'ok' ? '.ok' : '.cancel')
      .get(0),
  isOpen: formSkin.isOpen,
  isCovered: () => !!$('.loading-mask').length,
  // Takes each modal dialog through its closing and through the end of its leaving, so that none
  // is left over for the next test.
  tidy() {
    for (const dialog of $('.ui.modal').get()) {
      closeDialog(dialog);
      finishLeaving(dialog);
    }
  },
};
