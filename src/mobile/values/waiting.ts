// Values on their way to fields, such as files and photos. A save waits for all of them.

interface Value {
  field: Element;
  /** Whether it has come; for one that has not, the user has been told why. */
  answer: Promise<boolean>;
}

const underWay = new Set<Value>();
const newest = new WeakMap<Element, Value>();

/** Answers, whenever it is asked, whether the field has been promised no newer value since. */
export function noteWaiting(field: Element, answer: Promise<boolean>): () => boolean {
  const value = { field, answer };
  underWay.add(value);
  newest.set(field, value);
  void answer.finally(() => underWay.delete(value));
  return () => newest.get(field) === value;
}

/** Answers whether all have come that fields within the element wait for; nothing when none does. */
export function waitingIn(root: Element): Promise<boolean> | undefined {
  const answers = [...underWay].filter(({ field }) => root.contains(field)).map(({ answer }) => answer);
  return answers.length ? Promise.all(answers).then((all) => all.every(Boolean)) : undefined;
}
