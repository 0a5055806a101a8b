import { readFileSync, writeFileSync } from 'node:fs';

/** Changes a file of a phone project: each place in it, and what stands there from now on. */
export function edit(file, ...changes) {
  let text = readFileSync(file, 'utf8');
  for (const [place, instead] of changes) {
    const changed = text.replace(place, instead);
    if (changed === text) throw new Error(`${file} has no ${place}: the phone runtime makes other projects than before.`);
    text = changed;
  }
  writeFileSync(file, text);
}
