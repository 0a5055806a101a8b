// The second page kit on its way into the pages. Its sheets lose the looks that no page takes, and get the house's own font and colours;
// its scripts lose what they would tell the console.
import { readFileSync } from 'node:fs';

/** Looks that are left out, and the parts that keep them: a mask is light. */
const LOOKS = ['inverted', 'tertiary'];
const KEEP = /[/\\](dimmer|loader)\.css$/;

/** The kit's font and colours, and what stands in their place: app/styles/theme.css. */
const HOUSE = [
  [/"Lato"[^;]*/g, 'var(--font)'],
  [/#(2185d0|85b7d9|96c8da)\b/g, 'var(--brand)'],
  [/#(1678c2|0d71bb|1a69a4|4183c4|1e70bf)\b/g, 'var(--brand-dark)'],
  [/#(db2828|d01919|ca1010|b21e1e|9f3a38|912d2b)\b/g, 'var(--bad)'],
  [/#(fff6f6|ffe8e6)\b/g, 'var(--bad-soft)'],
  [/#(21ba45|16ab39|0ea432|198f35|2c662d|1a531b)\b/g, 'var(--good)'],
  [/#fcfff5\b/g, 'var(--good-soft)'],
  [/#(fbbd08|eaae00|daa300|cd9903|b58105|573a08|794b02)\b/g, 'var(--warn)'],
  [/#(fffaf3|fff8db)\b/g, 'var(--warn-soft)'],
  [/rgba\(0, 0, 0, 0\.(87|95|85|8)\)/g, 'var(--ink)'],
  [/rgba\(0, 0, 0, 0\.6\)(?=;\s*(font|text))/g, 'var(--ink-soft)'],
  [/rgba\(34, 36, 38, 0\.15\)/g, 'var(--line-strong)'],
  [/rgba\(34, 36, 38, 0\.1\)/g, 'var(--line)'],
  [/(?<!\d)0\.28571429rem/g, 'var(--radius-small)'],
];

const RULE = /([^{}]+)\{([^{}]*)\}/g;
const COMMENT = /\/\*(?!!)[\s\S]*?\*\//g;
/** The commas between selectors, not those within brackets. */
const BETWEEN = /,(?![^()]*\))/;

const taken = (selector, looks) => !looks.some((look) => selector.replace(/:not\([^)]*\)/g, '').includes(`.${look}`));

/** Rules without a selector that is left fall away with it; so do brands' signs and the fonts in which nothing is written. */
export function cutSheet(css, looks) {
  return css.replace(COMMENT, '').replace(RULE, (rule, head, body) => {
    if (/brand-icons|font-family: "Lato";\s*src/.test(body)) return '';
    if (head.includes('@')) return rule;
    const selectors = head.split(BETWEEN).filter((selector) => taken(selector, looks));
    return selectors.length ? `${selectors.join(',')}{${body}}` : '';
  });
}

const inHouse = (css) => HOUSE.reduce((text, [theirs, ours]) => text.replace(theirs, ours), css);

export const secondKit = {
  name: 'second-kit',
  setup({ onLoad }) {
    onLoad({ filter: /fomantic-ui-css[/\\]components[/\\]\w+\.css$/ }, ({ path }) => {
      const css = cutSheet(readFileSync(path, 'utf8'), KEEP.test(path) ? [] : LOOKS);
      return { loader: 'css', contents: inHouse(css).replace(/, url\("[^"]*\.woff"\) format\("woff"\)/g, '') };
    });
  },
};

/** What the kit's scripts note at every step, for those who work on the kit itself. */
const NOTE = /\bmodule\.(debug|verbose)\((?=['"])/g;

/** A note that is never made falls away when the script is shortened. */
export const silence = (js) => js.replace(NOTE, '0 && (');

export const secondScripts = {
  name: 'second-scripts',
  setup({ onLoad }) {
    onLoad({ filter: /fomantic-ui-css[/\\]components[/\\]\w+\.js$/ }, ({ path }) => ({ contents: silence(readFileSync(path, 'utf8')) }));
  },
};
