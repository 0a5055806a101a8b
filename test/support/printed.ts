// What stands on the sheets when a page is printed.
import { inflateSync } from 'node:zlib';
import type { Page } from 'playwright';

export interface Sheet {
  isUpright: boolean;
  /** Its texts in the order in which they were drawn. */
  text: string;
}

/**
 * Keyed by the object's number as text, just as the regular expressions find it in references.
 */
type Objects = Map<string, string>;

const streamOf = (object = ''): string => {
  const data = object.slice(object.indexOf('stream\n') + 7, object.lastIndexOf('\nendstream'));
  return inflateSync(Buffer.from(data, 'latin1')).toString('latin1');
};

/** The letters of a font by their codes. */
function lettersOf(objects: Objects, font: string): Map<number, string> {
  // The font names its table by number, and that table is a compressed stream of its own.
  const table = streamOf(objects.get(/ToUnicode (\d+)/.exec(objects.get(font) ?? '')?.[1] ?? ''));
  const entries = [...table.matchAll(/^<(\w+)> (?:<(\w+)> )?<(\w+)>$/gm)].map((entry) =>
    entry.slice(1).map((code) => Number.parseInt(code, 16)),
  );
  // A range `<0003> <0005> <0041>` gives 3 to A, 4 to B and 5 to C. A single code has no end: that
  // parses to NaN, so `from` stands in for it.
  return new Map(
    entries.flatMap(([from, to, letter]) =>
      Array.from({ length: (to || from) - from + 1 }, (_, i): [number, string] => [from + i, String.fromCodePoint(letter + i)]),
    ),
  );
}

function sheetOf(objects: Objects, page: string): Sheet {
  const fonts = new Map([...page.matchAll(/\/(F\d+) (\d+) 0 R/g)].map(([, name, font]) => [name, lettersOf(objects, font)]));
  const [, width, height] = /MediaBox \[0 0 (\S+) (\S+)\]/.exec(page) ?? [];
  const blocks = streamOf(objects.get(/Contents (\d+)/.exec(page)?.[1] ?? '')).match(/^BT$[\s\S]*?^ET$/gm) ?? [];
  const texts = blocks.map((block) => {
    const letters = fonts.get(/\/(F\d+) /.exec(block)?.[1] ?? '');
    // Four hex digits make one code: `<00030004>` holds 3 and 4.
    const codes = [...block.matchAll(/<(\w+)> Tj/g)].flatMap(([, text]) => text.match(/.{4}/g) ?? []);
    // A code without a letter shows as a question mark instead of vanishing.
    return codes.map((code) => letters?.get(Number.parseInt(code, 16)) ?? '?').join('');
  });
  return { isUpright: Number(width) < Number(height), text: texts.join(' ').replace(/\s+/g, ' ') };
}

/** As the browser prints the page where its user changes nothing. */
export async function printed(page: Page): Promise<Sheet[]> {
  // Latin1 keeps one character for each byte, so the compressed streams come through the text
  // searches unchanged.
  const file = (await page.pdf({ preferCSSPageSize: true })).toString('latin1');
  const objects: Objects = new Map([...file.matchAll(/(\d+) 0 obj\n([\s\S]*?)\nendobj/g)].map(([, number, content]) => [number, content]));
  // The word boundary keeps out `/Pages`, the tree node. Sheets follow the order of objects in the
  // file.
  return [...objects.values()].filter((object) => /^<<\/Type \/Page\b/.test(object)).map((object) => sheetOf(objects, object));
}
