// A pad to write on with a finger, a pen or the mouse.
import type { Drawing } from '../data/fields/signature';

const load = (): Promise<typeof import('../lazy/signature')> => import('../lazy/signature');

/** Pages with a pad fetch the handwriting before somebody wants to sign. */
export const preparePad = (): void => void load().catch(() => undefined);

const NOTHING: Drawing = { svg: () => '<svg xmlns="http://www.w3.org/2000/svg"></svg>', image: () => '', strokes: () => [] };

/** Puts an empty pad into a box, as large as that is, and tells when somebody begins to write; answers what is written by then. */
export function startPad(box: HTMLElement, begun: () => void = () => undefined): () => Drawing {
  const canvas = document.createElement('canvas');
  box.replaceChildren(canvas);
  let drawing = NOTHING;
  load().then(
    ({ startWriting }) => {
      drawing = startWriting(canvas, begun);
    },
    (error) => console.error(`The pad cannot be written on: ${error}`, error),
  );
  return () => drawing;
}
