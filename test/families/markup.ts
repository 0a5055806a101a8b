// The markup of pages of the responsive kit, and by which signs their users find the way.
import $ from 'jquery';
import type { Control, Format, FormField } from './page';

/** The element of a field; one with a control is marked as the family does it. */
export function element(
  marker: string,
  name: string,
  [type, options = '', tag = 'input type="text"', inside = '']: Control | [] = [],
): string {
  // The string ends the class attribute and begins data-options, whose closing quote comes from
  // the template below: type 'x' with options 'a:1' gives class="form-control bootstrap-x"
  // data-options="a:1". Options must therefore hold no double quote.
  const look = type ? `${marker}${type}" data-options="${options}` : '';
  // An input is left without a closing tag, and what is given as inside is dropped for it.
  return `<${tag} class="form-control ${look}" name="${name}">${tag.startsWith('input') ? '' : `${inside}</${tag}>`}`;
}

export const field = ([name, options, control]: FormField): string =>
  `<div class="form-group"><div><label class="form-field" data-options="field:'${name}',${options}">${name}</label></div>
    <div class="form-editor">${element('bootstrap-', name, control)}</div></div>`;

export const responsive: Omit<Format, 'name'> = {
  grid: (id, options, columns, tools) => `<div class="table-responsive"><div class="datagrid-toolitem">
      ${tools.map(([caption, action]) => `<button type="button" class="btn" data-options="onclick:'${action}'">${caption}</button>`).join('')}</div>
    <table id="${id}" class="bootstrap-datagrid" data-options="${options}"><thead><tr>
      ${columns.map((column) => `<th data-options="${column}"></th>`).join('')}</tr></thead><tbody></tbody></table></div>
    <div><ul class="pagination"></ul></div>`,
  form: (id, options, fields, detail = '') => `<div id="${id}" class="bootstrap-form modal" data-options="${options}">
    <div class="modal-dialog"><div class="modal-content">
      <div class="modal-header"><a class="close" href="#">x</a><h4 class="modal-title">Product</h4></div>
      <div class="modal-body">${fields.map(field).join('')}${detail}</div>
      <div class="modal-footer form-buttons">
        ${['close', 'submit', 'query'].map((name) => `<button type="button" class="btn form-${name}"></button>`).join('')}</div>
    </div></div></div>`,
  // Only open dialogs count, in document order; with none open the list is empty, which tells a
  // caller that the last message has gone.
  messages: () =>
    $('.modal.in [id=modal-title], .modal.in .modal-content .alert')
      .get()
      .map((message) => `${message.textContent}`),
  // Several messages may be open under the same id, so the last match is taken as the one on top;
  // it is undefined while none is open.
  answer: (button) => $(`#alertModal.in .btn${button === 'ok' ? '.btn-ok' : '-default'}`).get(-1),
  isOpen: (form) => form.classList.contains('in'),
  isCovered: () => !!$('.datagrid-mask, [inert]').length,
  tidy() {
    // The plugin is told to hide while its dialogs still exist; removing them afterwards leaves
    // none for the next test to find, even if the hiding has not finished.
    $('.modal').modal('hide');
    $('.modal, .modal-backdrop').remove();
  },
};
