// sysmsg.mobile.xml and sysmsg.xml: the texts of pages made for phones, in four languages.
import { controlTexts, languages, messages, type Translated } from '../data/texts.ts';
import { markup } from '../documents/table.ts';
import type { Handler } from './call.ts';

/**
 * A name leads either to a text or to further names; write turns each name into an element.
 */
type Tree = { [name: string]: Tree | string };

/**
 * Works from the inside out: { a: { b: 'x' } } becomes <a><b>x</b></a>. Only texts pass through
 * markup, so names must already be valid as element names.
 */
const write = (tree: Tree): string =>
  Object.entries(tree)
    .map(([name, inside]) => `<${name}>${typeof inside === 'string' ? markup(inside) : write(inside)}</${name}>`)
    .join('\n');

const inLanguages = (textIn: (language: number) => string): Tree =>
  Object.fromEntries(languages.map((language, i) => [language, textIn(i)]));

/**
 * A missing translation falls back to the first language; an empty one stays empty.
 */
const textOf = (text: Translated, language: number): string => text[language] ?? text[0];

const controls: Tree = Object.fromEntries(
  Object.entries(controlTexts).map(([marker, texts]) => [
    marker,
    Object.fromEntries(Object.entries(texts).map(([key, text]) => [key, inLanguages((language) => textOf(text, language))])),
  ]),
);

function messageIn(message: (typeof messages)[string], language: number): string {
  if (!('joint' in message)) return textOf(message, language);
  const captions: string[] = [];
  // The keys of "at" are positions, and those left out become empty texts: 0 and 2 filled with "A"
  // and "B" and joined by "," give "A,,B".
  for (const [at, text] of Object.entries(message.at)) captions[Number(at)] = textOf(text, language);
  return Array.from(captions, (caption) => caption ?? '').join(message.joint);
}

/** All of them by their names, each in every language. */
export const allTexts = (): [name: string, texts: string[]][] =>
  [
    ...Object.entries(messages),
    ...Object.entries(controlTexts).flatMap(([marker, texts]) =>
      Object.entries(texts).map(([key, text]): [string, Translated] => [`${marker}/${key}`, text]),
    ),
  ].map(([name, text]) => [name, languages.map((_, i) => messageIn(text, i))]);

function messageTree(): Tree {
  const tree: Tree = {};
  for (const [path, message] of Object.entries(messages)) {
    const names = path.split('/');
    const last = names.pop() ?? '';
    let place = tree;
    for (const name of names) {
      // A branch made by an earlier path is kept, so "a/b" and "a/c" share "a". A message named
      // "a" itself would mix with that branch or replace it.
      place[name] ??= {};
      place = place[name] as Tree;
    }
    place[last] = inLanguages((language) => messageIn(message, language));
  }
  return tree;
}

const table =
  (tree: Tree): Handler =>
  ({ response }) =>
    response
      .type('text/xml')
      .set('Cache-Control', 'no-store')
      .send(`<?xml version="1.0" encoding="utf-8"?>\n<texts>${write(tree)}</texts>`);

export const controlTable = table(controls);
/**
 * The tree is built once, on loading, and written out anew for each request.
 */
export const messageTable = table(messageTree());
