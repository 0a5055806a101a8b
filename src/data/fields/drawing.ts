// A drawing as rows store it: an SVG document in Base64, encoded as part of an address.

export const encodeDrawing = (svg: string): string => encodeURIComponent(btoa(svg));

/** Where a picture of the stored drawing is found. */
export function drawingAddress(stored: string): string {
  let base64 = stored;
  try {
    base64 = decodeURIComponent(stored);
  } catch {
    // Not encoded: shown as it is.
  }
  return `data:image/svg+xml;base64,${base64}`;
}
