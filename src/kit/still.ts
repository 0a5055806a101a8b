// The second press of a double tap is not meant for what appears under the finger.

export const STILL = 400;

/** After something has opened or closed: so long the place takes no press. */
export function keepStill(place: Element | null): void {
  const cover = document.createElement('div');
  cover.style.cssText = 'position: fixed; inset: 0; z-index: 3000';
  place?.append(cover);
  window.setTimeout(() => cover.remove(), STILL);
}
