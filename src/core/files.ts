// What goes to the main endpoint on every page, whatever dialect serves the rows: file exports and the progress of reports.
// And the row behind a looked-up value, which reads through the transport in force.
import $ from 'jquery';
import type { Row, WhereItem } from '../data/records';
import { findText, text } from '../data/texts';
import { fillsMany, lookUpTogether } from '../kit/together';
import { type Failure, send } from '../platform/requests';
import { serverAddress } from '../platform/settings';

export interface LookupOptions {
  remoteName?: string;
  valueField?: string;
  whereItems?: WhereItem[] | null;
  /** How the value is compared; "in" takes several, joined by ",". */
  operator?: WhereItem['operator'];
}

interface PrintStatus {
  error?: string;
  /** "finish", or the word of the present step. */
  message?: string;
  value?: number;
  total?: number;
}

const PRINT = /^print:/;
const NEXT_LOOK = 500;

/** @internal `success` gets the file's identifier, or "print:" and the identifier of a report that is still being made. */
function exportFile(
  type: 'report' | 'word' | 'excel' | (string & {}),
  id: string,
  parameters: object,
  success?: (answer: string) => void,
  failure?: Failure,
  completion?: () => void,
): void {
  const fields = { mode: 'exportFile', type, id, param: JSON.stringify(parameters) };
  send(serverAddress('../main'), fields, { success, failure, completion });
}

/**
 * Finds the row behind a value: `$.getDisplayRow({remoteName:'sBasic.Customers',valueField:'CustomerID'},'ALFKI',function(row){…})`. `row` is `null` when
 * there is none, and missing when it could not be looked up.
 */
function getDisplayRow(lookup: LookupOptions, value: unknown, result: (row?: Row | null) => void): void {
  if (!lookup.remoteName) {
    result();
    return;
  }
  const whereItems = [...(lookup.whereItems ?? []), { field: lookup.valueField ?? '', operator: lookup.operator ?? '=', value }];
  const params = { whereItems: JSON.stringify(whereItems), total: false };
  $.loadData<Row[]>(
    lookup.remoteName,
    params,
    (rows) => result(rows?.[0] ?? null),
    () => result(),
  );
}

/** The same for cells, which are many: one request for all of a source, as long as no page script brings an operation of its own. */
export function findDisplayRow(lookup: LookupOptions, value: unknown, result: (row?: Row | null) => void): void {
  const { remoteName = '', valueField = '', whereItems, operator } = lookup;
  const alone = (found: typeof result): void => $.getDisplayRow(lookup, value, found);
  if ($.getDisplayRow !== getDisplayRow || !remoteName || operator) {
    alone(result);
    return;
  }
  const all = (values: string[], found: (rows?: Row[]) => void): void => {
    const items = [...(whereItems ?? []), { field: valueField, operator: 'in', value: values.join() }];
    $.loadData<Row[]>(remoteName, { whereItems: JSON.stringify(items), total: false }, found, () => found());
  };
  lookUpTogether({ source: JSON.stringify([remoteName, whereItems]), field: valueField, value, alone, all }, result);
}

/** For a field: together with the others of its form when a row is shown, else at once. */
export const findRowFor = (...asked: Parameters<typeof getDisplayRow>): void =>
  fillsMany() ? findDisplayRow(...asked) : $.getDisplayRow(...asked);

function progressBox(container: JQuery): JQuery {
  const bar = $('<div class="progress-bar progress-bar-striped active" role="progressbar" style="width:30%"></div>');
  const note = $('<p class="text-info" role="status"></p>').text(text('printing'));
  const box = $('<div class="print-progress"></div>').append(note, $('<div class="progress"></div>').append(bar));
  return box.appendTo(container);
}

function showStep(box: JQuery, { message, value = 0, total }: PrintStatus): void {
  const count = total ? `${value}/${total}` : '';
  if (message) box.find('p').text((findText(`${message}ing`) ?? message) + count);
  box.find('.progress-bar').css('width', `${total ? Math.ceil((value / total) * 100) : 0}%`);
}

/** @internal Shows how far a report is until its file is ready; `result` then gets the file's identifier. `failed` runs when there will be none. */
function showProgressInfo(container: JQuery | Element, id: string, result: (file: string) => void, failed?: () => void): void {
  const box = progressBox($(container as HTMLElement));
  const fail = (request: { responseText: string }): void => {
    box.remove();
    failed?.();
    $.showError(request);
  };
  const seen = (status: PrintStatus): void => {
    if (status.error) fail({ responseText: status.error });
    else if (status.message === 'finish') {
      box.remove();
      result(id.replace(PRINT, ''));
    } else {
      showStep(box, status);
      window.setTimeout(look, NEXT_LOOK);
    }
  };
  const look = (): void =>
    send<PrintStatus>(
      serverAddress('../main'),
      { mode: 'getPrintStatus', id },
      {
        json: true,
        success: seen,
        failure: fail,
      },
    );
  look();
}

const helpers = { exportFile, getDisplayRow, showProgressInfo };
Object.assign($, helpers);
type FileHelpers = typeof helpers;

declare global {
  interface JQueryStatic extends FileHelpers {}
}
