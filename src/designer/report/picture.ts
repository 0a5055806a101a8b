// Texts as backgrounds: names of bands and groups that stand under the controls.
import { escapeText } from '../../data/markup';

interface TextPlace {
  x: number;
  y: number;
  size: number;
  fill: string;
}

/** The value of the style `background-image`. */
export function textPicture(text: string, { x, y, size, fill }: TextPlace): string {
  const shown = `<text x="${x}" y="${y}" font-size="${size}" font-family="sans-serif" fill="${fill}">${escapeText(text)}</text>`;
  const bytes = new TextEncoder().encode(`<svg xmlns="http://www.w3.org/2000/svg" version="1.1">${shown}</svg>`);
  return `url("data:image/svg+xml;base64,${btoa(String.fromCharCode(...bytes))}")`;
}
