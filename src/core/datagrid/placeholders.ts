// Formatters leave elements in the rows that say what to draw in them: barcodes, QR codes and maps.
import $ from 'jquery';
import { type BarcodeOptions, drawBarcode, drawQrCode, type QrOptions } from '../../kit/codes';
import { guard } from '../../kit/control/registry';

type Map = (this: JQuery, call: string | object, argument?: unknown) => void;

function drawMap(element: HTMLElement, options: Record<string, unknown>): void {
  const map = ($.fn as unknown as { geomap?: Map }).geomap;
  map?.call($(element), options);
  map?.call($(element), 'setValue', options.value);
}

/** What draws each of them, by its class. A family may add its own. */
export const placeholders: Record<string, (element: HTMLElement, options: Record<string, unknown>) => unknown> = {
  barcode: (element, options) => drawBarcode(element, options as unknown as BarcodeOptions),
  qrcode: (element, options) => drawQrCode(element, options as unknown as QrOptions),
  map: drawMap,
};
const selector = (): string => `.${Object.keys(placeholders).join(', .')}`;

/** Draws what the placeholders inside a row, or inside several, ask for. */
export function renderRow(row: JQuery): void {
  for (const element of row.find(selector()).get()) {
    if (element.firstChild) continue;
    guard(
      'datagrid',
      element,
      () => {
        const kind = Object.keys(placeholders).find((name) => element.classList.contains(name));
        if (kind) placeholders[kind](element, $.parseOptions(element));
      },
      undefined,
    );
  }
}

export const hasPlaceholders = (section: Element): boolean => section.querySelector(selector()) !== null;
