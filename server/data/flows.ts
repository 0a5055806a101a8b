// Sample workflow items: open, late, finished and a notice. The flows themselves stand in server/workflow/flows.ts.
import { flows, roles } from '../workflow/flows.ts';
import type { Table, Value } from './table.ts';

/**
 * The sender and remark columns look names up here without a fallback, so a user ID in `from[1]`
 * or `said` needs an entry.
 */
const people: Record<string, string> = { demo: 'Daniel Mok', anna: 'Anna Lindqvist', emi: 'Emi Sato' };
/**
 * Taken by position: the leave flow must stay first in `flows`. Inside the functions below,
 * `leaves` means the rows passed in, not this flow.
 */
const [leaves, orders] = flows;
const kinds = { leave: leaves, order: orders };

interface Sample {
  kind: keyof typeof kinds;
  no: number;
  text: string;
  /** Who started it, and who sent it to its present step. */
  from: [starter: string, sender: string];
  step: string;
  /**
   * "role X" for a role, a user ID for a person, or empty for nobody; `receiver` takes it apart.
   */
  to: string;
  status?: string;
  /**
   * Left out, it counts as '1', the one mode that gives PLUSAPPROVE '1' and NAVIGATOR_MODE '2';
   * other modes give '0' for both.
   */
  mode?: string;
  days?: number;
  remark?: string;
  /** What has been said so far: step, user, status, remark. */
  said: [string, string, string, string][];
  /**
   * Spread last into the work item, so it replaces columns of the same name in place. A new name
   * would add a value that the other rows lack.
   */
  more?: Record<string, string>;
}

const entered: Sample['said'] = [
  ['Enter order', 'anna', 'P', 'Please check the discount'],
  ['Check stock', 'anna', 'N', 'All in stock'],
];
const order = (no: number, days: number): Sample => ({
  kind: 'order',
  no,
  text: `Order ${no}`,
  from: ['anna', 'anna'],
  step: 'Approve order',
  to: 'demo',
  days,
  remark: 'Please check the discount',
  said: entered,
  more: { FLOWPATH: 'order;approve', FLOWURGENT: days === 1 ? '1' : '0', PARAMETERS: 'source=order&note=approve' },
});

/** The numbers are those of the sample leaves. */
function samples(leaves: Value[][]): Sample[] {
  const leave = (no: number): string => {
    // Leave numbers start at 1 and follow the row order, hence `no - 1`; a number without a row
    // would throw here.
    const [, , kind, from, to] = leaves[no - 1];
    return `${kind}, ${from} to ${to}`;
  };
  const asked = (user: string): Sample['said'][number] => ['Ask for leave', user, 'P', ''];
  return [
    order(24155, 0),
    order(24157, 1),
    order(24158, 2),
    { kind: 'leave', no: 1, text: leave(1), from: ['anna', 'anna'], step: 'Approve leave', to: 'demo', days: 0, said: [asked('anna')] },
    {
      kind: 'leave',
      no: 2,
      text: leave(2),
      from: ['demo', 'demo'],
      step: 'Enter in the plan',
      to: 'role OFFICE',
      days: 6,
      said: [asked('demo'), ['Approve leave', 'demo', 'N', 'Fine']],
    },
    {
      kind: 'leave',
      no: 3,
      text: leave(3),
      from: ['demo', 'emi'],
      step: 'Enter in the plan',
      to: '',
      status: 'Z',
      mode: '6',
      days: 30,
      said: [asked('demo'), ['Approve leave', 'demo', 'N', ''], ['Enter in the plan', 'emi', 'Z', 'Entered']],
    },
    {
      kind: 'leave',
      no: 4,
      text: leave(4),
      from: ['emi', 'emi'],
      step: 'Ask for leave',
      to: 'demo',
      status: 'F',
      mode: '3',
      days: 1,
      remark: 'I am away while you are at the fair',
      said: [asked('emi')],
    },
  ];
}

export function flowTables(leaves: Value[][], dayAgo: (days: number) => string): Record<string, Table> {
  const all = samples(leaves);
  const receiver = (to: string): string[] => {
    // 'role OFFICE' yields OFFICE with kind '1'; 'demo' does not match, so `role` is undefined and
    // the value passes as a user with kind '2'.
    const [, role] = /^role (.*)$/.exec(to) ?? [];
    return role ? [role, '1', roles.find(([id]) => id === role)?.[1] ?? role] : [to, '2', people[to] ?? ''];
  };
  // Gives F24155 or L1: the letter keeps the two number ranges apart, and the ID ties FLOWS,
  // WORK_ITEMS and FLOW_REMARKS together.
  const idOf = ({ kind, no }: Sample): string => `${kind === 'order' ? 'F' : 'L'}${no}`;
  const presentation = ({ kind, no }: Sample): string => `${kinds[kind].source.key}='${no}'`;
  const items = all.map((sample) => {
    const { kind, text, from, step, to, status = 'N', mode = '1', days = 0, remark = '', more } = sample;
    const { name, page, phonePage, source } = kinds[kind];
    const [SENDTO_ID, SENDTO_KIND, SENDTO_NAME] = receiver(to);
    // Key order is column order, since WORK_ITEMS takes its columns from the first item's keys and
    // its rows from the values. The minute uses `days % 10` to add just one digit: 30 days gives
    // 09:10.
    return {
      LISTID: idOf(sample),
      FLOWPATH: `${kind};${idOf(sample)}`,
      FLOW_DESC: name,
      D_STEP_ID: step,
      S_USER_ID: from[1],
      USERNAME: people[from[1]],
      SENDTO_ID,
      SENDTO_KIND,
      SENDTO_NAME,
      STATUS: status,
      PLUSROLES: '',
      PLUSAPPROVE: mode === '1' ? '1' : '0',
      FLNAVIGATOR_MODE: mode,
      NAVIGATOR_MODE: mode === '1' ? '2' : '0',
      WEBFORM_NAME: page,
      FORM_NAME: phonePage,
      PROVIDER_NAME: source.provider,
      FORM_KEYS: source.key,
      FORM_PRESENTATION: presentation(sample),
      FORM_PRESENT_CT: text,
      ATTACHMENTS: '',
      FLOWIMPORTANT: '0',
      FLOWURGENT: '0',
      REMARK: remark,
      UPDATE_WHOLE_TIME: `${dayAgo(days).replace(/-/g, '/')} 09:1${days % 10}:00`,
      UPDATE_DATE: dayAgo(days),
      PARAMETERS: '',
      ...more,
    };
  });
  // Remarks fall one day apart and end the day before the item's own date: with 30 days and three
  // remarks they are 33, 32 and 31 days old.
  const remarks = all.flatMap((sample) =>
    sample.said.map(([step, user, status, remark], i) => [
      idOf(sample),
      step,
      user,
      people[user],
      status,
      remark,
      '',
      '',
      `${dayAgo((sample.days ?? 0) + sample.said.length - i).replace(/-/g, '/')} 08:30:00`,
    ]),
  );
  // Whatever is not 'N' counts as 'Z' here, so the 'F' of leave 4 does too.
  const state = ({ status = 'N' }: Sample): string => (status === 'N' ? 'open' : 'Z');
  return {
    FLOWS: {
      columns: 'LISTID text, FLOW text, FORM_PRESENTATION text, FORM_PRESENT_CT text, STARTER text, STATE text',
      rows: all.map((one) => [idOf(one), kinds[one.kind].file, presentation(one), one.text, one.from[0], state(one)]),
    },
    WORK_ITEMS: {
      columns: Object.keys(items[0])
        .map((name) => `${name} text`)
        .join(', '),
      rows: items.map((item) => Object.values(item)),
    },
    FLOW_REMARKS: {
      columns: `LISTID text, S_STEP_ID text, USER_ID text, USERNAME text, STATUS text, REMARK text, ATTACHMENTS text, SENDTO_NAME text,
        UPDATE_WHOLE_TIME text`,
      rows: remarks,
    },
    ROLES: { columns: 'GROUPID text, GROUPNAME text', rows: roles },
  };
}
