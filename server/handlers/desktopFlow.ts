// "flow": work items for desktop pages, which name operations and fields in their own way. The items are those of the other clients.
import { statSync } from 'node:fs';
import type { Row } from '../database.ts';
import { oneOf } from '../refusal.ts';
import { FlowException, Machine, type Operation } from '../workflow/machine.ts';
import { concerns } from '../workflow/people.ts';
import type { Call, Handler } from './call.ts';
import { desktopList } from './desktopLists.ts';
import { fileFor, pictureOf, stepsBefore } from './workflow.ts';

/**
 * Answers the desktop pages' workflow requests: it runs operations on work items, lists them,
 * looks up roles, users and remarks, and tells earlier steps and attachment sizes. A request first
 * asks for its session, and then its "mode" picks the handler. Handlers that receive an item read
 * it through one function, so that values are strings and attachment names have one form. An
 * operation goes to the workflow machine, and its result may be joined by an extra answer that is
 * computed afterwards.
 */
type Item = Record<string, string>;

/** By the word that the pages send. Those who are reminded get a notice. */
const operations: Record<string, Operation> = {
  Submit: 'Submit',
  Approve: 'Approve',
  PlusReturn: 'Approve',
  Return: 'Return',
  ReturnToStep: 'ReturnToStep',
  PlusReturnToSender: 'PlusReturnToSender',
  Retake: 'Retake',
  Reject: 'Reject',
  Pause: 'Pause',
  PlusApprove: 'Plus',
  Notify: 'Notify',
  DeleteNotify: 'DeleteNotify',
  Preview: 'Preview',
};

/**
 * Empty parts fall away, so "a;b" and "a;b;" both give a and b, and a missing text gives an empty
 * list.
 */
const each = (names: string | undefined): string[] => (names ?? '').split(';').filter(Boolean);

function itemSent({ fields }: Call): Item {
  // Null and undefined become the empty text and 0 becomes "0", so later code can treat each sent
  // value as a string.
  const members = Object.entries(fields.json<Row>('parameters', {})).map(([name, value]) => [name, String(value ?? '')]);
  const item: Item = Object.fromEntries(members);
  // The other clients end each name with a ";".
  const files = each(item.ATTACHMENTS).map((name) => `${name};`);
  // Placed after the spread to replace what was sent: "a.txt;b.txt" becomes "a.txt;b.txt;", and an
  // item without attachments gets the empty text.
  return { ...item, ATTACHMENTS: files.join('') };
}

/** What an operation answers beside its message. */
const answers: Record<string, (call: Call, item: Item) => object> = {
  // Looks up the draft by form and user once the machine has run; "Row" is undefined if none fits.
  Pause({ world, session }, { FORM_PRESENTATION }) {
    const drafts = "SELECT * FROM WORK_ITEMS WHERE FORM_PRESENTATION = ? AND SENDTO_ID = ? AND STATUS = 'NP'";
    return { Row: world.data.all(drafts, [FORM_PRESENTATION, session().user])[0] };
  },
  Preview({ world, files }, { LISTID, FLOWFILENAME = '' }) {
    // An empty LISTID also falls through to the file name, hence "||": "Leave.xoml" gives the id
    // "Leave".
    const id = LISTID || FLOWFILENAME.replace(/\.xoml$/, '');
    return { Message: '', File: files.store(`${id}.svg`, pictureOf(world, id), 'Preview', true) };
  },
};

function callMethod(call: Call): object {
  call.fields.expect('callMethod', 'mode parameters');
  const item = itemSent(call);
  const { Operation: name = '' } = item;
  // The machine gets the translated word, so "PlusApprove" runs as "Plus", while the extra answer
  // below is looked up by the page's own word.
  const operation = oneOf('operation', operations, name);
  try {
    const result = new Machine(call.world.data, call.session(), call.files).run(operation, item);
    const answer = typeof result === 'string' ? { Status: 'Normal', Message: result } : result;
    // Evaluated after the run, so the extras see its effects. They are spread last and win: the
    // empty Message of "Preview" replaces the machine's. Operations without an entry add nothing.
    return { ...answer, ...answers[name]?.(call, item) };
  } catch (error) {
    // A FlowException becomes a normal answer that the page can show; other errors go on to the
    // caller.
    if (error instanceof FlowException) return { Status: 'Exception', Message: error.message };
    throw error;
  }
}

/** Rows whose ID or name holds the text that was searched. */
const search = (table: string, id: string, name: string) => (call: Call) =>
  call.world.data.all(`SELECT ${id}, ${name} FROM ${table} WHERE instr(lower(${id} || ' ' || ${name}), lower(?)) > 0 ORDER BY ${id}`, [
    call.fields.get('value'),
  ]);

/**
 * Characters 1 to 10 of the time are the date and those from 12 on the time of day, which drops
 * the separator. The text ends inside its WHERE, so that more conditions can be appended.
 */
const remarks = `SELECT S_STEP_ID, USERNAME, REMARK, substr(UPDATE_WHOLE_TIME, 1, 10) AS UPDATE_DATE, substr(UPDATE_WHOLE_TIME, 12) AS UPDATE_TIME,
  CASE STATUS WHEN 'Plus' THEN 'A' WHEN 'Return' THEN 'NR' ELSE STATUS END AS STATUS FROM FLOW_REMARKS WHERE LISTID = ?`;

const lists: Record<string, Handler> = {
  userRole: ({ world, session }) => world.data.all('SELECT GROUPID, GROUPNAME FROM ROLES WHERE GROUPID = ?', [session().role]),
  role: search('ROLES', 'GROUPID', 'GROUPNAME'),
  user: search('USERS', 'USERID', 'USERNAME'),
  history({ world, fields, session }) {
    // The LISTID placeholder stands first in the statement, so its value must precede those of
    // this condition.
    const { where, values } = concerns(session());
    return world.data.all(`${remarks} AND ${where} ORDER BY UPDATE_WHOLE_TIME, rowid`, [fields.get('value'), ...values]);
  },
};

const modes: Record<string, Handler> = {
  callMethod,
  getFlowList: desktopList,
  getFlowData(call) {
    call.fields.expect('getFlowData', 'mode dataType', 'value');
    return oneOf('list', lists, call.fields.get('dataType'))(call);
  },
  getFlowPath(call) {
    call.fields.expect('getFlowPath', 'mode parameters');
    return stepsBefore(call.world, itemSent(call)).map((value) => ({ value }));
  },
  getAttachment(call) {
    call.fields.expect('getAttachment', 'mode value');
    return each(call.fields.get('value')).map((name) => {
      // A name for which no file is found stays in the list with size 0.
      const path = fileFor(call, name);
      return { name, size: path ? statSync(path).size : 0 };
    });
  },
};

export const desktopFlow: Handler = (call) => {
  call.session();
  return oneOf('mode', modes, call.fields.get('mode'))(call);
};
