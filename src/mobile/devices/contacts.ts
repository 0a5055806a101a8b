// A field that is filled from the phone's own address book: with a number, a name, or both.
import $ from 'jquery';
import type { PhoneContact } from '../../platform/phone';
import { kit } from '../control/kit';
import { call, createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { addButton } from '../fields/button';
import { enter, inputs, watchRow } from './field';
import { type Person, readPeople, showPeople } from './people';
import { words } from './texts';

export interface ContactsOptions {
  /** The user has chosen a contact, or a script has changed the field: `text` is what it holds. */
  onSelect?(this: HTMLElement, text: string): unknown;
}

const VALUE = 'value';

const PARTS: Record<string, (person: Person) => string> = {
  PhoneNumber: ({ phoneNumber }) => phoneNumber,
  ContactName: ({ name }) => name,
  All: ({ name, phoneNumber }) => `${name}:${phoneNumber}`,
};

const popupOf = (input: Element): HTMLElement | null => document.getElementById(`${input.id}_popup`);

async function open(input: HTMLInputElement): Promise<void> {
  const stays = watchRow(input);
  if (!stays()) return;
  const people = await readPeople();
  const popup = popupOf(input);
  if (!people || !popup || !stays()) return;
  kit().openPopup(popup);
  call('contacts', input, 'loadData', people);
}

function choose(input: HTMLInputElement, person: Person): void {
  const text = PARTS[input.getAttribute('valueMemberType') ?? '']?.(person);
  const popup = popupOf(input);
  if (popup) kit().closePopup(popup);
  if (text === undefined) return;
  call('contacts', input, 'setValue', text);
  enter(input, input.value);
}

const control = createControl('contacts', {
  marker: 'tarn-contacts',
  methods: {
    initialize(set, given) {
      const { onSelect } = keepOptions<ContactsOptions>(set, readMarkup(set[0]), given);
      set.removeData(VALUE).off('change.contacts');
      if (onSelect)
        set.on('change.contacts', ({ currentTarget }) => void onSelect.call(currentTarget, (currentTarget as HTMLInputElement).value));
    },
    options: (set) => optionsOf<ContactsOptions>(set),
    loadData(set, people: readonly PhoneContact[]) {
      for (const input of inputs(set)) {
        const popup = popupOf(input);
        if (popup) showPeople(popup, people, (person) => choose(input, person));
      }
    },
    getValue: (set): unknown => set.first().data(VALUE),
    setValue(set, value?: unknown) {
      set.data({ [VALUE]: value }).val(`${value ?? ''}`);
    },
    createButton(set) {
      for (const input of inputs(set)) {
        const isFree = readMarkup(input).readOnly === true; // locks the field, not its phone book
        const isNew = addButton(input, 'user', words.contactText, () => void call('contacts', input, 'open'), isFree);
        if (isNew) $(input).prop('readOnly', true).removeAttr('onclick').off('click');
      }
    },
    open(set) {
      const [input] = inputs(set);
      if (input) void open(input);
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    contacts: typeof control;
  }
}
