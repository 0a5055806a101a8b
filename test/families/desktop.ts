// The desktop's pages.
import $ from 'jquery';
import { page } from 'vitest/browser';
import '../../src/bundles/desktopkit';
import '../../src/bundles/desktop';
import '../../app/styles/desktop.css';
import { startPage } from '../../src/desktop/startup';
import { parse } from '../../src/kit/desktop/parser';
import type { Format, FormField } from './page';

await page.viewport(1280, 800);

/**
 * Joins options and leaves out the empty ones: "field:'Title'" and '' give "field:'Title'" with no
 * comma at its end.
 */
const listed = (...options: string[]): string => options.filter(Boolean).join(',');

/** A field is checked by its own options; its label has the default value, and how the field is searched. */
const field = ([name, options, [type, own = ''] = ['textbox']]: FormField): string =>
  `<tr><td><span class="form-field" data-options="${listed(`field:'${name}'`, options)}">${name}</span></td>
    <td><input class="desktop-${type}" name="${name}" data-options="${listed(options, own)}"></td></tr>`;

/**
 * The commands of a row are told apart by their icons. A name that is missing here would be looked
 * for as `icon-undefined` and find nothing.
 */
const ICONS: Record<string, string> = { viewRow: 'select', edit_row: 'edit', delete_row: 'remove' };
/**
 * The pager's steps are called as the tests call them, except for this one.
 */
const STEPS: Record<string, string> = { reload: 'refresh' };
/**
 * A closed dialog may stay in the page, so just those with `open` count as messages.
 */
const messages = (): JQuery => $('dialog[open][role=alertdialog]');

export const desktop: Format = {
  name: 'desktop',
  // The tools stand outside the table and are tied to it by id: the list `dg` gets `#dgTools`. Two
  // lists on one page thus keep their buttons apart.
  grid: (id, options, columns, tools) => `<div id="${id}Tools">
      ${tools.map(([caption, action]) => `<button class="desktop-linkbutton" data-options="onclick:'${action}'">${caption}</button>`).join('')}</div>
    <table id="${id}" class="desktop-datagrid" data-options="${listed(`toolbar:'#${id}Tools',rowToolItems:[]`, options)}"><thead><tr>
      ${columns.map((column) => `<th data-options="${column}"></th>`).join('')}</tr></thead></table>`,
  // The form starts closed; a list that names it as its form opens it.
  form: (id, options, fields, detail = '') => `<div id="${id}" class="desktop-form desktop-dialog"
      data-options="${listed("title:'Product',closed:true,modal:true,mode:'dialog'", options)}">
      <table>${fields.map(field).join('')}</table>${detail}
      <div class="form-buttons">${['close', 'submit', 'query'].map((name) => `<button type="button" class="form-${name}"></button>`).join('')}</div></div>`,
  // The Cancel button of these forms calls `close` where the app's calls `reload`. The swap is
  // made here, so that the tests can use one table of buttons for both.
  alone: (id, options, fields, tools) => `<div id="${id}Tools">
      ${tools.map(([caption, action]) => `<button class="desktop-linkbutton" data-options="onclick:'${action === 'reload' ? 'close' : action}'">${caption}</button>`).join('')}</div>
    <form id="${id}" class="desktop-form desktop-panel" data-options="${listed(`toolbar:'#${id}Tools'`, options)}"><table>${fields.map(field).join('')}</table></form>`,
  messages: () => [...messages().find('.message-text').get(), ...$('.field-message:visible').get()].map((one) => `${one.textContent}`),
  // Buttons go by their place: the first agrees, the second declines. A message with one button
  // gives undefined for the second, as no message at all does for either.
  answer: (button) =>
    messages()
      .last()
      .find('.panel-buttons button')
      .get(button === 'ok' ? 0 : 1),
  // A form that stands in no dialog counts as not open.
  isOpen: (form) => !!form.closest('dialog')?.open,
  isCovered: () => !!$('.datagrid-mask, dialog.progress, .datagrid[aria-busy]').length,
  // Whatever has been moved into a dialog goes with it, forms included.
  tidy: () => void $('dialog').remove(),
  // A list on its own needs no more than its own start. As soon as a form is among the controls,
  // the whole page is parsed first and started afterwards.
  starts(controls) {
    if (!controls.includes('form')) {
      ($('#dg') as unknown as { datagrid(operation: string): void }).datagrid('init');
      return;
    }
    parse();
    startPage();
  },
  // Text is not typed into the element that has the name, but into a part of the element right
  // behind it.
  field: (form, name) => $(`#${form} [textboxname=${name}]`).next().find('.field-text'),
  command: (row, name) => row.find(`.datagrid-tool:has(.icon-${ICONS[name]})`),
  // A number gives all the page marks, whichever number it is; a word gives the step of that name,
  // with "reload" turned into "refresh".
  page: (sign) => $(typeof sign === 'number' ? '.pager-page' : `[data-step=${STEPS[sign] ?? sign}]`),
  sorter: () => $('#dg th[aria-sort]'),
  notice: () => $('.datagrid-notice').text(),
};
