// Fields that count: a new row gets the next number of each.
import $ from 'jquery';
import type { Row } from '../../data/records';
import { openingOf } from '../control/owners';
import { optionsOf, readMarkup } from '../control/registry';
import type { FormFieldOptions } from '../form/fields';
import { keptUnder, rowsToShow } from '../grid/kept';
import { isBelowNew, isCutOff } from '../offline/keeping';
import { askNextNumber, type Counted, MANY, type QueryWord, readRows, type Source } from '../server/requests';
import { nextNumber } from './named';

interface GridOptions extends Source, QueryWord {
  parentObjectID?: string | null;
}

type CountingField = Source & Pick<FormFieldOptions, 'field' | 'autoSeq'>;

/** All rows of the grid's master as the server knows them, and those that wait; nothing when they can't be had. */
function rowsOfMaster(grid: JQuery): readonly Row[] | undefined {
  const { remoteName, tableName, parentRow, parentTableName } = optionsOf<GridOptions>(grid);
  const [own] = grid.get();
  if (own && (isCutOff(own) || isBelowNew(own))) return keptUnder(own);
  let found: Row[] | undefined;
  const query = { parentRow, parentTableName };
  const read = (rows: number): void =>
    readRows({ remoteName, tableName }, { page: 1, rows }, query, {
      sync: true,
      success(answer) {
        found = answer.rows ?? [];
        if (Number(answer.total) > Math.max(rows, found.length)) read(Number(answer.total));
      },
      failure() {
        found = undefined;
      },
    });
  read(MANY);
  return found && own ? rowsToShow(own, found, 1) : found;
}

/** The grid that has opened the form. Where a page script has done so, it is the first one of the page that the form names. */
function gridOf(form: JQuery): JQuery {
  const opening = form[0] && openingOf(form[0]);
  if (opening) return $(opening.grid);
  const { viewPage } = optionsOf<{ viewPage?: string }>(form);
  const page = viewPage ? document.getElementById(viewPage.replace(/^#/, '')) : null;
  return $(page ?? [])
    .find('.tarn-datagrid')
    .first();
}

const countingIn = (form: JQuery | Element): Partial<CountingField>[] =>
  $(form as HTMLElement)
    .find('input, select, textarea')
    .get()
    .map((element) => readMarkup(element) as Partial<CountingField>)
    .filter(({ autoSeq }) => autoSeq?.length);

/** The fields that count: in details the phone itself does so, elsewhere the server, where they say what it is to count. */
export function countedIn(grid: Element | undefined, form: Element): Counted[] {
  if (!grid) return [];
  const isDetail = !!optionsOf<GridOptions>($(grid as HTMLElement)).parentObjectID;
  return countingIn(form).flatMap(({ field = '', autoSeq: [sequence] = [], remoteName = '', tableName = '' }) => {
    const source = { remoteName, tableName };
    if (isDetail) return { field, sequence };
    return remoteName && tableName ? { field, sequence, source } : [];
  });
}

/** The same row with the numbers. Those of details go on from the rows of their master, the server knows all others. */
export function getSeq(grid: JQuery | Element | null | undefined, form: JQuery | Element, row: Row = {}): Row {
  const counting = countingIn(form);
  if (!counting.length) return row;
  const owner = grid ? $(grid as HTMLElement) : gridOf($(form as HTMLElement));
  const isDetail = !!optionsOf<GridOptions>(owner).parentObjectID;
  const rows = isDetail ? rowsOfMaster(owner) : undefined;
  for (const { field = '', autoSeq: [sequence] = [], remoteName = '', tableName = '' } of counting) {
    const next = isDetail ? rows && nextNumber(rows, field, sequence) : askNextNumber({ remoteName, tableName }, field, sequence);
    if (next !== undefined) row[field] = next;
  }
  return row;
}

Object.assign(window, { getSeq });
