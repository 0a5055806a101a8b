// The handwriting of a pad, loaded on pages that have one.
import SignaturePad from 'signature_pad';
import type { Drawing } from '../data/fields/signature';

/** Lets the user write on the canvas, `begun` with the first stroke; answers what is written at any time. */
export function startWriting(canvas: HTMLCanvasElement, begun: () => void): Drawing {
  const pad = new SignaturePad(canvas, { penColor: getComputedStyle(canvas).color });
  pad.addEventListener('beginStroke', begun, { once: true });
  // Else browsers count a press that follows at once, such as that on OK, as a part of the stroke.
  canvas.addEventListener('touchstart', (event) => event.preventDefault(), { passive: false });

  /** Strokes stay when the phone is turned, and a pad in a closed dialog gets its size when that opens. */
  function resize(): void {
    const ratio = Math.max(window.devicePixelRatio, 1);
    const size = [canvas.clientWidth * ratio, canvas.clientHeight * ratio].map(Math.round);
    const { width, height } = canvas;
    if (width === size[0] && height === size[1]) return;
    [canvas.width, canvas.height] = size;
    canvas.getContext('2d')?.scale(ratio, ratio);
    const scale = Math.min(1, size[0] / width || 1);
    const smaller = <P extends { x: number; y: number }>(point: P): P => ({ ...point, x: point.x * scale, y: point.y * scale });
    pad.fromData(pad.toData().map((stroke) => ({ ...stroke, points: stroke.points.map(smaller) })));
  }
  resize();
  new ResizeObserver(resize).observe(canvas);
  return { svg: () => pad.toSVG(), image: () => pad.toDataURL(), strokes: () => pad.toData().map(({ points }) => points) };
}
