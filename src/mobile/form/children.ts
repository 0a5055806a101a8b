// The controls of the fields in a form or a query panel, and the buttons below them.
import $ from 'jquery';
import { kit } from '../control/kit';
import { type ControlName, call, start } from '../control/registry';
import { page } from '../pages/helpers';

/** Built in this order; the controls of one line in the order of the page. */
const CHILDREN = [
  ['selects', '.tarn-selects, .tarn-radiobuttons, .tarn-checkboxes'],
  ['refval', '.tarn-refval'],
  ['mdatebox', '.tarn-datebox'],
  ['mtimebox', '.tarn-time'],
  ['file', '.tarn-file'],
  ['scan', '.tarn-scan'],
  ['capture', '.tarn-capture'],
  ['call', '.tarn-call'],
  ['contacts', '.tarn-contacts'],
  ['place', '.tarn-place'],
  ['signature', '.tarn-signature'],
  ['geolocation', '.tarn-geolocation, .tarn-map'],
] as const satisfies (readonly [control: ControlName, markers: string])[];
export type ChildName = (typeof CHILDREN)[number][0];

/** Builds the controls of those names that the page has. Each takes its options from its own element. */
export function buildChildren(root: HTMLElement, names?: readonly ChildName[]): void {
  for (const [name, markers] of CHILDREN) if (!names || names.includes(name)) start(name, $(root).find(markers));
  kit().enhance(root);
}

/** Lets fields add what opens their device or lookup. */
export function createButtons(root: HTMLElement, names: readonly ChildName[]): void {
  for (const name of names) for (const field of $(root).find(`.tarn-${name}`).get()) call(name, field, 'createButton');
}

export interface FooterButton {
  text: string;
  press(): void;
}

/** Puts two buttons below the fields, in the place of those from before. */
export function buildFooter(root: HTMLElement, ok: FooterButton, cancel: FooterButton): void {
  $(root).find('div.commandfooter').remove();
  const theme = root.dataset.theme ?? '';
  const button = ({ text, press }: FooterButton, look: string): JQuery =>
    $(page.createTextButton(text, theme, look)).on('click', (event) => {
      event.preventDefault();
      press();
    });
  const footer = $('<div class="commandfooter"><fieldset class="ui-grid-a"></fieldset></div>').appendTo(root);
  footer
    .children()
    .append(
      $('<div class="ui-block-a"></div>').append(button(ok, 'form-ok')),
      $('<div class="ui-block-b"></div>').append(button(cancel, 'form-cancel')),
    );
  kit().enhance(footer[0]);
}

// Many pages stand in a form of the browser's own, for their server. Enter would send that and lose what was entered.
$(document).on('submit.fields', (event) => {
  if (document.activeElement?.closest('.tarn-form, .tarn-query')) event.preventDefault();
});
