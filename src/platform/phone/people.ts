// The phone's own address book. A browser lets the user pick who is handed over, or has a few people of its own to try the fields with.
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

const contactOf = (name: string, numbers: readonly (string | null)[] = []): PhoneContact => ({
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
      if (!picker) return (await import('../../lazy/contacts')).people.map(([name, ...numbers]) => contactOf(name, numbers));
      return (await picker.select(['name', 'tel'], { multiple: true })).map(({ name, tel }) => contactOf(name?.[0] ?? '', tel));
    },
  };
}
