// The actions on workflow items, each as one request. What the caller hands over stays as it is: a fresh copy goes out every time.
import { getErrorMessage, isUnanswered, unanswered } from '../../data/answers';
import { text } from '../../data/texts';
import { mayHoldUnsaved } from '../../data/unsaved';
import { batFlow } from '../../data/workflow/batch';
import { itemFor } from '../../data/workflow/words';
import { progress } from '../../kit/desktop/progress';
import { type FailedRequest, send } from '../../platform/requests';
import { serverAddress } from '../../platform/settings';
import { page } from '../page';
import { type ActionMembers, type FlowAction, flow } from './members';
import type { FlowCallResult } from './types';
import { desktopWords } from './words';

const act =
  (action: string): FlowAction =>
  (item, done) =>
    flow.callMethod(itemFor(action, item, desktopWords), done);

/** One that also runs over several items. */
const actOnMany =
  (action: string): FlowAction =>
  (item, done, inBatch) =>
    flow.callMethod(itemFor(action, item, desktopWords), done, inBatch);

/** Actions without an answer yet: whoever closes their page would not hear whether they were done. */
let sending = 0;
mayHoldUnsaved(() => sending > 0);

export const actions: ActionMembers = {
  submitFlow: act('submit'),
  batFlow,
  approveFlow: actOnMany('approve'),
  returnFlow: actOnMany('return'),
  retakeFlow: act('retake'),
  hastenFlow: act('hasten'),
  pauseFlow: act('pause'),
  deleteFlow: actOnMany('delete'),
  commentFlow: (item) => flow.showCommentDialog(item),
  plusFlow: act('plus'),
  notifyFlow: act('notify'),
  previewFlow: act('preview'),
  rejectFlow: (item, done) => page.confirm(text('confirm') + text('reject'), () => act('reject')(item, done)),
  /** The box is gone before the outcome is told: a message would else leave the keyboard behind it. */
  callMethod(item, done, inBatch) {
    const box = inBatch ? undefined : progress(text('processing').trim(), text('pleaseWait').trim());
    sending++;
    const end = (): void => {
      sending--;
      box?.close();
    };
    const answered = (result: FlowCallResult): void => {
      end();
      done?.(result);
    };
    const failed = (request: FailedRequest): void => {
      end();
      const mayBeDone = isUnanswered(request) && item.Operation !== 'Preview';
      const reason = mayBeDone ? { responseText: text('maybeSaved'), status: 0 } : request;
      if (inBatch) {
        done?.({ Status: 'Exception', Message: getErrorMessage(reason.responseText) || unanswered(reason.status) });
        return;
      }
      page.showError(reason);
      if (mayBeDone) flow.reloadGrid(['#gridTodo', '#gridHistory', '#gridNotify']);
    };
    const fields = { mode: 'callMethod', parameters: JSON.stringify(item) };
    send<FlowCallResult>(serverAddress('../flow'), fields, { json: true, success: answered, failure: failed });
  },
};
