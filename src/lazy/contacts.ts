// The browser's stand-in for the phone's address book: a few people, of whom one has two numbers and one has none.
export const people: readonly (readonly [name: string, ...phoneNumbers: string[]])[] = [
  ['Ada Marsh', '+44 20 7946 0018'],
  ['Bruno Keller', '+1 202 555 0143', '+1 202 555 0176'],
  ["Nora O'Hara", '+353 20 915 0127'],
  ['Tomás Vidal', '+1 202 555 0119'],
  ['Front desk'],
  ['林美玲', '+1 202 555 0188'],
];
