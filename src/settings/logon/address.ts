// The log-on page's address. In a frame it is the top window's address that carries the parameters.
import { parameterOf } from '../../platform/address';

/** The query of the top window, which hands itself on to the main page; a window of another site has none for us. */
export function topQuery(): string {
  try {
    return (window.top ?? window).location.search;
  } catch {
    return '';
  }
}

export const getParameter = (name: string): string => parameterOf(topQuery(), name);

export function openMain(): void {
  window.location.replace(`main.html${topQuery()}`);
}
