// Buttons of toolbars, dialogs and pages: a sign, a word or both.
import $ from 'jquery';
import { contextOf, guard } from '../control/registry';
import { defineControl, optionsOf, start } from './control';

export interface ButtonOptions {
  /** Its text, where that is not the text of the element. */
  text?: string;
  /** The class of its sign, such as "icon-add". */
  iconCls?: string;
  /**
   * A function of the page, without quotes: `onclick:showSum`. In the `toolbar` of a grid or form it names an operation of that, or a function of the
   * page, in quotes: `onclick:'insert_row'`.
   */
  onclick?: string | ((this: HTMLElement, event: JQuery.ClickEvent) => void);
  /** Draws it without a box, as in toolbars. */
  plain?: boolean;
  /** Marks the step that the user came for. */
  main?: boolean;
  /** Nobody can press it. */
  disabled?: boolean;
  /** It stays pressed until its next press. */
  toggle?: boolean;
  /** Such a button is pressed. */
  selected?: boolean;
  /** How wide it is, in pixels. */
  width?: number | string;
}

const optionsFor = (button: Element | JQuery): ButtonOptions => optionsOf<ButtonOptions>(button, 'linkbutton') ?? {};

/** A press, and the same by keyboard where the markup has no button. A disabled one tells nobody of it. */
function take(button: HTMLElement): void {
  if (button.tagName !== 'BUTTON') {
    button.removeAttribute('href');
    $(button).attr({ role: 'button', tabindex: 0 });
    button.addEventListener('keydown', (event) => {
      if (event.target !== button || (event.key !== 'Enter' && event.key !== ' ')) return;
      event.preventDefault();
      if (!event.repeat) button.click();
    });
  } else if (!button.hasAttribute('type')) button.setAttribute('type', 'button');
  button.addEventListener(
    'click',
    (event) => {
      if (optionsFor(button).disabled) event.stopImmediatePropagation();
    },
    true,
  );
  $(button).on('click', (event) => {
    const options = optionsFor(button);
    if (options.toggle) methods.select($(button), !options.selected);
    const { onclick } = options;
    if (typeof onclick === 'function') guard('linkbutton', button, () => onclick.call(contextOf(button), event), undefined);
  });
}

const written = new WeakMap<Element, string>();

/** Only another text is written anew: a family may have put markup in the place of this one. */
function write(button: HTMLElement, text: string): void {
  if (written.get(button) === text) return;
  written.set(button, text);
  const words = $(button).children('.button-text');
  if (words.length) words.text(text);
  else $(button).append($('<span class="button-text"></span>').text(text));
}

function show(button: HTMLElement, options: ButtonOptions, standing: boolean): void {
  if (!standing) {
    options.text ??= button.textContent?.trim() ?? '';
    take($(button).empty().get(0) as HTMLElement);
  }
  const { text = '', iconCls, plain, main, disabled, toggle, selected, width } = options;
  write(button, text);
  $(button).children('.button-icon').remove();
  if (iconCls) $('<span class="button-icon" aria-hidden="true"></span>').addClass(iconCls).prependTo(button);
  $(button)
    .addClass('button')
    .toggleClass('button-plain', !!plain)
    .toggleClass('button-main', !!main)
    .attr({ 'aria-disabled': disabled ? 'true' : null, 'aria-pressed': toggle ? `${!!selected}` : null })
    // the tab key passes over what can't be pressed
    .attr('tabindex', disabled ? -1 : button.tagName === 'BUTTON' ? null : 0);
  if (width !== undefined) $(button).css('width', width);
}

const change = (set: JQuery, options: ButtonOptions): void => start('linkbutton', set, options);

const methods = {
  options: (set: JQuery): ButtonOptions => optionsFor(set),
  enable: (set: JQuery): void => change(set, { disabled: false }),
  disable: (set: JQuery): void => change(set, { disabled: true }),
  /** Presses a `toggle` button; `false` lets it go. */
  select: (set: JQuery, selected = true): void => change(set, { selected }),
  setText: (set: JQuery, text: string): void => change(set, { text }),
};

defineControl('linkbutton', { show, methods });

declare module './control' {
  interface Controls {
    linkbutton: typeof methods;
  }
}
