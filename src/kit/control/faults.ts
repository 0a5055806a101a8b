// Faults of a page's own markup and scripts are told with the culprit, and the rest of the page goes on.

/** "datagrid #dgMaster": how a message names a control. */
export const nameOf = (type: string, element?: Element): string =>
  `${type} ${element?.id ? `#${element.id}` : (element?.outerHTML.slice(0, 80) ?? '')}`;

/** Reports a fault of a page's own markup or script with its element, so that the rest of the page can go on. */
export function report(type: string, element: Element | undefined, error: unknown): void {
  console.error(`${nameOf(type, element)}: ${error instanceof Error ? error.message : error}`, error);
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
