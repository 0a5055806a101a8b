// An on-off switch that stores one of two texts.
import $ from 'jquery';
import { begin, type Control, createObj, optionsOf } from '../../core/registry';

export interface SwitchOptions {
  onText?: string;
  offText?: string;
  onValue?: string;
  offValue?: string;
}

const boxes = (set: JQuery): HTMLInputElement[] => set.get() as HTMLInputElement[];

function isOn(value: unknown, { onValue }: SwitchOptions): boolean {
  const text = `${value ?? ''}`;
  return text !== '' && text === `${onValue}`;
}

const methods = {
  options: (set: JQuery): SwitchOptions => optionsOf<SwitchOptions>(set, 'switch'),
  init(set: JQuery, given?: SwitchOptions): void {
    for (const box of boxes(set)) {
      const { onText = '', offText = '' } = begin<SwitchOptions>(box, 'switch', given);
      // The box is the switch; beside it stands the text of the side that is on.
      const texts = $('<span class="switch-text" aria-hidden="true"></span>');
      texts.append([onText, offText].map((text) => $('<span></span>').text(text))).on('click', () => box.click());
      $(box).attr({ type: 'checkbox', role: 'switch' }).addClass('switch-box').next('.switch-text').remove();
      $(box).after(texts);
    }
  },
  getValue(set: JQuery): string | undefined {
    const { onValue, offValue } = set.switch('options');
    return boxes(set)[0]?.checked ? onValue : offValue;
  },
  setValue(set: JQuery, value?: unknown): void {
    for (const box of boxes(set)) box.checked = isOn(value, $(box).switch('options'));
  },
  readonly: (set: JQuery, locked = false): void => void set.prop('disabled', locked),
};

$.fn.switch = createObj('switch', { methods });
type SwitchMethods = typeof methods;

declare global {
  interface SwitchOps extends SwitchMethods {}
  interface JQuery {
    switch: Control<SwitchOps, SwitchOptions>;
  }
}
