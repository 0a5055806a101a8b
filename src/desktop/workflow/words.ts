// How the server of desktop pages calls the actions on workflow items, and whom they go to.
import { isForRole } from '../../data/workflow/item';
import { type FlowWords, flowWords } from '../../data/workflow/words';

const asUser = (id: unknown): string => `${id}:userid`;

export const desktopWords: FlowWords = {
  operations: { ...flowWords.operations, hasten: 'Notify', plus: 'PlusApprove' },
  submitAgain: 'Approve',
  approvePlus: 'PlusReturn',
  keeps: ['A', 'AA', 'NR'],
  emptied: [],
  files: (names) => names.join(';'),
  receivers: (_type, _item, users, roles) => ({ RoleID: roles.join(';'), SendToIDs: [...roles, ...users.map(asUser)].join(';') }),
  reminded(item) {
    const to = isForRole(item) ? item.SENDTO_ID : asUser(item.SENDTO_ID);
    return { RoleID: to, SendToIDs: to };
  },
};
