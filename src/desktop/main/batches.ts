// What is done with all ticked items of a list.
import $ from 'jquery';
import { text } from '../../data/texts';
import { leftOut } from '../../data/workflow/batch';
import type { FlowRow } from '../../data/workflow/item';
import { call } from '../../kit/desktop/control';
import { progress } from '../../kit/desktop/progress';
import { page } from '../page';
import { TITLES } from '../workflow/dialogs/decision';
import { flow } from '../workflow/members';
import { endItem, withSaved } from './decided';
import { main } from './functions';

const ticked = (grid: string): FlowRow[] => page.cloneObj(call('datagrid', $(grid), 'getChecked'));

type Decision = 'approve' | 'return';

const isOffered =
  (name: Decision) =>
  (row: FlowRow, index: number): boolean =>
    main.onRenderRowToolItem({ name }, index, row);

/** Only those items take part whose row offers the same; the others are named first. */
function decideAll(name: Decision): void {
  const rows = ticked('#gridTodo');
  const items = rows.filter(isOffered(name));
  const left = rows.filter((row) => !items.includes(row)).map((row) => leftOut(row, TITLES[name]));
  const decide = (): void => withSaved(items, (saved) => flow.showBatDialog(saved, name, endItem));
  if (left.length) page.alert(left.join('\n'), 'warning', null, decide);
  else decide();
}

export const approveAllFlow = (): void => decideAll('approve');
export const returnAllFlow = (): void => decideAll('return');

/** One notice after another; the first that is refused ends the run. */
export function deleteAllFlow(): void {
  const items = ticked('#gridNotify');
  if (!items.length) return;
  const box = progress(text('processing'));
  const end = (): void => {
    box.close();
    main.reloadGrid('#gridNotify');
  };
  flow.batFlow(
    flow.deleteFlow,
    items,
    0,
    (index) => box.tell(`${text('processing')} ${index + 1}/${items.length}`),
    (index, { Status, Message }) => {
      const goesOn = Status === 'Normal' && index + 1 < items.length;
      if (!goesOn) end();
      if (Status !== 'Normal') page.alert(Message, 'danger');
      return goesOn;
    },
  );
}

const ITEMS: Record<string, () => FlowRow[]> = {
  approveAllFlow: () => ticked('#gridTodo').filter(isOffered('approve')),
  returnAllFlow: () => ticked('#gridTodo').filter(isOffered('return')),
  deleteAllFlow: () => ticked('#gridNotify'),
};

/** The buttons for ticked items can be pressed while there are any. */
export function offerBatches(): void {
  for (const [name, find] of Object.entries(ITEMS)) call('linkbutton', $(`[onclick^="${name}("]`), find().length ? 'enable' : 'disable');
}
