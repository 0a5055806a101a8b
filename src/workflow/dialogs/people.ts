// Picks users and roles: whom to tell of an item, whom to ask as well, or who gets it in the place of its present receiver.
import $ from 'jquery';
import { addButton } from '../../core/inputButton';
import { type FlowTest, flowCondition } from '../../data/conditions';
import { chosenText, type Person, type Role } from '../../data/workflow/receivers';
import { caption } from '../captions';
import { flowTable, part, type Tab } from './builder';

interface Chosen {
  userValues: Person[];
  roleValues: Role[];
}

interface Kind {
  pane: 'user' | 'role';
  table: string;
  flowType: string;
  search: string;
  /** The field that tells them apart, and its name. */
  id: 'USERID' | 'GROUPID';
  name: 'USERNAME' | 'GROUPNAME';
  chosen: keyof Chosen;
  onLoad: 'onAllUsersGridLoad' | 'onAllRolesGridLoad';
  /** The tables of the server's condition. */
  prefix: string;
}

const KINDS: readonly Kind[] = [
  {
    pane: 'user',
    table: 'dgAllUsers',
    flowType: 'lstUsersFrom',
    search: 'flowNotifyUserSearch',
    id: 'USERID',
    name: 'USERNAME',
    chosen: 'userValues',
    onLoad: 'onAllUsersGridLoad',
    prefix: 'USERS.',
  },
  {
    pane: 'role',
    table: 'dgAllRoles',
    flowType: 'lstRolesFrom',
    search: 'flowNotifyRoleSearch',
    id: 'GROUPID',
    name: 'GROUPNAME',
    chosen: 'roleValues',
    onLoad: 'onAllRolesGridLoad',
    prefix: '',
  },
];

const field = (): JQuery => $('#flowNotifyInput');
export const chosen = (): Chosen => ({ userValues: [], roleValues: [], ...(field().data() as Partial<Chosen>) });

function choose(changed: Partial<Chosen>): void {
  const now = { ...chosen(), ...changed };
  field().data(now).val(chosenText(now.userValues, now.roleValues));
}

export const chooseNobody = (): void => choose({ userValues: [], roleValues: [] });

export const selectionField = (): JQuery =>
  $('<div class="form-group flow-line"></div>').append(
    $('<label for="flowNotifyInput"></label>').text(caption('select')),
    '<input type="text" class="form-control" id="flowNotifyInput" readonly>',
  );

/** The text goes percent-encoded, as the server reads it. */
function search(dialog: JQuery, { table, search: input, prefix, id, name }: Kind): void {
  const value = `${part(dialog, input).val() ?? ''}`;
  const tests = [id, name].map((column): FlowTest => ['contains', prefix + column, value]);
  part(dialog, table).flowgrid('setWhere', encodeURI(flowCondition(tests, 'OR')));
}

const entryOf = (table: string, box: Element): Record<string, string> | undefined =>
  $(`#${table}`).flowgrid('getRows')[(box.closest('tr') as HTMLTableRowElement).sectionRowIndex] as Record<string, string> | undefined;

/** Ticks keep their choices over pages and searches; a radio button stands for its row alone. */
function bindBoxes({ table, chosen: member, id }: Kind): void {
  const boxes = $(`#${table}`);
  const isChosen = (row: Record<string, string>) => (one: object) => (one as Record<string, string>)[id] === row[id];
  for (const box of boxes.find<HTMLInputElement>('tbody input').get()) {
    const row = entryOf(table, box);
    if (row && box.type === 'checkbox') box.checked = chosen()[member].some(isChosen(row));
  }
  boxes.find('.flow-check').removeClass('flow-check').removeAttr('title').empty(); // people are chosen one by one
  boxes.off('click.people').on('click.people', 'tbody input', ({ currentTarget }) => {
    const box = currentTarget as HTMLInputElement;
    const row = entryOf(table, box);
    if (!row) return;
    if (box.type === 'radio') {
      choose({ userValues: [], roleValues: [], [member]: [row] });
      return;
    }
    const others = (chosen()[member] as object[]).filter((one) => !isChosen(row)(one));
    choose({ [member]: box.checked ? [...others, row] : others });
  });
}

Object.assign(window, Object.fromEntries(KINDS.map((kind) => [kind.onLoad, () => bindBoxes(kind)])));

/** The panes for users and roles; `box` is how their rows are chosen. */
export const peopleTabs = (box: 'checkBox' | 'radio', dialog: () => JQuery): Tab[] =>
  KINDS.map((kind) => {
    const input = $('<input type="search" class="form-control" enterkeyhint="search">').attr({
      id: kind.search,
      'aria-label': caption('query'),
    });
    const line = $('<div class="flow-search"></div>').append(input);
    const button = addButton(input, { icon: 'search', title: caption('query') }).attr('id', `${kind.search}Button`);
    button.on('click', () => search(dialog(), kind));
    input.on('keydown', ({ key }) => {
      if (key === 'Enter') search(dialog(), kind);
    });
    const columns = [
      { field: box, title: '' },
      { field: kind.id, title: caption(kind.pane, 'id') },
      { field: kind.name, title: caption(kind.pane, 'name') },
    ];
    const title = caption(kind.pane);
    return {
      id: kind.pane,
      tabId: kind.pane === 'user' ? 'tabUser' : 'tabRole',
      title,
      body: $('<div></div>').append(line, flowTable(kind.table, columns, true)),
    };
  });

/** Reads both lists anew, without the search of an earlier time; its text stays to be pressed again. */
export function readPeople(dialog: JQuery): void {
  for (const { table, flowType, onLoad } of KINDS) {
    const options = { flowType, showCommand: false, pagination: true, pageSize: 10 };
    part(dialog, table).flowgrid({ ...options, onLoad: () => $.callFunction(onLoad) });
    part(dialog, table).flowgrid('load');
  }
}
