// Presses and enters as users do: only what is on screen, with nothing over it.
import $ from 'jquery';
import { vi } from 'vitest';

type Find = () => HTMLElement | undefined;

/** As its start tag, without options, which may be long. */
const named = (element: Element): string =>
  (element.cloneNode() as Element).outerHTML.replace(/ (data|tarnic)-options="[^"]*"|<\/.*$/g, '').slice(0, 200);

/** What keeps a user from an element; nothing when he can reach it. */
function obstacle(element: HTMLElement): string {
  if (!element.isConnected) return 'is no longer on the page';
  if (element.matches(':disabled')) return 'is disabled';
  if (!element.checkVisibility({ visibilityProperty: true })) return 'is hidden';
  element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' });
  const [{ x, y, width, height } = new DOMRect()] = element.getClientRects();
  // A shade is pressed beside what stands on it.
  const top = width < innerWidth ? document.elementFromPoint(x + width / 2, y + height / 2) : document.elementFromPoint(x + 1, y + 1);
  if (element.contains(top) || top?.closest('label')?.control === element) return '';
  if (element.closest('[inert]')) return 'is inert';
  return top ? `is covered by ${named(top)}` : 'is not on screen';
}

/** Presses what a user can reach now, and nothing else. */
export const attempt = (element?: HTMLElement): void => void (element && !obstacle(element) && element.click());

/** Waits until a user can reach what `find` names. What he can reach already is used before this returns. */
export async function reach(find: Find, use: (element: HTMLElement) => void, isEntered = false): Promise<void> {
  const fault = (): string => {
    const element = find();
    const reason = !element
      ? 'is not there'
      : obstacle(element) || (isEntered && (element as HTMLInputElement).readOnly ? 'takes no entries' : '');
    return reason && `${element ? named(element) : find} ${reason}`;
  };
  if (fault())
    await vi.waitFor(() => {
      const left = fault();
      if (left) throw new Error(left);
    });
  use(find() as HTMLElement);
}

/** Further presses come before anything can have come of the first one. */
export const press = (find: Find, times = 1): Promise<void> =>
  reach(find, (element) => {
    for (let time = 0; time < times; time++) element.click();
  });

function replace(field: JQuery, text: string): void {
  field.val(text);
  for (const type of ['input', 'change']) field[0].dispatchEvent(new Event(type, { bubbles: true }));
}

/** Writes in the place of what stands in a field, and leaves it, or does there what `write` says. */
export const enter = (find: Find, text: string, write = replace): Promise<void> => reach(find, (field) => write($(field), text), true);
