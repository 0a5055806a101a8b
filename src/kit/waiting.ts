// Values on their way to fields, such as files, photos and places. A save waits for those that are still wanted.

interface Value {
  place: Element;
  /** Whether it has come; for one that has not, the user has been told why. */
  answer: Promise<boolean>;
  isWanted(): boolean;
}

const underWay = new Set<Value>();
const newest = new WeakMap<Element, Value>();

function note(value: Value): void {
  underWay.add(value);
  void value.answer.finally(() => underWay.delete(value));
}

/** For what comes beside the things that there are, such as a further attachment. */
export const noteAddition = (place: Element, answer: Promise<boolean>): void => note({ place, answer, isWanted: () => true });

/**
 * For what becomes the value of a field, as long as that is open for it. Answers, whenever it is asked, whether it is still wanted: a newer one
 * takes its place, unless that doesn't come.
 */
export function noteWaiting(field: Element, answer: Promise<boolean>, isOpen: () => boolean): () => boolean {
  const former = newest.get(field);
  const value: Value = { place: field, answer, isWanted: () => newest.get(field) === value && isOpen() };
  newest.set(field, value);
  note(value);
  void answer.then((hasCome) => void (!hasCome && former && newest.get(field) === value && newest.set(field, former)));
  return value.isWanted;
}

/** Answers whether all have come that are wanted within the element; nothing when none is on its way. */
export function waitingIn(root: Element): Promise<boolean> | undefined {
  const answers = [...underWay].filter(({ place, isWanted }) => root.contains(place) && isWanted()).map(({ answer }) => answer);
  return answers.length ? Promise.all(answers).then((all) => all.every(Boolean)) : undefined;
}
