// One tag stands for all scripts of a page: <script src="../scripts/page.js"></script>. It becomes the list that this very page needs.
import { kinds, parts } from './pages.mjs';

const TAG = /([ \t]*)<script\s([^>]*\bsrc="([^"]*)scripts\/page\.js[^"]*"[^>]*)><\/script>/;
const attribute = (attributes, name) => new RegExp(`\\b${name}="([^"]*)"`).exec(attributes)?.[1];

/** Whether the markup has one of these controls, by its marker class or as a column's editor. */
const mentions = (markup, controls) =>
  controls.some((name) => new RegExp(`\\b(bootstrap|tarn)-${name}\\b|\\btype\\s*:\\s*(['"]|&quot;)${name}\\b`).test(markup));

/**
 * The kind of a page and its scripts in their order: those of the kind, and the parts that the page uses or asks for by name. Nothing
 * when the page has no such tag.
 */
export function scriptsOf(markup) {
  const [, , attributes] = TAG.exec(markup) ?? [];
  if (!attributes) return undefined;
  const kind = attribute(attributes, 'data-page') ?? 'framed';
  const wanted = (attribute(attributes, 'data-with') ?? '').split(/[\s,]+/).filter(Boolean);
  const { scripts, parts: optional = [] } = kinds[kind] ?? {};
  const unknown = scripts ? wanted.filter((name) => !optional.includes(name)) : [kind];
  if (unknown.length) throw new Error(`scripts/page.js: there is nothing named "${unknown}"; see scripts/pages.mjs`);
  const used = optional.filter((name) => wanted.includes(name) || mentions(markup, parts[name]));
  return { kind, names: ['base', ...scripts, ...used] };
}

/** Writes the page's scripts in the place of its one tag; a page without it lists its scripts itself. */
export function fillTag(markup) {
  const { names = [] } = scriptsOf(markup) ?? {};
  const files = ['settings.js', ...names.map((name) => `scripts/${name}.js?v=0`)];
  return markup.replace(TAG, (_tag, indent, _attributes, root) =>
    files.map((file) => `${indent}<script src="${root}${file}"></script>`).join('\n'),
  );
}
