// The notices of the packages whose work is handed on with the pages: most licences want theirs in every copy.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** Lies beside the pages. */
export const NOTICES = 'third-party-licenses.txt';

const PACKAGE = /^.*node_modules\/(?:@[^/]+\/)?[^/]+/;
const TERMS = /licen[cs]e|notice|copying/i;

/** The folders of the packages of which something stands in what the bundler has written; `results` are its answers. */
export function packagesIn(results) {
  const outputs = results.flatMap(({ metafile }) => Object.values(metafile.outputs));
  const files = outputs.flatMap(({ inputs }) => Object.keys(inputs).filter((file) => inputs[file].bytesInOutput));
  return [...new Set(files.flatMap((file) => PACKAGE.exec(file) ?? []))];
}

/** Some keep further ones in a folder, for what they have taken from others. */
const termsIn = (folder) =>
  readdirSync(folder, { withFileTypes: true })
    .filter(({ name }) => TERMS.test(name))
    .flatMap((entry) => (entry.isDirectory() ? termsIn(join(folder, entry.name)) : readFileSync(join(folder, entry.name), 'utf8').trim()));

function noticeOf(folder) {
  const { name, version, license, author, repository } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  const about = [`${name} ${version}`, license, author?.name ?? author, repository?.url ?? repository].filter(Boolean);
  return `${[about.join(', '), ...termsIn(folder)].join('\n\n')}\n\n${'-'.repeat(80)}\n\n`;
}

export const noticesOf = (folders) => [...new Set(folders.map(noticeOf))].sort().join('');
