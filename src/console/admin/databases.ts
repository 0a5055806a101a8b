// The databases that the console offers. Their list is saved whole; beside it stands the form of the selected one.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import type { Row } from '../../data/records';
import { text as words } from '../../data/texts';
import { askServer } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { mayLose } from '../../designer/support/unsaved';
import { call } from '../../kit/desktop/control';
import { fieldsOf } from '../../kit/desktop/fields/form';
import { alert, mayDelete, prompt } from '../../kit/desktop/messages';
import type { TreeNode } from '../../kit/desktop/tree';
import type { FailedRequest } from '../../platform/requests';
import { reloadDatabases } from '../page/selectors';
import { askBeforeClose } from './asking';
import { checkForm, isTyped, showRecord, stateOf } from './form';
import { questionOf } from './grid';
import { dialog } from './tree';
import { ifTreeRead, readAnew } from './whole';

export const tree = (): JQuery => $('#treeDB');
const form = (): JQuery => $('#formDB');
export const selected = (): TreeNode | undefined => call('tree', tree(), 'getSelected');
const roots = (): TreeNode[] => call('tree', tree(), 'getRoots');

/** Added here, and gone again unless they are saved. */
const unstored = new WeakSet<TreeNode>();
/** Their last save got no answer: they may be stored under this name. */
const unsure = new WeakMap<TreeNode, string>();

/**
 * A node just added counts as unsaved even when nothing is typed. With nothing selected, the fresh
 * object is in no set, so the answer rests on the form alone.
 */
const isUnsaved = (): boolean => isTyped(form()) || unstored.has(selected() ?? {});

/**
 * The status does more than label the form: with "view", `isTyped` answers false whatever the
 * fields hold, so leaving editing also ends the questions about unsaved input.
 */
function setEditing(isEditing: boolean): void {
  stateOf(form()).status = isEditing ? 'updated' : 'view';
  for (const { lock } of fieldsOf(form())) lock(!isEditing);
  $('#divSC').prop('hidden', !isEditing);
  $('#divAED').prop('hidden', isEditing);
}

export const viewDBNode = (): void => setEditing(false);

/**
 * Without a node the record is undefined and all named fields are emptied.
 */
export function onDBTreeSelect(node?: TreeNode): void {
  showRecord(form(), node && { name: node.text, ...node.attributes });
  viewDBNode();
}

export function cancelDBNode(): void {
  const node = selected();
  // A database that was never saved exists only as this node, so cancelling takes it away. Showing
  // the selected node again then puts the stored values back into the form.
  if (node && unstored.has(node)) call('tree', tree(), 'remove', node);
  onDBTreeSelect(selected());
}

export function editDBNode(): void {
  if (!selected()) return;
  call('tree', tree(), 'options').onBeforeSelect = (next) => {
    // Kept in a variable because `leave` changes the answer: it takes away a new node and sets the
    // form to "view". Reading it again afterwards could let the first selection through as well.
    const asks = isUnsaved();
    const leave = (): void => {
      // Cancelling first means that the repeated selection finds nothing unsaved and passes
      // without a second question.
      cancelDBNode();
      call('tree', tree(), 'select', next);
    };
    if (asks) mayLose(true, leave);
    return !asks;
  };
  askBeforeClose(dialog(), isUnsaved);
  setEditing(true);
  const connection = fieldsOf(form()).find(({ name }) => name === 'conn_str');
  if (connection) call('textbox', connection.element, 'textbox').trigger('focus');
}

/** Tells when another database is called so. */
function isTaken(name: string, own?: TreeNode): boolean {
  // The node's own entry is skipped, so a database can be saved under the name it has. Names are
  // compared exactly, capitals included.
  const taken = roots().some((node) => node !== own && node.text === name);
  if (taken) void alert(`Database:'${name}'  is already exist.`, { icon: 'error' });
  return taken;
}

export const askName = async (): Promise<string | undefined> =>
  (await prompt(`${questionOf('input', 'database', 'name')}:`, { title: questionOf('add') }))?.trim();

export const newNode = (name: string, attributes?: Row): TreeNode => ({ id: name, text: name, iconCls: 'icon-database', attributes });

export const addDBNode = (): void =>
  ifTreeRead(tree(), async () => {
    const name = await askName();
    if (!name || isTaken(name)) return;
    const node = newNode(name, { conn_str: '', type: 'sql', setting: 'normal' });
    // Marked before it is appended and selected, so that it counts as unsaved from the moment it
    // is the selected node.
    unstored.add(node);
    call('tree', tree(), 'append', { data: [node] });
    call('tree', tree(), 'select', node);
    editDBNode();
  });

type Shown = Pick<TreeNode, 'text' | 'attributes'>;
/**
 * Takes tree nodes as well as the plain objects that `saveDBNode` builds. Other attributes of a
 * node don't go to the server.
 */
const entryOf = ({ text: name, attributes: { conn_str, type, setting } = {} }: Shown): Row => ({ name, conn_str, type, setting });

function saveList(nodes: readonly Shown[], done: () => void, failed?: (request: FailedRequest) => void): void {
  ifTreeRead(tree(), () =>
    askServer(
      { type: 'database', mode: 'save', datas: nodes.map(entryOf) },
      {
        progress: 'saving',
        // The caller's step updates the tree first; then the form is locked and the other lists
        // are read again.
        done() {
          done();
          viewDBNode();
          reloadDatabases();
        },
        failed(request) {
          failed?.(request);
          tellUnsaved(request);
        },
      },
    ),
  );
}

/**
 * Sends the nodes as the tree has them. What is typed in the form isn't among that, since nodes
 * take it over only when `saveDBNode` succeeds.
 */
export const saveDBConfig = (): void => saveList(roots(), () => undefined);

/** Goes on with the list as the server has it now: somebody else may have added a database, or changed one. */
const withList = (then: (stored: TreeNode[]) => void): void =>
  ifTreeRead(tree(), () => readAnew<TreeNode[]>(call('tree', tree(), 'options'), then));

export function saveDBNode(): void {
  const node = selected();
  if (!node) return;
  checkForm(form(), ({ name }, changes) => {
    const former = node.text;
    // The name counts only if it was entered: " Orders " becomes "Orders", and an untouched field
    // keeps the node's text.
    const text = 'name' in changes ? `${name}`.trim() : former;
    if (isTaken(`${text}`, node)) return;
    withList((stored) => {
      const isNew = unstored.has(node);
      const named = (name?: string): TreeNode | undefined => stored.find((one) => one.text === name);
      // A stored database is looked up by its former name, then by the name of a save that got no
      // answer. If "A" was renamed to "B" and the answer was lost, the server may list only "B",
      // and that entry is the one to replace. A new node skips the first step, because an entry
      // with its name may be somebody else's.
      const found = (isNew ? undefined : named(former)) ?? named(unsure.get(node));
      // A database that was stored and is in the list no longer has been deleted or renamed
      // elsewhere; saving would bring it back.
      if (!found && !isNew) {
        void alert(words('lockDelete'), { icon: 'error' });
        return;
      }
      const { name: _, ...entered } = changes;
      // The server's attributes are the base and only entered ones go over them, so changes that
      // others made to the remaining fields survive.
      const saved = { text, attributes: { ...(found ?? node).attributes, ...entered } };
      const done = (): void => {
        unstored.delete(node);
        unsure.delete(node);
        call('tree', tree(), 'update', { node, ...saved });
        onDBTreeSelect(node);
      };
      // Noted only when no answer came; a refusal means that nothing is in doubt, and the next
      // save looks for the former name alone.
      const failed = (request: FailedRequest): void => void (isUnanswered(request) && unsure.set(node, `${text}`));
      // A found entry is replaced in its place, which keeps the order of the list; a new one goes
      // to the end.
      saveList(found ? stored.map((one) => (one === found ? saved : one)) : [...stored, saved], done, failed);
    });
  });
}

/** It leaves the list once the server has taken that. */
export async function deleteDBNode(): Promise<void> {
  const node = selected();
  if (!node || !(await mayDelete(node.text))) return;
  const done = (): void => {
    call('tree', tree(), 'remove', node);
    // The removed node may have been the one in the form, so the form follows whatever is selected
    // now, or is emptied.
    onDBTreeSelect(selected());
  };
  const others = (stored: TreeNode[]): TreeNode[] => stored.filter(({ text }) => text !== node.text);
  // The list is read anew and only this name is left out, so databases added by others stay. When
  // no answer comes, the tree is reloaded, as the server may have dropped the entry all the same.
  withList((stored) => saveList(others(stored), done, (request) => isUnanswered(request) && call('tree', tree(), 'reload')));
}
