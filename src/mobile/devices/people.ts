// The phone's own address book as the list of a pop-up: an entry for each number.
import $ from 'jquery';
import { type PhoneContact, phone } from '../../platform/phone';
import { kit } from '../control/kit';

export interface Person {
  name: string;
  phoneNumber: string;
}

/** Nothing when the phone gives none away, which the user is then told. */
export async function readPeople(): Promise<PhoneContact[] | undefined> {
  try {
    return await phone().contacts.all();
  } catch {
    window.alert('onError!');
    return undefined;
  }
}

const numbersOf = ({ name, displayName, phoneNumbers = [] }: PhoneContact): Person[] =>
  phoneNumbers.map(({ value }) => ({ name: name ? displayName : '', phoneNumber: value ?? '' }));

export function showPeople(
  popup: HTMLElement,
  people: readonly PhoneContact[],
  choose: (person: Person, entry: HTMLElement) => void,
): void {
  const [list] = $(popup).find('ul').get();
  const entries = people.flatMap(numbersOf).map((person) => {
    const entry = $('<li>').data({ contact: person, phoneNumber: person.phoneNumber });
    const link = $('<a href="#" class="list-select"></a>').text(`${person.name}:${person.phoneNumber}`);
    link.on('click', (event) => {
      event.preventDefault();
      choose(person, entry[0]);
    });
    return entry.append(link);
  });
  $(list ?? [])
    .empty()
    .append(entries);
  if (list) kit().refresh(list);
}
