// Hands a delayed item on to another user or another role.
import { text } from '../../data/texts';
import { type FlowRow, isForUser } from '../../data/workflow/item';
import type { Person } from '../../data/workflow/receivers';
import { deviceParameter } from '../../platform/deviceParameter';
import type { Failure } from '../../platform/requests';
import { caption } from '../captions';
import { flow } from '../flow';
import { askFlow, coverWhile, type FlowCallResult, failAction, isActing, isException, readResult } from '../send';
import { buildDialog, clearMessage, closeButton, messageLine, okButton, onceBuilt, part, tell } from './builder';
import { chooseNobody, chosen, peopleTabs, readPeople, selectionField } from './people';

/** The answer, or nothing after a failure, which has been told. */
const ask = <T>(Active: string, fields: object, json: boolean, failure?: Failure): Promise<T | undefined> =>
  new Promise((done) => {
    const uncover = coverWhile();
    let answer: T | undefined;
    const completion = (): void => {
      uncover();
      done(answer);
    };
    const success = (given: T): void => {
      answer = given;
    };
    askFlow<T>(
      { Type: 'Workflow', Active, ...fields, cordovaP: deviceParameter() },
      { json, success, completion, ...(failure && { failure }) },
    );
  });

/** A role's name goes with the first of its users. */
async function nameOfRole(id: string, name: string): Promise<string | undefined> {
  const users = await ask<Person[]>('FlowUserGroups', { GroupID: id }, true);
  return users && `${name}/${users[0]?.USERNAME ?? ''}`;
}

async function send(dialog: JQuery): Promise<void> {
  if (isActing()) return;
  clearMessage(dialog);
  const item = dialog.data('flowData') as FlowRow;
  const { userValues, roleValues } = chosen();
  const [user, role] = [userValues[0], roleValues[0]];
  const id = user?.USERID || role?.GROUPID;
  if (!id) {
    window.alert(text(isForUser(item) ? 'selectUser' : 'selectRole'));
    return;
  }
  if (id === `${item.SENDTO_ID}`) return;
  const name = user ? user.USERNAME : await nameOfRole(id, role?.GROUPNAME ?? '');
  if (name === undefined) return;
  const { LISTID, FLOWPATH } = item;
  const answer = await ask<string>('FlowTransfer', { LISTID, FLOWPATH, SENDTO_ID: id, SENDTO_NAME: name }, false, failAction);
  if (answer === undefined) return;
  const result: FlowCallResult = readResult(answer);
  tell(dialog, isException(result) ? result : text('transfer') + text('success'));
  flow.reloadGrid(['#dgDelay']);
}

export function openTransfer(item: FlowRow): void {
  const dialog: JQuery = onceBuilt('flowTransferModal', () =>
    buildDialog({
      id: 'flowTransferModal',
      title: caption('transfer'),
      parts: [
        selectionField(),
        messageLine(),
        peopleTabs('radio', () => dialog), // no remark: a transfer carries none
      ],
      buttons: [okButton((one) => void send(one)), closeButton()],
    }),
  );
  const toUser = isForUser(item);
  dialog.find('#tabUser').toggle(toUser);
  dialog.find('#tabRole').toggle(!toUser);
  dialog.find(`${toUser ? '#tabUser' : '#tabRole'} a`).tab('show');
  part(dialog, 'btnOk').show();
  clearMessage(dialog);
  chooseNobody();
  readPeople(dialog);
  dialog.data('flowData', item).modal('show');
}

export const transferMembers = { openTransfer };
