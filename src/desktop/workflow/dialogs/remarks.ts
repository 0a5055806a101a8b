// Two small dialogs: what has been said of an item, and a word to whoever has it now.
import $ from 'jquery';
import { text } from '../../../data/texts';
import { alert } from '../../../kit/desktop/messages';
import { type DialogMembers, flow } from '../members';
import type { FlowItem } from '../types';
import { desktopWords } from '../words';
import { caption, close, openFlowDialog, region, remarkBox } from './builder';

/**
 * Opens two small dialogs on a workflow item: one lists what has been said of it, the other sends
 * a remark. The list is filled through the flow member initCommentGrid, the remark goes out
 * through the member named after its action. The outcome of a remark appears in a message box, not
 * in the dialog.
 */
export function showCommentDialog(item: FlowItem): void {
  const grid = $('<table></table>');
  const part = region('list', grid);
  flow.initCommentGrid(grid, item);
  const dialog = openFlowDialog({
    title: caption('comment'),
    width: 550,
    height: 450,
    regions: [part],
    buttons: [{ text: caption('ok'), iconCls: 'icon-ok', main: true, onclick: () => close(dialog) }],
  });
}

export function showRemarkDialog(item: FlowItem, action: Parameters<DialogMembers['showRemarkDialog']>[1]): void {
  const remark = remarkBox();
  const title = caption(action);
  const send = (): void => {
    flow[`${action}Flow`]({ ...item, ...desktopWords.reminded(item), Remark: `${remark.val()}` }, ({ Status, Message }) => {
      if (Status === 'Exception') void alert(Message, { icon: 'error' });
      else void alert(text(action) + text('success'), { icon: 'info' });
      // Closes after a failure too, so the typed remark is gone and has to be entered again for
      // another try.
      close(dialog);
    });
  };
  const dialog = openFlowDialog({
    title,
    width: 450,
    height: 160,
    regions: [remark],
    buttons: [{ text: title, iconCls: `icon-flow-${action}`, main: true, onclick: send }],
  });
}
