// The pickers of database and solution.
import $ from 'jquery';
import { send } from '../../platform/requests';
import { setting } from '../../platform/settings';
import { local } from '../../platform/storage';
import { byId, fieldOf } from '../fields';
import { getParameter } from './address';

interface Picker {
  name: 'database' | 'solution';
  setting: 'defaultDatabase' | 'defaultSolution';
  mode: string;
  read(entry: Record<string, string>): [value: string, text: string];
  loaded: 'onDatabaseLoadSuccess' | 'onSolutionLoadSuccess';
}

const pickers: Picker[] = [
  {
    name: 'database',
    setting: 'defaultDatabase',
    mode: 'getDatabases',
    read: ({ value }) => [value, value],
    loaded: 'onDatabaseLoadSuccess',
  },
  {
    name: 'solution',
    setting: 'defaultSolution',
    mode: 'getSolutions',
    read: ({ ID, Name }) => [ID, Name || ID],
    loaded: 'onSolutionLoadSuccess',
  },
];

/** Developers have a form of their own, which may stand alone. */
const find = (name: Picker['name']): HTMLSelectElement | undefined => {
  const fields = ['logon', 'devlogon'].map(byId).map((form) => form && fieldOf(form, name));
  return fields.find((field) => field instanceof HTMLSelectElement);
};

/** A value that the list lacks is a value all the same: a list may not have loaded. */
function choose(name: Picker['name'], value: string): void {
  const select = find(name);
  if (!select || !value) return;
  if (![...select.options].some((option) => option.value === value)) select.add(new Option(value, value));
  select.value = value;
}

/** The address decides, then the client settings, then the last log-on. */
function preselect({ name, setting: key }: Picker): void {
  choose(name, getParameter(name) || setting(key) || local.get(name));
}

function fill(select: HTMLSelectElement, entries: [value: string, text: string][]): void {
  const chosen = select.value;
  const offered = entries.length === 1 ? entries : [['', ''] as const, ...entries];
  select.length = 0;
  for (const [value, text] of offered) select.add(new Option(text, value));
  if (entries.some(([value]) => value === chosen)) select.value = chosen;
}

function load(picker: Picker): void {
  const fields: Record<string, string> = { mode: picker.mode };
  window.onComboboxBeforeLoad(fields);
  send<Record<string, string>[]>($.url_PVQHandler, fields, {
    json: true,
    success(list) {
      const select = find(picker.name);
      if (select) fill(select, list.map(picker.read));
      window[picker.loaded]();
    },
    failure: ({ status }, _kind, reason) => console.log(`Call handler: ${status}(${reason ?? ''})`),
  });
}

/** Hides what the client settings decide, and fills both pickers. */
export function startPickers(): void {
  for (const picker of pickers) {
    const select = find(picker.name);
    if (!select) continue;
    if (setting(picker.setting)) select.closest<HTMLElement>('#logon .form-group')?.setAttribute('hidden', '');
    preselect(picker);
    load(picker);
  }
}

export const pickerHooks = {
  /** Adds to the fields of a list request. */
  onComboboxBeforeLoad(fields: Record<string, string>): void {
    fields.designer = getParameter('designer');
  },
  onDatabaseLoadSuccess: (): void => preselect(pickers[0]),
  onSolutionLoadSuccess: (): void => preselect(pickers[1]),
};
