// The totals under the rows.
import $ from 'jquery';
import type { DatasetResult, Row } from '../../data/records';
import { totalKinds, totalsOf } from '../../data/rowset';
import { noteMissed } from '../../data/rowset/missed';
import { family } from '../family';
import { call, gridsOf } from './grid';
import { fitFooter } from './longTable';
import { insertRow, ownInsert } from './rows';
import { isUnread } from './unread';

/**
 * In `page` mode the totals are computed from the rows of the answer, or from those the grid holds
 * when none is passed. Any other mode shows the server's footer, and an answer without one leaves
 * the old lines standing.
 */
function createPageTotal(set: JQuery, answer?: DatasetResult): void {
  for (const grid of gridsOf(set)) {
    if (grid.options.totalMode === 'page') {
      const kinds = totalKinds(grid.columns);
      // Without a column to total the footer is not touched.
      if (Object.keys(kinds).length) call(grid, 'reloadFooter', [totalsOf(answer?.rows ?? call(grid, 'getRows'), kinds)]);
    } else if (answer?.footer) call(grid, 'reloadFooter', answer.footer);
  }
}

function reloadFooter(set: JQuery, rows: Row[] = []): void {
  for (const grid of gridsOf(set)) {
    const { element, options, columns } = grid;
    const foot = element.tFoot ?? element.appendChild(document.createElement('tfoot'));
    // Emptied first, or each reload would add its lines below the old ones.
    foot.textContent = '';
    // A copy of the list, so later pushes to the caller's array don't reach `getTotal`; the row
    // objects stay shared.
    grid.footer = [...rows];
    const insert = ownInsert(grid) ?? insertRow;
    for (const row of rows) {
      const line = insert(row, { ...options, rowType: 'footer' }, $(foot), columns).addClass(family().skin.grid.totals);
      // In a block, where each value has a line of its own, only the totals count.
      line.children('[data-field]').each((_, cell) => void cell.classList.toggle('is-empty', cell.childNodes.length < 2));
    }
    fitFooter(element);
    // Raised after the new footer is stored, so listeners that call `getTotal` find the new
    // values.
    if (rows.length) $.triggerValueChanged('', `${element.id}.Total`);
  }
}

/**
 * Answers for the first grid of the set and its first footer row; an empty record when there is
 * none.
 */
function getTotal(set: JQuery): Row {
  const [grid] = gridsOf(set);
  if (grid && isUnread(grid)) noteMissed(grid);
  return grid?.footer[0] ?? {};
}

export const totalOperations = { createPageTotal, reloadFooter, getTotal };
