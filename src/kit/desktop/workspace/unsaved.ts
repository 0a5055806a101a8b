// What the page in a tab says of itself.

/** Whether it holds something that nobody has saved; one of another site, or without an answer, holds nothing. */
export function pageHoldsUnsaved(panel: HTMLElement): boolean {
  const [frame] = panel.getElementsByTagName('iframe');
  try {
    return (frame?.contentWindow as { hasUnsaved?(): boolean } | null)?.hasUnsaved?.() === true;
  } catch {
    return false;
  }
}
