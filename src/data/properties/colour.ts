// Colours as six digits, and as hue, saturation and brightness: the way in which one is looked for.

export interface Colour {
  /** From 0 to 360. */
  hue: number;
  /** From 0 to 1. */
  saturation: number;
  brightness: number;
}

/** The six digits that a text stands for, with or without its sign; nothing for any other text. */
export const digitsOf = (text: unknown): string | undefined => /^#?([\da-f]{6})$/i.exec(`${text ?? ''}`.trim())?.[1];

export function readColour(digits: string): Colour {
  const [red, green, blue] = [0, 2, 4].map((at) => Number.parseInt(digits.slice(at, at + 2), 16) / 255);
  const most = Math.max(red, green, blue);
  const range = most - Math.min(red, green, blue);
  const turn = most === red ? (green - blue) / range : most === green ? 2 + (blue - red) / range : 4 + (red - green) / range;
  return { hue: range ? (turn * 60 + 360) % 360 : 0, saturation: most ? range / most : 0, brightness: most };
}

export function writeColour({ hue, saturation, brightness }: Colour): string {
  const part = (turn: number): string => {
    const at = (turn + hue / 60) % 6;
    const share = brightness * (1 - saturation * Math.max(0, Math.min(at, 4 - at, 1)));
    return Math.round(share * 255)
      .toString(16)
      .padStart(2, '0');
  };
  return [5, 3, 1].map(part).join('');
}
