// A double press on a column's caption leads to that column among the properties of its control.
import { designerOf } from '../../designer/shell/state';
import { run } from '../../designer/support/designers';

export function editColumn(set: JQuery, box: JQuery, column: number): void {
  const { grid, search } = designerOf(set);
  search.val(''); // it may hide the list of columns
  run(set, 'selectControl', box);
  grid.data('member', column);
  run(set, 'editProperty', 'columns');
  grid.removeData('member');
}
