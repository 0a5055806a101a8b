// Fields that need more than the style sheet: switches, sliders, the captions of check boxes; and where a header's buttons stand.
import $ from 'jquery';

const captionOf = ({ labels }: HTMLSelectElement | HTMLInputElement): string => labels?.[0]?.textContent?.trim() ?? '';

/** The neighbour that shows a field, made when it is missing. */
function neighbour(field: HTMLElement, tag: 'button' | 'output', look: string): HTMLElement {
  const next = field.nextElementSibling;
  if (next instanceof HTMLElement && next.matches(`.${look}`)) return next;
  const made = document.createElement(tag);
  made.className = look;
  made.dataset.role = 'none';
  field.after(made);
  return made;
}

/** A list of two, off and on. The list stays the field, and its neighbour is what is seen and pressed. */
export function showSwitch(element: HTMLElement): void {
  const list = element as HTMLSelectElement;
  const shown = neighbour(list, 'button', 'ui-switch') as HTMLButtonElement;
  Object.assign(shown, { type: 'button', disabled: list.disabled, textContent: list.selectedOptions[0]?.text ?? '' });
  shown.setAttribute('role', 'switch');
  shown.setAttribute('aria-checked', `${list.selectedIndex === 1}`);
  shown.setAttribute('aria-label', captionOf(list));
}

export function showSlider(element: HTMLElement): void {
  neighbour(element, 'output', 'ui-slider-value').textContent = (element as HTMLInputElement).value;
}

/** The whole caption is there to be pressed. */
export function showLabel(element: HTMLElement): void {
  const { labels } = element as HTMLInputElement;
  for (const label of labels ?? []) label.classList.add('ui-check-label');
}

/** The first button of a header stands before the title, the others after it, unless they say otherwise. */
export function tellPlace(header: HTMLElement): void {
  const buttons = [...header.children].filter((child) => child.matches('a, button'));
  const placed = (button: Element): boolean => button.matches('.ui-btn-left, .ui-btn-right');
  buttons.forEach((button, at) => {
    if (!placed(button)) button.classList.add(at ? 'ui-btn-right' : 'ui-btn-left');
  });
}

// Presses and entries are taken at the document: fields come and go.
$(document)
  .on('click.widgets', '.ui-switch', ({ currentTarget }) => currentTarget.previousElementSibling.click())
  // A press on the caption comes as one on the list, as with a check box.
  .on('click.widgets', '.ui-slider-switch', ({ currentTarget: list }) => {
    if (list.disabled) return;
    list.selectedIndex = list.selectedIndex === 1 ? 0 : 1;
    for (const event of ['input', 'change']) list.dispatchEvent(new Event(event, { bubbles: true }));
  })
  .on('change.widgets', '.ui-slider-switch', ({ currentTarget }) => showSwitch(currentTarget))
  .on('input.widgets', '.ui-slider-input', ({ currentTarget }) => showSlider(currentTarget));
