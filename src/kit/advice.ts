// The advice for page authors: a part of its own, which comes after the page has started.

const PHONES = /^(iPhone|iPod|iPad|Android|Linux a)/;

/** No author looks there. A browser that shows a page as phones do has their touch screen, but its computer's platform. */
const isPhone = (): boolean => PHONES.test(navigator.platform) && !window.matchMedia('(any-pointer: fine)').matches;

/** Phones are spared it. A server may leave it out. */
export function advise<Advice>(load: () => Promise<Advice>, give: (advice: Advice) => void): void {
  if (!isPhone()) load().then(give, () => undefined);
}
