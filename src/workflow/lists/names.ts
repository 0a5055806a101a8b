// The drop-down of a work list with the names of its flows: choosing one shows its items alone.
import $ from 'jquery';
import { flowCondition } from '../../data/conditions';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import { deviceParameter } from '../../platform/deviceParameter';
import { askFlow } from '../send';
import { searchFor } from './commands';

const all = (): string => (text('all') + text('flow')).trim();

/** A query, or a read that failed, may have put another condition in the place of a chosen flow's. */
export function showChosen(grid: JQuery, list: JQuery): void {
  const { whereStr } = grid.flowgrid('options');
  const chosen = list
    .find('li a')
    .get()
    .find((entry) => $(entry).data('where') === whereStr);
  list
    .find('button')
    .first()
    .text(`${chosen ? $(chosen).data('name') : all()} `)
    .append('<span class="caret"></span>');
}

function fill(grid: JQuery, list: JQuery, names: readonly string[]): void {
  const entry = (name: string, where: string): JQuery =>
    $('<li></li>').append(
      $('<a href="#"></a>')
        .text(name)
        .on('click', (event) => {
          event.preventDefault();
          searchFor(grid, where);
        })
        .data({ name, where }),
    );
  const entries = names.map((name) => entry(name, flowCondition([['is', 'FLOW_DESC', name]])));
  list.find('ul').empty().append(entry(all(), '1=1'), entries);
  showChosen(grid, list);
}

/** A failed request leaves the list empty: the next read of the grid asks again. */
export function loadFlowDropDownData(set: JQuery, type?: string): void {
  const list = $(document.getElementById(`dd${type}`) ?? []);
  const fields = { Type: type, distinct: encodeURIComponent('distinct FLOW_DESC'), cordovaP: deviceParameter() };
  const success = ({ rows = [] }: { rows?: Row[] }): void => {
    const names = rows.map(({ FLOW_DESC }) => `${FLOW_DESC ?? ''}`);
    for (const element of set.get()) fill($(element), list, names);
  };
  askFlow(fields, { json: true, success, failure: () => undefined });
}
