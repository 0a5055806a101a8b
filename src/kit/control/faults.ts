// Faults of a page's own markup and scripts are told with the culprit, and the rest of the page goes on.

/** "datagrid #dgMaster": how a message names a control. */
export const nameOf = (type: string, element?: Element): string =>
  `${type} ${element?.id ? `#${element.id}` : (element?.outerHTML.slice(0, 80) ?? '')}`;

const told = new WeakSet<Element>();

/** What is wrong with an element's options is told once, though they are read again and again. */
export function reportOptions(type: string, element: Element, fault: string): void {
  if (!told.has(element)) console.error(`${nameOf(type, element)}: ${fault}`);
  told.add(element);
}

class Unreadable extends SyntaxError {
  constructor(
    readonly element: Element,
    readonly attribute: string,
    readonly reason: string,
  ) {
    super(`${nameOf(`${attribute} of`, element)}: ${reason}`);
  }
}

/** Reads the options in an element's attribute; what cannot be read throws with its element. */
export function readAttribute<O>(element: Element, attribute: string, read: (text: string) => O): O {
  try {
    return read(element.getAttribute(attribute) ?? '');
  } catch (error) {
    throw new Unreadable(element, attribute, `${error instanceof Error ? error.message : error}`);
  }
}

/** Reports a fault of a page's own markup or script with its element, so that the rest of the page can go on. */
export function report(type: string, element: Element | undefined, error: unknown): void {
  if (error instanceof Unreadable) reportOptions(type, error.element, `its ${error.attribute} cannot be read: ${error.reason}`);
  else console.error(`${nameOf(type, element)}: ${error instanceof Error ? error.message : error}`, error);
}

/** Runs outsiders' code; a fault in it is reported and gives `otherwise`. */
export function guard<T>(type: string, element: Element | undefined, work: () => T, otherwise: T): T {
  try {
    return work();
  } catch (error) {
    report(type, element, error);
    return otherwise;
  }
}
