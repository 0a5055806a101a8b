// Draws barcodes and QR codes into elements; the library comes with the first one that a page shows.

const load = (): Promise<typeof import('../lazy/codes')> => import('../lazy/codes');

const SVG = 'http://www.w3.org/2000/svg';
const svg = (attributes: Record<string, string | number>): SVGSVGElement => {
  const element = document.createElementNS(SVG, 'svg');
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, `${value}`);
  return element;
};

/** The library may answer two calls in any order: an element shows what it was given last. */
const newest = new WeakMap<Element, object>();

/** A value that the code cannot hold is shown as text, and the reason goes to the console. */
async function draw(into: HTMLElement, value: string, picture: () => Promise<SVGSVGElement>): Promise<void> {
  newest.set(into, picture);
  try {
    const drawn = await picture();
    if (newest.get(into) === picture) into.replaceChildren(drawn);
  } catch (error) {
    console.error(`${into.className} "${value}": ${error instanceof Error ? error.message : error}`, error);
    into.textContent = value;
  }
}

/** Also keeps away a code that is still being drawn. */
export function clearCode(element: Element): void {
  newest.delete(element);
  element.replaceChildren();
}

export interface BarcodeOptions {
  value: string;
  /** The symbology, such as "ean13" or "code128". */
  type?: string;
  /** Height of the bars in pixels. */
  height?: number;
}

export function drawBarcode(into: HTMLElement, { value, type = 'ean13', height = 30 }: BarcodeOptions): Promise<void> {
  return draw(into, value, async () => {
    const picture = svg({ role: 'img', 'aria-label': value });
    (await load()).barcode(picture, value, type, height);
    return picture;
  });
}

export interface QrOptions {
  value: string;
  /** Width and height in pixels. */
  height: number;
  /** The value's characters are bytes already; the text that they stand for. */
  bytesOf?: string;
}

export function drawQrCode(into: HTMLElement, { value, height, bytesOf }: QrOptions): Promise<void> {
  const text = bytesOf ?? value;
  return draw(into, text, async () => {
    const { size, isDark } = (await load()).qrSquares(value, bytesOf !== undefined);
    const picture = svg({
      ...(text ? { role: 'img', 'aria-label': text } : { 'aria-hidden': 'true' }),
      width: height,
      height,
      viewBox: `-2 -2 ${size + 4} ${size + 4}`,
      'shape-rendering': 'crispEdges',
    });
    const squares = document.createElementNS(SVG, 'path');
    const sides = Array.from({ length: size }, (_, i) => i);
    const path = sides.flatMap((row) => sides.filter((column) => isDark(row, column)).map((column) => `M${column} ${row}h1v1h-1z`));
    squares.setAttribute('d', path.join(''));
    picture.append(squares);
    return picture;
  });
}
