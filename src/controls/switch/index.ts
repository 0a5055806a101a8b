// An on-off switch that stores one of two texts.
import $ from 'jquery';
import { begin, type Control, createObj, optionsOf, stateOf } from '../../kit/control/registry';

export interface SwitchOptions {
  /** The word beside the switch while it is on. */
  onText?: string;
  /** The word beside the switch while it is off. */
  offText?: string;
  /** What is stored for "on", such as "Y". */
  onValue?: string;
  /** What is stored for "off", such as "N". */
  offValue?: string;
}

interface State {
  options: SwitchOptions;
  /** The side was chosen or set, and does not only stand for an empty or unknown value. */
  entered?: boolean;
}

const stateFor = (box: Element | undefined): State | undefined => stateOf<State>(box, 'switch');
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
      $(box)
        .off('.switch')
        .on('change.switch', () => void Object.assign(stateFor(box) ?? {}, { entered: true }));
    }
  },
  getValue(set: JQuery): string | undefined {
    const { onValue, offValue } = set.switch('options');
    return boxes(set)[0]?.checked ? onValue : offValue;
  },
  setValue(set: JQuery, value?: unknown): void {
    for (const box of boxes(set)) {
      const options = $(box).switch('options');
      box.checked = isOn(value, options);
      Object.assign(stateFor(box) ?? {}, { entered: box.checked || `${value ?? ''}` === `${options.offValue}` });
    }
  },
  entered: (set: JQuery): boolean => stateFor(boxes(set)[0])?.entered ?? !!boxes(set)[0]?.checked,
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
