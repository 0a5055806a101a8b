// Signatures as rows store them, in one of four formats. Each is shown as a picture, never as markup: rows may come from anywhere.
import { decodeText, drawingAddress, encodeDrawing } from './drawing';
import { drawStrokes, readStrokes, type Stroke, writeStrokes } from './strokes';

/** What stands on a pad. */
export interface Drawing {
  svg(): string;
  /** The address of a picture that holds itself. */
  image(): string;
  strokes(): readonly Stroke[];
}

interface Format {
  write(drawing: Drawing): string;
  /** Where a picture of a stored text is found. */
  address(stored: string): string;
}

const SIGNS = [
  ['<', 'ASCII3C'],
  ['>', 'ASCII3E'],
  ['=', 'ASCII3D'],
  ['"', 'ASCII22'],
];

const addressOf = (svg: string): string => `data:image/svg+xml,${encodeURIComponent(svg)}`;

/** As a part of a page a drawing could do without its name space; as a picture it cannot. */
const alone = (svg: string): string =>
  /<svg[^>]*\sxmlns=/.test(svg) ? svg : svg.replace('<svg', '<svg xmlns="http://www.w3.org/2000/svg"');

const formats: Record<string, Format | undefined> = {
  svgbase64: { write: ({ svg }) => encodeDrawing(svg()), address: drawingAddress },
  base30: {
    write: ({ strokes }) => encodeURIComponent(writeStrokes(strokes())),
    address: (stored) => addressOf(drawStrokes(readStrokes(decodeText(stored)))),
  },
  image: { write: ({ image }) => encodeURIComponent(image()), address: decodeText },
  svg: {
    write: ({ svg }) => SIGNS.reduce((text, [sign, code]) => text.split(sign).join(code), svg()),
    address: (stored) => addressOf(alone(SIGNS.reduce((text, [sign, code]) => text.split(code).join(sign), stored))),
  },
};

export const isSignatureFormat = (format = ''): boolean => format in formats;

/** The text to store; nothing for a format that there is not. */
export const writeSignature = (format = '', drawing: Drawing): string | undefined => formats[format]?.write(drawing);

/** The address of a picture of a stored signature; empty when there is none to show. */
export const signatureAddress = (format = '', stored = ''): string => (stored && formats[format]?.address(stored)) || '';
