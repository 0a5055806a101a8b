// The phone's own address book. Few browsers have one, and those let the user pick who is handed over.
import type { ContactsPlugin } from '@capacitor-community/contacts';
import { type Bridge, pluginOf } from './bridge';
import type { Contacts, PhoneContact } from './contract';

interface PickedContact {
  name?: string[];
  tel?: string[];
}

interface ContactPicker {
  contacts?: { select(fields: string[], options: { multiple: boolean }): Promise<PickedContact[]> };
}

const contactOf = (name: string, numbers: (string | null)[] = []): PhoneContact => ({
  displayName: name,
  name: { formatted: name },
  phoneNumbers: numbers.map((value) => ({ value: value ?? '' })),
});

export function createContacts(bridge?: Bridge): Contacts {
  const plugin = pluginOf<ContactsPlugin>(bridge, 'Contacts');
  return {
    async all() {
      if (plugin) {
        const { contacts } = await plugin.getContacts({ projection: { name: true, phones: true } });
        return contacts.map(({ name, phones }) =>
          contactOf(
            name?.display ?? '',
            phones?.map(({ number }) => number),
          ),
        );
      }
      const picker = (navigator as ContactPicker).contacts;
      if (!picker) throw new Error('This browser has no address book');
      return (await picker.select(['name', 'tel'], { multiple: true })).map(({ name, tel }) => contactOf(name?.[0] ?? '', tel));
    },
  };
}
