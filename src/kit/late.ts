// Parts that load at the first press. Until its part is there, what was pressed shows that something is on its way and takes no second press.
import $ from 'jquery';
import { text } from '../data/texts';

/** What was pressed: the element, and what else tells this press from others. */
type Press = readonly [element: Element, ...what: unknown[]];

export interface Late<P> {
  /**
   * Gives the part to `work`: with the press when it is there. Else `wait` runs with the press and answers what ends the waiting; when the
   * part cannot be had, the user is told, `failed` runs, and the next press tries again.
   */
  use(press: Press, wait: () => () => void, work: (part: P) => void, failed?: () => void): void;
  /** For the button of a field that opens something; when the field is gone by the time that the part comes, nothing opens. */
  press(button: HTMLElement, work: (part: P) => void): void;
  /** Fetches the part before it is asked for. */
  ahead(): void;
}

const page = $ as unknown as {
  loading(around: JQuery, text: string): void;
  loaded(around: JQuery): void;
  showError(request: { responseText: string }): void;
};

/** How a part that is on its way is shown, and one that can't be had. A family whose pages have other words for it changes these. */
export const manners = {
  wait(button: HTMLElement): () => void {
    const field = $(button).closest(':has(input, textarea)');
    page.loading(field, text('loading'));
    return () => page.loaded(field);
  },
  unanswered: (): void => page.showError({ responseText: '' }),
};

/** Tells the user that a part cannot be had: most often the network is gone. */
export function tellMissing(error: unknown): void {
  console.error(error);
  manners.unanswered();
}

export function late<P>(load: () => Promise<P>): Late<P> {
  const presses: Press[] = [];
  let part: P | undefined;
  const bring = async (): Promise<P> => {
    part = await load();
    return part;
  };
  const use: Late<P>['use'] = (press, wait, work, failed) => {
    if (part) {
      work(part);
      return;
    }
    if (presses.some((other) => press.every((what, at) => what === other[at]))) return;
    presses.push(press);
    const end = wait();
    const ended = (): void => {
      presses.splice(presses.indexOf(press), 1);
      end();
    };
    bring()
      .finally(ended)
      .then(work, (error) => {
        failed?.();
        tellMissing(error);
      });
  };
  return {
    use,
    press(button, work) {
      const wait = (): (() => void) => manners.wait(button);
      use([button], wait, (found) => $(button).is(':visible') && work(found));
    },
    ahead: () => void bring().catch(() => undefined),
  };
}
