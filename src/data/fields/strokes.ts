// The lines of a drawing as a text: a stroke is its row of x and its row of y, all joined by "_". A row holds the steps of whole pixels from
// point to point, the first from 0, in base 30; a step's first digit is one of 0-9a-t, its further ones one of u-zA-X. "Z" stands before
// steps back, "Y" before steps on again.

export interface Point {
  x: number;
  y: number;
}
export type Stroke = readonly Point[];

const BASE = 30;
const FURTHER = 'uvwxyzABCDEFGHIJKLMNOPQRSTUVWX';
const STEPS = /[YZ]|[0-9a-t][u-zA-X]*/g;

const writeStep = (step: number): string => {
  const [first, ...further] = step.toString(BASE);
  return first + further.map((digit) => FURTHER[Number.parseInt(digit, BASE)]).join('');
};

const readStep = ([first, ...further]: string): number =>
  further.reduce((sum, digit) => sum * BASE + FURTHER.indexOf(digit), Number.parseInt(first, BASE));

function writeRow(values: readonly number[]): string {
  let [text, back, at] = ['', false, 0];
  for (const value of values.map(Math.round)) {
    const step = value - at;
    if (step && step < 0 !== back) {
      back = step < 0;
      text += back ? 'Z' : 'Y';
    }
    text += writeStep(Math.abs(step));
    at = value;
  }
  return text;
}

function readRow(text = ''): number[] {
  let [sign, at] = [1, 0];
  const values: number[] = [];
  for (const [step] of text.matchAll(STEPS)) {
    if (step === 'Y' || step === 'Z') {
      sign = step === 'Y' ? 1 : -1;
      continue;
    }
    at += sign * readStep(step);
    values.push(at);
  }
  return values;
}

export const writeStrokes = (strokes: readonly Stroke[]): string =>
  strokes.flatMap((points) => [writeRow(points.map(({ x }) => x)), writeRow(points.map(({ y }) => y))]).join('_');

export function readStrokes(text: string): Stroke[] {
  const rows = text.split('_').map(readRow);
  return rows.flatMap((all, i) => (i % 2 || !all.length ? [] : [all.map((x, n) => ({ x, y: rows[i + 1]?.[n] ?? 0 }))]));
}

const MARGIN = 4;

/** An SVG document that is as large as its lines, and so fits into any box. */
export function drawStrokes(strokes: readonly Stroke[]): string {
  const points = strokes.flat();
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)];
  const [left, top] = [Math.min(...xs) - MARGIN, Math.min(...ys) - MARGIN];
  const size = points.length ? [left, top, Math.max(...xs) + MARGIN - left, Math.max(...ys) + MARGIN - top] : [0, 0, 1, 1];
  // A dot has a length too, or it would not show.
  const lines = strokes.map((stroke) => `M${stroke.map(({ x, y }) => `${x} ${y}`).join('L')}h.01`).join('');
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${size.join(' ')}"><path d="${lines}" fill="none" stroke="#000" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/></svg>`;
}
