// What desktop pages send with a workflow item, and what the server answers.
import type { FlowRow } from '../../data/workflow/item';

export interface FlowItem extends FlowRow {
  Remark?: string;
  /** The role that the user acts in; of a notice or an added approval, the roles that it goes to. */
  RoleID?: string;
  /** "1" or "0". */
  FLOWIMPORTANT?: string;
  FLOWURGENT?: string;
  /** The step that an item goes back to; the last one without it. */
  ReturnToStep?: string;
  SendToIDs?: string;
  /** The names of the record's key fields, divided by ";". */
  FORM_KEYS?: string;
  PROVIDER_NAME?: string;
  /** The item's place in its batch. */
  Index?: number;
}

export interface FlowCallResult {
  /** What was refused, or has failed, is an "Exception". */
  Status: 'Normal' | 'Exception';
  Message?: string;
  /** The draft that a pause has made. */
  Row?: FlowItem;
  /** The picture that a preview has made. */
  File?: string;
}

export type Done = (result: FlowCallResult) => void;
