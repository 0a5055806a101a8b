// JQMobileHandler.ashx: log-on, devices and push messages of pages that the server delivers. They read a text, or the words of a refusal.
import { phoneMenus } from '../data/menus.ts';
import { Refusal } from '../refusal.ts';
import type { Handler } from './call.ts';
import { byMode, databases, enter, type LogonData, languageOf, modes, ownCaption, solutions } from './shell.ts';

interface Entry {
  LogonResult?: number;
  UserPara1?: string;
}

/** The reason why somebody may not come in; the empty text for those who may. */
const reasonIn = ({ LogonResult, UserPara1 = '' }: Entry): string => (LogonResult === 1 ? '' : UserPara1);

export const mobileShell = byMode({
  getDatabases: ({ fields }) => {
    fields.expect('getDatabases', 'mode');
    return databases.map(({ value }) => value);
  },
  getSolutions: ({ fields }) => {
    fields.expect('getSolutions', 'mode');
    return solutions;
  },
  logon: (call) => {
    call.fields.expect('logon', 'mode data');
    const data = call.fields.json<LogonData>('data', {});
    const reason = reasonIn(enter(call, data, data.userID ?? '', [data.password ?? '']));
    if (reason) throw new Refusal(reason);
    return '';
  },
  checkDevice: (call) => reasonIn(modes.checkDevice(call) as Entry),
  registerDevice: modes.registerDevice,
  logout: modes.logout,
  getMenus: (({ fields, request, session }) => {
    session();
    fields.expect('getMenus', 'mode');
    return phoneMenus.map((item) => ({ ...item, CAPTION: ownCaption(item, languageOf(request)) }));
  }) satisfies Handler,
  getMessageCount: (({ fields, world, session }) => {
    fields.expect('getMessageCount', 'mode');
    return String(world.data.all("SELECT COUNT(*) AS N FROM MESSAGES WHERE USERID = ? AND STATUS = 'N'", [session().user])[0].N);
  }) satisfies Handler,
  getMessages: modes.getMessages,
  readMessage: modes.readMessage,
  deleteMessages: modes.deleteMessages,
});
