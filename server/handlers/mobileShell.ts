// JQMobileHandler.ashx: log-on, devices and push messages of pages that the server delivers. They read a text, or the words of a refusal.
import { phoneMenus } from '../data/menus.ts';
import { databases, solutions } from '../data/places.ts';
import { languageOf } from '../languages.ts';
import { Refusal } from '../refusal.ts';
import type { Handler } from './call.ts';
import { byMode, enter, type LogonData, modes, ownCaption } from './shell.ts';

interface Entry {
  LogonResult?: number;
  UserPara1?: string;
}

/** The reason why somebody may not come in; the empty text for those who may. */
const reasonIn = ({ LogonResult, UserPara1 = '' }: Entry): string => (LogonResult === 1 ? '' : UserPara1);

/** Messages lead to the app's own pages. Those made for phones have the same rows elsewhere. */
const PHONE_PAGES: Record<string, string> = {
  'PVQ/PVQOrders.html': '/mobile/orders.html',
  'PVQ/PVQSingle1Customers.html': '/mobile/customers.html',
  'PVQ/PVQSingle1Products.html': '/mobile/products.html',
};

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
  getMessages: (call) =>
    (modes.getMessages(call) as { PARAS: string }[]).map((message) => ({ ...message, PARAS: PHONE_PAGES[message.PARAS] ?? message.PARAS })),
  readMessage: modes.readMessage,
  deleteMessages: modes.deleteMessages,
});
