// The dialogs of workflow items.
import type { DialogMembers } from '../members';

export const dialogs: Partial<DialogMembers> = {};
