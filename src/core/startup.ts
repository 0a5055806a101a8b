// When the document is ready, every element with a marker class becomes its control, in a fixed order of types.
import $ from 'jquery';
import { report } from '../kit/control/registry';
import { adviseAuthor } from './advice';
import { family } from './family';
import { watchReads } from './watchedReads';

/** What starts before the controls, such as the cards in which they stand. */
export const before: (() => void)[] = [];

type AnyType = (this: JQuery, operation: string) => void;

/** Initialises the marked elements of the types; a type that the page does not load leaves its elements as plain markup. */
export function startControls(names: readonly string[], operation = 'init', within: JQuery = $(document.body)): void {
  const { marker } = family();
  for (const name of names) {
    const type = ($.fn as unknown as Record<string, AnyType | undefined>)[name];
    if (!type) continue;
    for (const element of within.find(`.${marker}${name}`).get()) {
      try {
        type.call($(element), operation);
      } catch (error) {
        report(name, element, error);
      }
    }
  }
}

/** A turn of the wheel over a number field neither changes the number nor scrolls the page. */
function ignoreWheel(): void {
  const stop = (event: Event): void => {
    if ((event.target as Element | null)?.matches?.('input[type=number]')) event.preventDefault();
  };
  document.addEventListener('wheel', stop, { passive: false });
}

function wrapTablesOfApplePhones(): void {
  if (!/iPod|iPhone|iPad/.test(navigator.userAgent) || $.disableIOSWrapper) return;
  for (const table of $('.table-responsive').get()) if (!$(table).closest('.modal').length) $(table).parent().addClass('ios-table-wrapper');
}

let stands = false;
/** Whether the controls of the page's markup have started: what starts now is a page script's, or belongs to another record. */
export const pageStands = (): boolean => stands;

export function startPage(): void {
  ignoreWheel();
  wrapTablesOfApplePhones();
  watchReads();
  for (const start of before) start();
  startControls(family().started);
  startControls(['datagrid'], 'initQuery');
  stands = true;
  adviseAuthor();
}

declare global {
  interface JQueryStatic {
    /** @internal Set by pages that keep their own wrapping of wide tables. */
    disableIOSWrapper?: boolean;
  }
}
