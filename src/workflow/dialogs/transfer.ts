// Hands a delayed item on to another user or another role.
import { text } from '../../data/texts';
import { type FlowRow, isForUser } from '../../data/workflow/item';
import type { Person } from '../../data/workflow/receivers';
import { deviceParameter } from '../../platform/deviceParameter';
import { flow } from '../flow';
import { askFlow, coverWhile, type FlowCallResult, isActing, readResult } from '../send';
import { buildDialog, caption, clearMessage, closeButton, messageLine, okButton, onceBuilt, tell, textArea } from './builder';
import { chooseNobody, chosen, peopleTabs, readPeople, selectionField } from './people';

const ask = (Active: string, fields: object): Promise<string | undefined> =>
  new Promise((done) => {
    const uncover = coverWhile();
    let answer: string | undefined;
    const completion = (): void => {
      uncover();
      done(answer);
    };
    const success = (text: string): void => {
      answer = text;
    };
    askFlow({ Type: 'Workflow', Active, ...fields, cordovaP: deviceParameter() }, { success, completion });
  });

/** A role's name goes with the first of its users. */
async function nameOfRole(id: string, name: string): Promise<string | undefined> {
  const answer = await ask('FlowUserGroups', { GroupID: id });
  if (answer === undefined) return undefined;
  const [first] = JSON.parse(answer || '[]') as Person[];
  return `${name}/${first?.USERNAME ?? ''}`;
}

async function send(dialog: JQuery): Promise<void> {
  if (isActing()) return;
  clearMessage(dialog);
  const item = dialog.data('flowData') as FlowRow;
  const { userValues, roleValues } = chosen();
  const [user, role] = [userValues[0], roleValues[0]];
  const id = user?.USERID || role?.GROUPID;
  if (!id) {
    window.alert(`Please select a ${isForUser(item) ? 'user' : 'role'} to transfer to.`);
    return;
  }
  if (id === item.SENDTO_ID) return;
  const name = user ? user.USERNAME : await nameOfRole(id, role?.GROUPNAME ?? '');
  if (name === undefined) return;
  const { LISTID, FLOWPATH } = item;
  const answer = await ask('FlowTransfer', { LISTID, FLOWPATH, SENDTO_ID: id, SENDTO_NAME: name });
  if (answer === undefined) return;
  const result: FlowCallResult = readResult(answer);
  if (tell(dialog, typeof result === 'string' ? text('transfer') + text('success') : result)) flow.reloadGrid(['#dgDelay']);
}

export function openTransfer(item: FlowRow): void {
  const dialog: JQuery = onceBuilt('flowTransferModal', () =>
    buildDialog({
      id: 'flowTransferModal',
      title: caption('transfer'),
      parts: [
        selectionField(),
        messageLine(),
        [
          ...peopleTabs('radio', () => dialog),
          { id: 'remark', title: caption('remark'), body: textArea('taTransfer', caption('remark'), 'flow-remark') },
        ],
      ],
      buttons: [okButton((one) => void send(one)), closeButton()],
    }),
  );
  const toUser = isForUser(item);
  dialog.find('#tabUser').toggle(toUser);
  dialog.find('#tabRole').toggle(!toUser);
  dialog.find(`${toUser ? '#tabUser' : '#tabRole'} a`).tab('show');
  clearMessage(dialog);
  chooseNobody();
  readPeople(dialog);
  dialog.data('flowData', item).modal('show');
}

export const transferMembers = { openTransfer };
