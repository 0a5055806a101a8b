// What the parts of a chart have in common: the colours and the type of the page, its room, and how numbers read.

export interface Look {
  font: string;
  ink: string;
  soft: string;
  line: string;
  paper: string;
  colours: string[];
  /** How wide a text is in pixels. */
  widthOf(text: string, size?: number, weight?: number): number;
}

const COLOURS = ['brand', 'accent', 'warn', 'bad', 'ink-soft', 'good', 'brand-dark', 'ink-faint'];

/** The page's own style sheet says what its charts look like. */
export function lookOf(element: Element): Look {
  const style = getComputedStyle(element);
  const theme = (name: string): string => style.getPropertyValue(`--${name}`).trim();
  const context = document.createElement('canvas').getContext('2d');
  return {
    font: style.fontFamily,
    ink: theme('ink') || style.color,
    soft: theme('ink-soft') || style.color,
    line: theme('line') || style.color,
    paper: theme('paper') || '#fff',
    colours: COLOURS.map(theme).filter(Boolean),
    widthOf(text, size = TEXT, weight = 400) {
      if (!context) return text.length * size;
      context.font = `${weight} ${size}px ${style.fontFamily}`;
      return context.measureText(text).width;
    },
  };
}

/** Sizes of texts. */
export const TEXT = 12;

/** What is left of an element, in pixels from its edges. */
export interface Box {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

export interface Room {
  width: number;
  height: number;
}

/** What is no number has no place in a drawing. */
export function numberOf(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

/** As the pages' other numbers: with commas between the thousands. */
export const shown = (value: unknown): string => numberOf(value)?.toLocaleString('en', { maximumFractionDigits: 2 }) ?? '';
