// What fields look like on pages of the second kit, beyond their inputs.
import $ from 'jquery';
import type { FieldSkin } from '../skin';

/** The signs that other kits call otherwise. */
const SIGNS: Record<string, string> = { 'folder-open': 'upload', calendar: 'calendar alternate outline' };

let count = 0;

export const fieldSkin: FieldSkin = {
  buttonOf: (input) => input.nextAll('.button').first(),
  addButton(input, sign) {
    const button = $('<button type="button" class="ui icon basic button"></button>');
    button.append($('<i class="icon" aria-hidden="true"></i>').addClass(SIGNS[sign] ?? sign));
    input.wrap('<div class="ui fluid action input"></div>').after(button);
  },
  setBusy: (button, isBusy) => void button.toggleClass('loading', isBusy).prop('disabled', isBusy),
  /** The kit draws the box on the label, which has to be told whose it is. */
  choice(box, text) {
    const id = `choice-${++count}`;
    const label = $('<label></label>').attr('for', id).text(text);
    const look = box.attr('type') === 'radio' ? 'ui radio checkbox' : 'ui checkbox';
    return $('<div class="field"></div>').append($('<div></div>').addClass(look).append(box.attr('id', id), label));
  },
  choices: (isStacked) => (isStacked ? 'grouped fields' : 'inline fields'),
};
