// The handwriting of a pad, loaded on pages that have one.
import SignaturePad from 'signature_pad';
import type { Drawing } from '../data/fields/signature';

/** Lets the user write on the canvas, `begun` with the first stroke; answers what is written at any time. */
export function startWriting(canvas: HTMLCanvasElement, begun: () => void): Drawing {
  const pad = new SignaturePad(canvas, { penColor: getComputedStyle(canvas).color });
  pad.addEventListener('beginStroke', begun, { once: true });
  // Else browsers count a press that follows at once, such as that on OK, as a part of the stroke.
  canvas.addEventListener('touchstart', (event) => event.preventDefault(), { passive: false });

  /** How wide the pad was when its widest part was written, what it is now, and how many strokes it had by then. */
  let [written, width, count] = [0, 0, 0];

  /** Strokes stay when the phone is turned, and again as large when it is turned back. A pad in a closed dialog gets its size when that opens. */
  function resize(): void {
    const ratio = Math.max(window.devicePixelRatio, 1);
    const { clientWidth, clientHeight } = canvas;
    const size = [clientWidth * ratio, clientHeight * ratio].map(Math.round);
    if (!clientWidth || (canvas.width === size[0] && canvas.height === size[1])) return;
    const strokes = pad.toData();
    if (strokes.length !== count) written = Math.max(written, width);
    const scale = Math.min(1, clientWidth / written) / Math.min(1, width / written) || 1;
    [width, count] = [clientWidth, strokes.length];
    [canvas.width, canvas.height] = size;
    canvas.getContext('2d')?.scale(ratio, ratio);
    const scaled = <P extends { x: number; y: number }>(point: P): P => ({ ...point, x: point.x * scale, y: point.y * scale });
    pad.fromData(strokes.map((stroke) => ({ ...stroke, points: stroke.points.map(scaled) })));
  }
  resize();
  new ResizeObserver(resize).observe(canvas);
  return { svg: () => pad.toSVG(), image: () => pad.toDataURL(), strokes: () => pad.toData().map(({ points }) => points) };
}
