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

const PLACEHOLDERS = '.barcode, .qrcode, .map';

/** Draws what the placeholders inside a row, or inside several, ask for. */
export function renderRow(row: JQuery): void {
  for (const element of row.find(PLACEHOLDERS).get()) {
    if (element.firstChild) continue;
    guard(
      'datagrid',
      element,
      () => {
        const options = $.parseOptions(element);
        if (element.classList.contains('barcode')) void drawBarcode(element, options as unknown as BarcodeOptions);
        else if (element.classList.contains('qrcode')) void drawQrCode(element, options as unknown as QrOptions);
        else drawMap(element, options);
      },
      undefined,
    );
  }
}

export const hasPlaceholders = (section: Element): boolean => section.querySelector(PLACEHOLDERS) !== null;
