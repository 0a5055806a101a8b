/** Milliseconds that work waits on a page in the back, which draws nothing. */
const LONGEST = 300;

/** For what nobody sees yet: it comes once all that the page has been given so far is on screen. */
export function afterPaint(work: () => void): void {
  const run = (): void => {
    window.clearTimeout(timer);
    work();
  };
  const timer = window.setTimeout(run, LONGEST);
  window.requestAnimationFrame(() => {
    window.clearTimeout(timer);
    window.setTimeout(run);
  });
}
