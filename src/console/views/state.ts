// What the editor of views and procedures keeps of its work.
import type { Reads } from '../../data/rowset/reads';
import { type EditorOptions, editorOptions, tellConsole } from '../../designer/support/control';
import type { Versions } from '../../designer/support/versions';
import { ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import type { TreeNode } from '../../kit/desktop/tree';

export const NAME = 'spview';

/** The elements that the editor works with. */
export interface Places {
  list: JQuery;
  textarea: JQuery<HTMLTextAreaElement>;
  /** Only views have one. */
  grid: JQuery;
}

export interface Options extends EditorOptions, Places {
  type: 'view' | 'sp';
  /** The object to select when the list has been read. */
  curent?: string;
  /** What stands before the body of the text that is shown. */
  param: string;
  texts: Reads;
  versions: Versions;
  /** Reads the columns of a query's result. */
  results: Reads;
  /** Waits for the text that is being read. */
  whenRead?: () => void;
  isUnsaved: boolean;
  isSaving?: boolean;
}

export const optionsFor = (set: JQuery): Options => editorOptions<Options>(set, NAME);
export const selected = (set: JQuery): TreeNode | undefined => call('tree', optionsFor(set).list, 'getSelected');

/** Whether the text holds something that nobody has saved. */
export function mark(set: JQuery, isUnsaved: boolean): void {
  const options = optionsFor(set);
  if (options.isUnsaved !== isUnsaved) tellConsole(set, NAME, isUnsaved ? 'onChange' : 'onSaveSuccess');
  options.isUnsaved = isUnsaved;
}

/** There is nothing to write before there is something whose text it would be. */
export function settle(set: JQuery): void {
  const { textarea } = optionsFor(set);
  const isOpen = !!selected(set);
  textarea.prop('disabled', !isOpen).attr('placeholder', isOpen ? '' : ownWords('Choose one at the left, or add a new one.'));
  call('linkbutton', textarea.prev().children(), isOpen ? 'enable' : 'disable');
}

export function showText(set: JQuery, sql: string, param = ''): void {
  const options = optionsFor(set);
  settle(set);
  options.textarea.val(sql);
  options.param = param;
  mark(set, false);
}
