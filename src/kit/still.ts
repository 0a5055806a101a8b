// On pages made for phones things may move late, just when somebody is about to press. For double presses see doublePress.ts.

export const STILL = 400;

/** After something has opened or closed: so long the place takes no press. */
export function keepStill(place: Element | null): void {
  const cover = document.createElement('div');
  cover.style.cssText = 'position: fixed; inset: 0; z-index: 3000';
  place?.append(cover);
  window.setTimeout(() => cover.remove(), STILL);
}
