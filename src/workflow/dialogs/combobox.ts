// `flowcombobox`: a drop-down list of the roles that the user may act as, or of the steps that an item can go back to.
import $ from 'jquery';
import { entriesOf, setCondition } from '../../data/fields/list';
import type { Row, WhereItem } from '../../data/records';
import { text } from '../../data/texts';
import { asText } from '../../data/values';
import { type FlowRow, isForRole } from '../../data/workflow/item';
import { rolesFor } from '../../data/workflow/receivers';
import { begin, type Control, optionsOf } from '../../kit/control/registry';
import { deviceParameter } from '../../platform/deviceParameter';
import { askFlow, coverWhile } from '../send';

export interface FlowComboOptions {
  /** The list's name at the server; without it the fixed `items` are shown. */
  Type?: 'ddlRoles' | 'ddlReturnStep' | (string & {});
  LISTID?: string;
  dataType?: string;
  /** The item that the list is for. */
  parameters?: FlowRow;
  valueField?: string;
  textField?: string;
  /** "getFlowPath" puts the last activity first. */
  mode?: string;
  items?: { value: string; text: string }[];
  whereStr?: string | null;
  whereItems?: WhereItem[] | null;
}

interface Reading {
  /** Ends when the newest list has arrived, with whether it has. */
  list?: Promise<boolean>;
}
const readings = new WeakMap<Element, Reading>();
const selects = (set: JQuery): HTMLSelectElement[] => set.get() as HTMLSelectElement[];

function choose(select: HTMLSelectElement, { parameters = {}, Type }: FlowComboOptions): void {
  const isFixed = isForRole(parameters) && Type !== 'ddlReturnStep';
  if (isFixed) select.value = asText(parameters.SENDTO_ID);
  else select.selectedIndex = 0;
  $(select).flowcombobox('readonly', isFixed);
}

function read(select: HTMLSelectElement, options: FlowComboOptions): void {
  const { Type, LISTID, dataType, parameters, mode } = options;
  const reading: Reading = {};
  readings.set(select, reading);
  const isNewest = (): boolean => readings.get(select) === reading;
  reading.list = new Promise((done) => {
    let arrived = false;
    const success = (answer: Row[]): void => {
      arrived = true;
      if (!isNewest()) return;
      const rows = Type === 'ddlRoles' ? rolesFor(parameters ?? {}, answer) : answer;
      $(select).flowcombobox('loadData', mode === 'getFlowPath' ? [{ value: text('lastActivity') }, ...rows] : rows);
      if (select.options.length) choose(select, options);
    };
    const fields = { Type, LISTID, dataType, parameters: JSON.stringify(parameters), cordovaP: deviceParameter() };
    askFlow<Row[]>(fields, { json: true, success, completion: () => done(arrived) });
  });
}

const methods = {
  options: (set: JQuery): FlowComboOptions => optionsOf<FlowComboOptions>(set, 'flowcombobox'),
  init(set: JQuery, given?: FlowComboOptions): void {
    for (const select of selects(set)) {
      begin<FlowComboOptions>(select, 'flowcombobox', given);
      $(select).flowcombobox('load');
    }
  },
  load(set: JQuery): void {
    for (const select of selects(set)) {
      const options = $(select).flowcombobox('options');
      select.replaceChildren();
      $(select).flowcombobox('readonly', false); // one item's fixed role is free again for the next
      if (options.Type) read(select, options);
      else if (options.items?.length) {
        Object.assign(options, { valueField: 'value', textField: 'text' });
        $(select).flowcombobox('loadData', options.items as unknown as Row[]);
      }
    }
  },
  loadData(set: JQuery, rows: Row[]): void {
    for (const select of selects(set)) {
      const entries = entriesOf(rows, $(select).flowcombobox('options'));
      select.replaceChildren(...entries.map(({ value, text: shown }) => new Option(shown, value)));
    }
  },
  getValue: (set: JQuery): string => selects(set)[0]?.value ?? '',
  getText: (set: JQuery): string => selects(set)[0]?.selectedOptions[0]?.text ?? '',
  setValue: (set: JQuery, value?: unknown): void => void set.val(asText(value)),
  setWhere(set: JQuery, where?: WhereItem[] | string): void {
    for (const select of selects(set)) {
      setCondition($(select).flowcombobox('options'), where);
      $(select).flowcombobox('load');
    }
  },
  readonly: (set: JQuery, locked = false): void => void set.prop('disabled', !!locked),
};

/** Whether the lists are there. One that could not be read is asked for again, once. */
async function areListed(lists: readonly Element[], mayRetry = true): Promise<boolean> {
  const arrived = await Promise.all(lists.map((list) => readings.get(list)?.list ?? true));
  const missing = lists.filter((_, i) => !arrived[i]);
  if (!missing.length || !mayRetry) return !missing.length;
  for (const list of missing) $(list as HTMLElement).flowcombobox('load');
  return areListed(missing, false);
}

/** Runs once the lists are there, else never. The wait is part of the action: a second press meanwhile must not send it again. */
export async function whenListed(lists: readonly Element[], then: () => void): Promise<void> {
  const uncover = coverWhile();
  const isReady = await areListed(lists).finally(uncover);
  if (isReady) then();
}

$.fn.flowcombobox = $.createFlowObj('flowcombobox', { methods });
type FlowComboMethods = typeof methods;

declare global {
  interface FlowComboOps extends FlowComboMethods {}
  interface JQuery {
    flowcombobox: Control<FlowComboOps, FlowComboOptions>;
  }
}
