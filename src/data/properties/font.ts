// A font as a text: styles, size and family, separated by blanks.

export const STYLES = ['italic', 'bold', 'underline'] as const;

export interface Font {
  styles: string[];
  size: string;
  family: string;
}

const SIZE = /^\d*\.?\d+(?:px|pt|pc|em|rem|ex|ch|cm|mm|in|vw|vh|%)(?:\/\S+)?$/i;

/** Read by its form alone: what stands before the size are styles, also those that no editor offers, and the family stands behind it. */
export function readFont(text: unknown): Font {
  const words = `${text ?? ''}`.split(' ');
  const at = words.findIndex((word) => SIZE.test(word));
  const known = words.findIndex((word) => !(STYLES as readonly string[]).includes(word));
  const first = at < 0 ? (known < 0 ? words.length : known) : at;
  return {
    styles: words.slice(0, first).filter(Boolean),
    size: at < 0 ? '' : words[at],
    family: words
      .slice(at < 0 ? first : at + 1)
      .join(' ')
      .trim(),
  };
}

/** The rules of a style sheet for it, whole also where the text names no family or no size. */
export function fontRules(text: unknown): Record<'font' | 'text-decoration', string> {
  const { styles, size, family } = readFont(text);
  const height = size.includes('/') ? size : `${size || '13px'}/1.5`;
  const words = [...styles.filter((one) => one !== 'underline'), height, family || 'Arial,sans-serif'];
  return { font: text ? words.join(' ') : '', 'text-decoration': styles.includes('underline') ? 'underline' : '' };
}

/** Empty without a family; a text that says the same already stays as it is. */
export function writeFont(font: Font, stored?: unknown): string {
  const { styles, size, family } = font;
  const former = readFont(stored);
  const isSame = former.size === size && former.family === family && [...former.styles].sort().join() === [...styles].sort().join();
  if (isSame) return `${stored ?? ''}`;
  if (!family) return '';
  const others = styles.filter((style) => !(STYLES as readonly string[]).includes(style));
  return [...STYLES.filter((style) => styles.includes(style)), ...others, size, family].filter(Boolean).join(' ');
}
