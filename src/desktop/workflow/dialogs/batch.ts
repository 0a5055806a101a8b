// The dialog that approves or returns several items, one after another, and shows beside each what has come of it.
import $ from 'jquery';
import { messageMarkup } from '../../../data/markup';
import { isForRole } from '../../../data/workflow/item';
import { call, start } from '../../../kit/desktop/control';
import type { GridOptions } from '../../../kit/desktop/grid';
import { rowToolView } from '../../../kit/desktop/grid/rowTools';
import { type DialogMembers, flow } from '../members';
import type { FlowItem } from '../types';
import { buttonsIn, caption, close, closeButton, finish, openFlowDialog, region, remarkBox, tabsOf } from './builder';
import { TITLES } from './decision';
import { column, LOOK } from './grids';
import { roleField, whenRead } from './lists';

type Decision = Parameters<DialogMembers['showBatDialog']>[1];

/** The items with their progress, which never goes to the server. */
function itemGrid(items: readonly FlowItem[]) {
  const grid = $('<table></table>').attr('aria-label', caption('flow'));
  const part = region('items', grid);
  start('datagrid', grid, {
    ...LOOK,
    view: rowToolView,
    rowToolItems: [{ name: caption('comment'), iconCls: 'icon-flow-comment', onclick: 'commentFlow' }],
    columns: [
      column('FLOW_DESC', 80, 'flow'),
      column('D_STEP_ID', 100, 'activity', 'name'),
      column('FORM_PRESENT_CT', 180, 'presentation', 'id'),
      {
        ...column('Progress', 300, 'status'),
        // The server's words pass through messageMarkup before they reach the cell, so a message
        // such as "Not to <b>them</b>" is read as text, and its line breaks stay line breaks.
        formatter: (message) => messageMarkup(message),
        // The colour depends on the row's Exception field and not on the message, which is why
        // show writes the two together.
        styler: (value, row, index) => flow.styleStatus(value, row, index),
      },
    ],
    data: items.map((item) => ({ ...item })),
  } satisfies GridOptions);
  const reveal = (index: number): void => part.find('tbody > tr').get(index)?.scrollIntoView({ block: 'center' });
  return {
    part,
    reveal,
    // Writing Exception along with the text also sets it back: a row under way gets false, and
    // only a refusal turns it to true.
    show(index: number, Progress: string, Exception: boolean): void {
      call('datagrid', grid, 'updateRow', { index, row: { Progress, Exception } });
      reveal(index);
    },
  };
}

export function showBatDialog(items: readonly FlowItem[], action: Decision, done?: (item: FlowItem) => void): void {
  const { part, show, reveal } = itemGrid(items);
  const { line, role } = roleField();
  const remark = remarkBox();
  // Runs once the roles have been read. The names dialog and role are filled in by then, though
  // dialog is declared further down.
  const run = (): void => {
    const [Remark, RoleID] = [`${remark.val()}`, call('combobox', role, 'getValue')];
    // An item that waits for a role goes out in that role, whatever is chosen above: with SALES
    // chosen, one for OFFICE still carries OFFICE. The copies leave the caller's items as they
    // were.
    const sent = items.map((item, Index) => ({ ...item, Remark, RoleID: isForRole(item) ? item.SENDTO_ID : RoleID, Index }));
    const buttons = buttonsIn(dialog);
    // From here the remark is read-only and no longer counts as unsaved. The aria-busy set below
    // takes over that part until the batch ends.
    finish(dialog, buttons.first());
    call('linkbutton', buttons, 'disable');
    dialog.attr('aria-busy', 'true');
    const refused: number[] = [];
    flow.batFlow(
      flow[`${action}Flow`],
      sent,
      0,
      (index) => show(index, caption('processing'), false),
      (index, { Status, Message = '' }) => {
        show(index, Message, Status === 'Exception');
        // The caller hears only of items that were not refused, and gets its own object back, not
        // the copy that was sent.
        if (Status === 'Exception') refused.push(index);
        else done?.(items[index]);
        // Only the answer to the last item unlocks the dialog, so this relies on the answers
        // coming in order. With 24 items and number 5 refused, row 5 is brought back into sight
        // and not row 23.
        if (index === items.length - 1) {
          call('linkbutton', buttons, 'enable');
          dialog.removeAttr('aria-busy');
          reveal(refused[0] ?? index); // whoever closes the dialog has seen it
        }
        // Given after a refusal as well: the items behind a refused one still have their turn.
        return true;
      },
    );
  };

  const title = caption(TITLES[action]);
  const dialog = openFlowDialog({
    title,
    width: 750,
    height: 550,
    regions: [part, tabsOf([['remark', remark]]), region('fields', line)],
    buttons: [
      { text: title, iconCls: `icon-flow-${action}`, main: true, onclick: () => void whenRead(dialog, role, run) },
      closeButton(() => close(dialog)),
    ],
    onBeforeClose: () => !dialog.is('[aria-busy]'), // until the last answer is there
    onClose: () => flow.reloadGrid(['#gridTodo', '#gridHistory']),
  });
}
