/** Takes an entry out of its list. The keyboard goes on at the same button of the next one. */
export function takeOut(entry: JQuery, button: string): void {
  const next = entry.next().add(entry.prev()).last();
  if (entry.has(document.activeElement as Element).length) next.find(button).trigger('focus');
  entry.remove();
}
