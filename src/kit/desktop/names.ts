// The class words by which the markup of desktop pages names controls and their parts. A server whose pages use others needs only this file
// changed, and the first rule of dialogs.css, which hides what has not opened yet.

/** What the marker classes of all controls begin with. */
export const MARKER = 'desktop-';

export const markerOf = (control: string): string => `${MARKER}${control}`;

/** The marked elements of a control. */
export const marked = (control: string): string => `.${markerOf(control)}`;
