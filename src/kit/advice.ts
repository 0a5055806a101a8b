// The advice for page authors: a part of its own, which comes after the page has started.

/** Phones are spared it: no author looks there. A server may leave it out. */
export function advise<Advice>(load: () => Promise<Advice>, give: (advice: Advice) => void): void {
  if (window.matchMedia('(any-pointer: fine)').matches) load().then(give, () => undefined);
}
