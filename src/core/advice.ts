// What the console tells page authors: whose rows could not be read and, at a desk, what in the page's markup cannot be meant.
import $ from 'jquery';
import { getErrorMessage } from '../data/answers';
import type { Row } from '../data/records';
import { replace } from '../kit/control/registry';

/** The first row that each source has answered. */
const rows = new Map<string, Row>();
let check: ((source: string, row: Row) => void) | undefined;

const idsOf = (source: string): string =>
  [...document.querySelectorAll(`[data-options*=${JSON.stringify(source)}]`)].map((user) => `#${user.closest('[id]')?.id}`).join(', ');

/** Looks at every read of the page from now on. */
export function watchReads(): void {
  replace($, 'loadData', (read) => (source, params, success, failure, end) => {
    read<{ rows?: Row[] } & Row[]>(
      source,
      params,
      (answer) => {
        const row = (answer?.rows ?? answer)?.[0];
        if (source && row && !rows.has(source)) {
          rows.set(source, row);
          check?.(source, row);
        }
        success?.(answer as never);
      },
      (request, ...more) => {
        console.error(`${source}, named by ${idsOf(`${source}`)}, could not be read: ${getErrorMessage(request.responseText)}`);
        failure?.(request, ...more);
      },
      end,
    );
  });
}

/** Phones are spared it: no author looks there. */
export function advise(): void {
  if (!window.matchMedia('(any-pointer: fine)').matches) return;
  import('../lazy/advice').then(
    (advice) => {
      advice.checkPage();
      for (const [source, row] of rows) advice.checkFields(source, row);
      check = advice.checkFields;
    },
    () => undefined, // a server may leave it out
  );
}
