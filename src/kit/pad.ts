// A pad to write on with a finger, a pen or the mouse.

const load = (): Promise<typeof import('../lazy/signature')> => import('../lazy/signature');

/** Pages with a pad fetch the handwriting before somebody wants to sign. */
export const preparePad = (): void => void load().catch(() => undefined);

const NOTHING = '<svg xmlns="http://www.w3.org/2000/svg"></svg>';

/** Puts an empty pad into a box, as large as that is, and tells when somebody begins to write; answers the SVG document of what is written. */
export function startPad(box: HTMLElement, begun: () => void = () => undefined): () => string {
  const canvas = document.createElement('canvas');
  box.replaceChildren(canvas);
  let drawing = (): string => NOTHING;
  load().then(
    ({ startWriting }) => {
      drawing = startWriting(canvas, begun);
    },
    (error) => console.error(`The pad cannot be written on: ${error}`, error),
  );
  return () => drawing();
}
