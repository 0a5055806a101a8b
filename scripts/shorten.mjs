// The last step over every script: another tool than the one that bundles takes a few kilobytes more from each page.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename } from 'node:path';
import { minify } from 'vite';

/** How bundles name a part that comes later. The call that brings it has as many signs, so that source maps stay right. */
export const PART = 'parts:';
const bringParts = (code) => code.replaceAll(`import("${PART}`, 'modules.load("');

async function shorten(file) {
  const inputMap = existsSync(`${file}.map`) ? JSON.parse(readFileSync(`${file}.map`, 'utf8')) : undefined;
  const options = { compress: { target: 'es2020' }, mangle: true, sourcemap: !!inputMap, inputMap };
  const { code, map, errors } = await minify(file, bringParts(readFileSync(file, 'utf8')), options);
  if (errors.length) throw new Error(`${file}: ${errors[0].message}`);
  writeFileSync(file, map ? `${code}\n//# sourceMappingURL=${basename(file)}.map\n` : code);
  if (map) writeFileSync(`${file}.map`, JSON.stringify(map));
}

/** Shortens the scripts of a folder in their place. */
export const shortenAll = (folder) =>
  Promise.all(
    readdirSync(folder)
      .filter((file) => file.endsWith('.js'))
      .map((file) => shorten(`${folder}/${file}`)),
  );
