// handler/SystemHandle_Flow.ashx: the work lists, the choices of the dialogs, and what users do with their items.
import { basename } from 'node:path';
import { literalFor, whereText } from '../../src/data/conditions.ts';
import type { WhereItem } from '../../src/data/records.ts';
import { type Columns, type Condition, decodeOnce, readCondition } from '../conditions.ts';
import { quoted, type Row } from '../database.ts';
import { sendFile } from '../files.ts';
import { oneOf, Refusal, wrongRequest } from '../refusal.ts';
import { flows } from '../workflow/flows.ts';
import { FlowException, Machine, type Operation } from '../workflow/machine.ts';
import { concerns, isConcerned, isOthersFile, mine, tookPart } from '../workflow/people.ts';
import { flowPicture } from '../workflow/picture.ts';
import type { Session, World } from '../world.ts';
import type { Call, Handler } from './call.ts';

interface List {
  table: string;
  where: string;
  values: string[];
  order?: string;
}

/** Items that have waited since before that time, for three days, are late. */
export const late = (): number => Date.now() - 3 * 86400000;

const lists: Record<string, (session: Session, call: Call) => List> = {
  ToDoList: ({ user, role }) => ({ table: 'WORK_ITEMS', where: `FLNAVIGATOR_MODE NOT IN ('3', '6') AND ${mine}`, values: [user, role] }),
  Notify: ({ user, role }) => ({ table: 'WORK_ITEMS', where: `FLNAVIGATOR_MODE = '3' AND ${mine}`, values: [user, role] }),
  ToDoHis: ({ user, role }) => ({
    table: 'WORK_ITEMS',
    where: `FLNAVIGATOR_MODE NOT IN ('3', '6') AND ${tookPart} AND NOT ${mine}`,
    values: [user, user, role],
  }),
  FlowRunOver: ({ user }) => ({ table: 'WORK_ITEMS', where: `FLNAVIGATOR_MODE = '6' AND ${tookPart}`, values: [user] }),
  Delay: ({ user }) => ({
    table: 'WORK_ITEMS',
    where: `FLNAVIGATOR_MODE IN ('1', '7') AND UPDATE_DATE < ? AND ${tookPart}`,
    values: [new Date(late()).toISOString().slice(0, 10), user],
  }),
  gdvHis(session, { fields }) {
    const { where, values } = concerns(session);
    return {
      table: 'FLOW_REMARKS',
      where: `LISTID = ? AND ${where}`,
      values: [fields.get('LISTID'), ...values],
      order: 'UPDATE_WHOLE_TIME',
    };
  },
  lstUsersFrom: () => ({ table: 'USERS', where: '1 = 1', values: [], order: 'USERID' }),
  lstRolesFrom: () => ({ table: 'ROLES', where: '1 = 1', values: [], order: 'GROUPID' }),
};

const hidden = ['PASSWORD', 'ROLE', 'USERTYPE', 'EXPIRYDATE', 'LASTDATE', 'LASTTIME'];
/** What a list shows is also all that it can be searched by. */
const columnsOf = ({ data }: World, table: string): Columns => new Map([...data.columns(table)].filter(([name]) => !hidden.includes(name)));

/** A typed "%" may stand in a condition that was not encoded. */
function conditionOf({ fields, world }: Call, table: string): Condition[] {
  const items = fields.json<WhereItem[] | null>('whereItems', null);
  const text = whereText(fields.get('whereStr'), items, { literal: literalFor('', () => undefined) });
  const condition = readCondition(decodeOnce(text), columnsOf(world, table), () => undefined);
  return condition ? [condition] : [];
}

function read(call: Call, type: string): unknown {
  const { table, where, values } = lists[type](call.session(), call);
  if (!call.fields.has('distinct')) return readList(call, type, conditionOf(call, table));
  return { rows: call.world.data.all(`SELECT DISTINCT FLOW_DESC FROM ${quoted(table)} WHERE ${where} ORDER BY FLOW_DESC`, values) };
}

/** One page of a list, by the fields `page`, `rows`, `sort` and `order`. */
export function readList(call: Call, type: string, more: readonly Condition[]): { rows: Row[]; total: unknown } {
  const { fields, world } = call;
  const { table, where, values, order = 'UPDATE_WHOLE_TIME DESC' } = lists[type](call.session(), call);
  const all = [{ sql: where, values }, ...more];
  const source = `FROM ${quoted(table)} WHERE ${all.map(({ sql }) => `(${sql})`).join(' AND ')}`;
  const bound = all.flatMap((one) => one.values);
  const columns = [...columnsOf(world, table).keys()];
  const sort = fields.get('sort');
  if (sort && !columns.includes(sort)) throw wrongRequest(`${type} has no column "${sort}", only ${columns.join(', ')}.`);
  const size = Number(fields.get('rows')) > 0 ? Number(fields.get('rows')) : -1;
  const from = size > 0 ? (Math.max(Number(fields.get('page')) || 1, 1) - 1) * size : 0;
  const sorted = sort ? `${quoted(sort)} ${fields.get('order') === 'desc' ? 'DESC' : 'ASC'}` : order;
  const rows = world.data.all(`SELECT ${columns.map(quoted).join(', ')} ${source} ORDER BY ${sorted} LIMIT ? OFFSET ?`, [
    ...bound,
    size,
    from,
  ]);
  return { rows, total: world.data.all(`SELECT COUNT(*) AS N ${source}`, bound)[0].N };
}

/** The steps that an item can go back to, the last one first. Notices of the same flow stand at a step of their own. */
export function stepsBefore(world: World, { LISTID }: Record<string, string>): string[] {
  const [item] = world.data.all("SELECT D_STEP_ID, FLOW_DESC FROM WORK_ITEMS WHERE LISTID = ? AND FLNAVIGATOR_MODE <> '3'", [LISTID ?? '']);
  const steps = flows.find(({ name }) => name === item?.FLOW_DESC)?.steps.map(({ name }) => name) ?? [];
  return steps.slice(0, Math.max(steps.indexOf(String(item?.D_STEP_ID)), 0)).reverse();
}

/** The roles that a user may act as, and the steps that an item can go back to. */
const choices: Record<string, Handler> = {
  ddlRoles: ({ world, session }) => world.data.all('SELECT GROUPID, GROUPNAME FROM ROLES WHERE GROUPID = ?', [session().role]),
  ddlReturnStep: ({ fields, world }) =>
    stepsBefore(world, { LISTID: fields.get('LISTID') }).map((name) => ({ RERURNSTEPID: name, RERURNSTEPNAME: name })),
};

const operations = ['Submit', 'Approve', 'Return', 'PlusReturnToSender', 'ReturnToStep', 'Preview', 'Pause', 'Retake', 'Hasten'] as const;
const others = ['Reject', 'DeleteNotify', 'Notify', 'Plus', 'FlowUserGroups', 'FlowTransfer'] as const;
const isOperation = (name: string): name is Operation => [...operations, ...others].includes(name as Operation);

function act({ fields, world, files, session, response }: Call): unknown {
  const active = fields.get('Active');
  if (!isOperation(active)) throw wrongRequest(`There is no operation "${active}", only ${[...operations, ...others].join(', ')}.`);
  const machine = new Machine(world.data, session(), files);
  const answer = (record: object): object => {
    response.type('json');
    return record;
  };
  try {
    const result = machine.run(active, Object.fromEntries(fields.entries));
    return typeof result === 'string' ? result : answer(result);
  } catch (error) {
    if (error instanceof FlowException) return answer({ Status: 'Exception', Message: error.message });
    throw error;
  }
}

export const workflow: Handler = (call) => {
  const type = call.fields.get('Type');
  call.session();
  if (type === 'Workflow') return act(call);
  return Object.hasOwn(lists, type) ? read(call, type) : oneOf('list', choices, type)(call);
};

const each = (text: string): string[] => text.split(';').filter(Boolean);
const mark = (text: string): string => (text === 'true' ? '1' : '0');

/** What goes along with an item. Phones send it with some actions alone: with any other it stays as it is. */
function alongWith({ important, urgent, ATTACHMENTS }: Record<string, string | undefined>, item?: Row): Record<string, string> {
  return {
    ATTACHMENTS: ATTACHMENTS ?? String(item?.ATTACHMENTS ?? ''),
    FLOWIMPORTANT: important === undefined ? String(item?.FLOWIMPORTANT ?? '') : mark(important),
    FLOWURGENT: urgent === undefined ? String(item?.FLOWURGENT ?? '') : mark(urgent),
  };
}

/** What pages made for phones call an operation, and how they name what it needs. */
const phoneOperations: Record<string, (fields: Record<string, string>, item?: Row) => Operation> = {
  Pause: () => 'Pause',
  Retake: () => 'Retake',
  FlowDelete: () => 'DeleteNotify',
  Reject: () => 'Reject',
  Submit: () => 'Submit',
  Approve: () => 'Approve',
  Preview: () => 'Preview',
  Return(fields, item) {
    fields.ReturnToStep = fields.returnstep;
    if (['A', 'AA'].includes(String(item?.STATUS))) return 'PlusReturnToSender';
    return fields.returnstep ? 'ReturnToStep' : 'Return';
  },
  Plus: () => 'Plus',
  Notify: () => 'Notify',
  Hasten: () => 'Hasten',
};

function actFromPhone({ fields, world, files, session }: Call): string {
  const active = fields.get('active');
  const operationFor = oneOf('operation', phoneOperations, active);
  const given = Object.fromEntries(fields.entries) as Record<string, string>;
  const { LISTID = '', FLOWPATH = '', D_STEP_ID = '' } = given;
  const items = world.data.all('SELECT * FROM WORK_ITEMS WHERE LISTID = ?', [LISTID]);
  const item = items.find((one) => (FLOWPATH ? one.FLOWPATH === FLOWPATH : one.D_STEP_ID === D_STEP_ID));
  Object.assign(given, { FLOWPATH: item?.FLOWPATH ?? FLOWPATH, ...alongWith(given, item) });
  given.SendToIDs = [...each(given.users ?? ''), ...each(given.roles ?? '')].join(';');
  const operation = operationFor(given, item);
  try {
    const result = new Machine(world.data, session(), files).run(operation, given);
    return typeof result === 'string' ? result : '';
  } catch (error) {
    throw error instanceof FlowException ? new Refusal(error.message) : error;
  }
}

/** handler/SystemHandle_Flow2.ashx: the same for pages made for phones, which get lists without their count and refusals as error pages. */
export const phoneWorkflow: Handler = (call) => {
  const { fields } = call;
  const type = fields.get('type') || fields.get('Type');
  call.session();
  if (type === 'Workflow') return actFromPhone(call);
  if (!Object.hasOwn(lists, type)) return oneOf('list', choices, type)(call);
  const { rows } = read(call, type) as { rows: Row[] };
  const id = fields.get('listID'); // of a push message
  return rows.filter((item) => !id || item.LISTID === id);
};

/** A flow with its present steps. It is named by its list, or by its definition where none has begun. */
export function pictureOf(world: World, id: string): string {
  const [instance] = world.data.all('SELECT * FROM FLOWS WHERE LISTID = ?', [id]);
  const flow = flows.find(({ file }) => file === (instance?.FLOW ?? `${id}.xoml`));
  const items = world.data.all("SELECT D_STEP_ID, SENDTO_NAME FROM WORK_ITEMS WHERE LISTID = ? AND FLNAVIGATOR_MODE NOT IN ('3', '6')", [
    id,
  ]);
  const now = new Map<string, string>();
  for (const { D_STEP_ID: step, SENDTO_NAME: name } of items as Record<string, string>[])
    now.set(step, [now.get(step), name].filter(Boolean).join(', '));
  const ends: Record<string, string> = { Z: 'Finished', X: 'Rejected' };
  const end = ends[String(instance?.STATE)] ?? 'Finished';
  if (String(instance?.STATE) in ends) now.set(end, '');
  if (flow && !instance) now.set(flow.steps[0].name, '');
  return flowPicture(flow?.name ?? 'No such flow', flow?.steps.map(({ name }) => name) ?? [], now, end);
}

/** "WorkflowFiles/PreView/ID.svg" */
export const preview: Handler = ({ request, response, world, session }) => {
  const person = session();
  const id = decodeURIComponent(request.path.split('/').pop() ?? '').replace(/\.svg$/, '');
  const hasBegun = world.data.all('SELECT 1 FROM FLOWS WHERE LISTID = ?', [id]).length > 0;
  if (hasBegun && !isConcerned(world.data, person, id)) throw new Refusal('This flow is for those who take part in it.', 403);
  return response.type('svg').set('Cache-Control', 'no-store').send(pictureOf(world, id));
};

/** The marks of important and urgent items. */
export const workflowIcon: Handler = ({ request, response }) => {
  const colour = request.path.endsWith('Urgent.png') ? '#c62828' : '#d08a00';
  return response.type('svg').send(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16" width="16" height="16">
    <circle cx="8" cy="8" r="8" fill="${colour}"/><path d="M8 3v6" stroke="#fff" stroke-width="2.4"/><circle cx="8" cy="12" r="1.4" fill="#fff"/></svg>`);
};

/** Open items of a user for the clients that ask by push message. */
export const openItems = (world: World, { user, role }: Session): Row[] =>
  world.data.all(`SELECT * FROM WORK_ITEMS WHERE FLNAVIGATOR_MODE NOT IN ('3', '6') AND ${mine} ORDER BY UPDATE_WHOLE_TIME DESC`, [
    user,
    role,
  ]);

/** The path of a stored file that the user may have: what goes along with work items is for those whom their flows concern. */
export function fileFor({ files, world, session }: Call, name: string, folder?: string): string | undefined {
  const [person, path] = [session(), files.find(name, folder)];
  return path && !(files.mayBeOfItem(path) && isOthersFile(world.data, person, basename(path))) ? path : undefined;
}

/** "WorkflowFiles/WorkFlow//NAME", and for phones "WorkflowFiles/NAME": a file that was attached to an item. */
export const workflowFile: Handler = (call) => {
  const { request, response } = call;
  const name = decodeURIComponent(request.path.split('/').pop() ?? '');
  const path = fileFor(call, name, 'WorkFlow');
  if (!path) throw new Refusal(`There is no file "${name}".`, 404);
  sendFile(response, path);
  return response;
};
