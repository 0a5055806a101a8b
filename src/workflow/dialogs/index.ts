// The dialogs of the workflow client: they load once the rows stand, at the latest at the first press.
import './combobox';
import './fileupload';
import { attachmentMembers } from './attachments';
import { decisionMembers } from './decision';
import { notifyMembers } from './notify';
import { queryMembers } from './query';
import { reminderMembers } from './reminders';
import { transferMembers } from './transfer';

export const members = {
  ...attachmentMembers,
  ...decisionMembers,
  ...notifyMembers,
  ...queryMembers,
  ...reminderMembers,
  ...transferMembers,
};
type DialogMembers = typeof members;

declare global {
  interface Flow extends DialogMembers {}
}
