// What fields look like on responsive pages, beyond their inputs.
import $ from 'jquery';
import type { FieldSkin } from '../skin';

export const fieldSkin: FieldSkin = {
  buttonOf: (input) => input.nextAll('.input-group-btn').first().find('button'),
  addButton(input, sign) {
    const button = $('<button type="button" class="btn btn-default"></button>');
    button.append($('<i class="glyphicon" aria-hidden="true"></i>').addClass(`glyphicon-${sign}`));
    input.wrap('<div class="input-group"></div>').after($('<span class="input-group-btn"></span>').append(button));
  },
  /** The words on the button take the place of its sign. */
  setBusy: (button, isBusy) => void button.button(isBusy ? 'loading' : 'reset'),
  choice(box, text, isStacked) {
    const label = $('<label></label>').append(box, document.createTextNode(`\u00a0${text}`));
    const type = `${box.attr('type')}`;
    return isStacked ? $('<div></div>').addClass(type).append(label) : label.addClass(`${type}-inline`);
  },
  choices: () => '',
};
