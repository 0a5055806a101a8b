// Texts as bytes, one character for each. Each half of a pair that stands for one sign is written by itself, as stored and printed codes have it.

const further = (unit: number, shift: number): number => 0x80 | ((unit >> shift) & 0x3f);

function bytesOf(unit: number): number[] {
  if (unit > 0 && unit < 0x80) return [unit];
  if (unit < 0x800) return [0xc0 | (unit >> 6), further(unit, 0)];
  return [0xe0 | (unit >> 12), further(unit, 6), further(unit, 0)];
}

export const toBytes = (text: string): string =>
  Array.from({ length: text.length }, (_, i) => String.fromCharCode(...bytesOf(text.charCodeAt(i)))).join('');
