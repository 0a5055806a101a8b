// Looks at what a page reads: the console tells whose rows could not be read, and the advice for page authors asks what they hold.
import $ from 'jquery';
import { getErrorMessage } from '../data/answers';
import type { Row } from '../data/records';
import { replace } from '../kit/control/registry';

/** The first rows that each source has answered. */
const seen = new Map<string, Row[]>();
let check: ((source: string, rows: Row[]) => void) | undefined;

function nameOf(user: Element): string {
  const named = user.closest('[id]');
  return named ? `#${named.id}` : `.${user.className}`;
}

const namesOf = (source: string): string =>
  [...new Set([...document.querySelectorAll(`[data-options*=${JSON.stringify(source)}]`)].map(nameOf))].join(', ');

/** Looks at every read of the page from now on. */
export function watchReads(): void {
  replace($, 'loadData', (read) => (source, params, success, failure, end) => {
    read<{ rows?: Row[] } & Row[]>(
      source,
      params,
      (answer) => {
        const rows = answer?.rows ?? answer;
        if (source && rows?.length && !seen.has(source)) {
          seen.set(source, rows);
          check?.(source, rows);
        }
        success?.(answer as never);
      },
      (request, ...more) => {
        console.error(`${source}, named by ${namesOf(`${source}`)}, could not be read: ${getErrorMessage(request.responseText)}`);
        failure?.(request, ...more);
      },
      end,
    );
  });
}

/** Hands over what each source has answered, and will answer. */
export function checkReads(next: (source: string, rows: Row[]) => void): void {
  for (const [source, rows] of seen) next(source, rows);
  check = next;
}
