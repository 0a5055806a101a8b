// A drawing as rows store it: an SVG document in Base64, encoded as part of an address.

export const encodeDrawing = (svg: string): string => encodeURIComponent(btoa(svg));

export function decodeText(stored: string): string {
  try {
    return decodeURIComponent(stored);
  } catch {
    return stored; // not encoded: taken as it is
  }
}

/** Where a picture of the stored drawing is found. */
export const drawingAddress = (stored: string): string => `data:image/svg+xml;base64,${decodeText(stored)}`;
