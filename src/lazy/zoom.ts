// Zooms a picture with the wheel or two fingers, and moves it.
import Panzoom from '@panzoom/panzoom';

const STEP = 2;

export function zoom(picture: HTMLElement): void {
  const view = Panzoom(picture, { maxScale: 6, minScale: 1, panOnlyWhenZoomed: true, contain: 'outside' });
  picture.parentElement?.addEventListener('wheel', view.zoomWithWheel, { passive: false });
  picture.addEventListener('dblclick', () => (view.getScale() > 1 ? view.reset() : view.zoom(STEP, { animate: true })));
}
