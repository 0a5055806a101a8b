// Values on their way to fields, such as files and photos. A save waits for them.

/** Each answers whether it has come; for one that has not, the user has been told why. */
const underWay = new Map<Element, Promise<boolean>>();

export function noteWaiting(field: Element, answer: Promise<boolean>): void {
  underWay.set(field, answer);
  void answer.finally(() => underWay.get(field) === answer && underWay.delete(field));
}

/** Answers whether all have come that fields within the element wait for; nothing when none does. */
export function waitingIn(root: Element): Promise<boolean> | undefined {
  const answers = [...underWay].filter(([field]) => root.contains(field)).map(([, answer]) => answer);
  return answers.length ? Promise.all(answers).then((all) => all.every(Boolean)) : undefined;
}
