// The dialogs of workflow items.
import type { DialogMembers } from '../members';
import { showBatDialog } from './batch';
import { showDialog } from './decision';
import { initAttachmentGrid, initCommentGrid } from './grids';
import { showUserRoleDialog } from './people';
import { showCommentDialog, showRemarkDialog } from './remarks';
import { showUploadDialog } from './uploads';

/**
 * Collects the workflow dialogs from their modules into one object typed as DialogMembers, the
 * type from which the people and remark dialogs also take their parameter types.
 */
export const dialogs: DialogMembers = {
  showDialog,
  showBatDialog,
  showUserRoleDialog,
  showCommentDialog,
  showUploadDialog,
  showRemarkDialog,
  initCommentGrid,
  initAttachmentGrid,
};
