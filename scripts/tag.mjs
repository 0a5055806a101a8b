// One tag stands for all scripts of a page: <script src="../scripts/page.js"></script>. It becomes the list that this very page needs.
import { comeTogether, kinds, parts } from './pages.mjs';

const TAG = /([ \t]*)<script\s([^>]*\bsrc="([^"]*)scripts\/page\.js[^"]*"[^>]*)><\/script>/;
const attribute = (attributes, name) => new RegExp(`\\b${name}="([^"]*)"`).exec(attributes)?.[1];

/** Controls that stand in cells of a format. */
const FORMATS = { geomap: 'map' };

/** Whether the markup has one of these controls, by its marker class, as a column's editor or in its cells. */
const mentions = (markup, controls) =>
  controls.some((name) =>
    new RegExp(
      `\\b(bootstrap|tarn|semantic|desktop)-${name}\\b|\\b(type\\s*:\\s*(['"]|&quot;)${name}|format\\s*:\\s*(['"]|&quot;)${FORMATS[name]})\\b`,
    ).test(markup),
  );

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
  if (!scripts) throw new Error(`There is no kind of page data-page="${kind}", only ${Object.keys(kinds).join(', ')}.`);
  const unknown = wanted.filter((name) => !optional.includes(name));
  if (unknown.length)
    throw new Error(`data-with="${unknown}" is no script for such a page, only ${optional.join(', ') || 'those it has'}.`);
  const used = optional.filter((name) => wanted.some((one) => comeTogether(one, name)) || mentions(markup, parts[name]));
  return { kind, names: ['base', ...scripts, ...used] };
}

const AHEAD = /(<template id="ahead" data-page="([^"]*)">[\s\S]*?\n)([ \t]*)(?=<\/template>)/;

/** A page that fetches ahead for pages of another kind gets links to the scripts that those load and it does not. */
const fillAhead = (markup, own, root) =>
  markup.replace(AHEAD, (_all, before, kind, indent) => {
    const { scripts, parts: optional = [] } = kinds[kind];
    const more = [...scripts, ...optional.filter((name) => parts[name].length)].filter((name) => !own.includes(name));
    const links = more.map((name) => `${indent}  <link rel="prefetch" as="script" href="${root}scripts/${name}.js?v=0">\n`);
    return before + links.join('') + indent;
  });

/** Writes the page's scripts in the place of its one tag; a page without it lists its scripts itself. */
export function fillTag(markup) {
  const { names = [] } = scriptsOf(markup) ?? {};
  const files = ['settings.js', ...names.map((name) => `scripts/${name}.js?v=0`)];
  const [, indent, , root] = TAG.exec(markup) ?? [];
  return fillAhead(markup, names, root).replace(TAG, () =>
    files.map((file) => `${indent}<script src="${root}${file}"></script>`).join('\n'),
  );
}

/** The same for a page that somebody opens: one that asks for scripts that don't exist tells so in its place. */
export function fillOrTell(markup) {
  try {
    return fillTag(markup);
  } catch ({ message }) {
    return `<!doctype html><meta charset="utf-8"><p>${message.replace(/[<&]/g, (sign) => `&#${sign.charCodeAt()};`)}</p>`;
  }
}
