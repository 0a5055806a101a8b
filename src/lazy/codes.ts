// Barcodes and QR codes, loaded only where a page shows one.
import JsBarcode from 'jsbarcode';
import qrcode from 'qrcode-generator';

const NAMES: Record<string, string> = { INT25: 'ITF', STD25: 'ITF', UPC: 'UPC' };

/** Draws the bars into an SVG element; throws when the value does not suit the type. */
export function barcode(into: SVGSVGElement, value: string, type: string, height: number): void {
  const name = type.toUpperCase();
  JsBarcode(into, value, { format: NAMES[name] ?? name, height, width: 1, margin: 2, fontSize: 12, background: 'transparent' });
}

export interface Squares {
  /** Squares on one side. */
  size: number;
  isDark(row: number, column: number): boolean;
}

/** The squares of a QR code; `value` is text, or bytes given as characters below 256. */
export function qrSquares(value: string, bytes = false): Squares {
  const code = qrcode(0, 'M');
  code.addData(bytes ? value : String.fromCharCode(...new TextEncoder().encode(value)), 'Byte');
  code.make();
  return { size: code.getModuleCount(), isDark: (row, column) => code.isDark(row, column) };
}
