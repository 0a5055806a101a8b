// The reference as a page of text: a chapter for each family of pages, with tables of what authors may write and call.
import { readFileSync } from 'node:fs';

/**
 * The leading line break leaves a blank line above the text. The whole text is one entry in the
 * list of lines, so `withContents` passes it on untouched.
 */
const START = `
Whoever writes pages finds here what they may say: each control with its options, with the functions of the page that it calls, and with the
operations that scripts run on it. \`npm run build\` makes this page from the controls themselves.

Each chapter begins with a short page that runs as it is: copy it, then look up what you want to have otherwise. On a computer the browser's
console tells what in a page can't be meant, such as a misspelt option, and what was meant instead.`;

const code = (text) => `\`${text}\``;
/**
 * An empty list still counts as a function: `given` of `[]` yields `name()`, `['row', 'value']`
 * yields `name(row, value)`, and undefined the bare name.
 */
const called = ({ name, given }) => code(given ? `${name}(${given.join(', ')})` : name);
/** A table's cell stands in one line. */
const cell = (text) => text.replace(/\s+/g, ' ').replace(/\|/g, '\\|');
/**
 * Gives lines to spread into a list, so that a missing text leaves no stray blank line.
 */
const paragraph = (text) => (text ? ['', text] : []);
/**
 * `named` fills the first column and `told` the second. Without entries not even the head is
 * written, so callers needn't check for empty lists.
 */
const table = (head, entries, told = ({ text }) => text, named = called) => {
  const lines = entries.map((entry) => `| ${cell(named(entry))} | ${cell(told(entry))} |`);
  return lines.length ? ['', `| ${head} | |`, '|---|---|', ...lines] : [];
};
const kindAndText = ({ kind, text }) => (kind ? `*${kind}.* ${text}` : text);

/** What old markup may carry is known to the console, but nobody should have to read of it. */
export const isUnread = ({ text }) => text.startsWith('Nothing reads it');

/**
 * Options of an edition are passed over here, because `editionLines` gathers them at the end of
 * the chapter.
 */
const optionLines = (options) => {
  const own = options.filter(({ edition }) => !edition);
  const read = own.filter((one) => !isUnread(one));
  const unread = own.filter(isUnread).map(called);
  const filled = read.filter(({ isFilled }) => isFilled);
  return [
    ...table(
      'option',
      read.filter(({ given, isFilled }) => !given && !isFilled),
      kindAndText,
    ),
    ...(unread.length ? ['', `Nothing reads ${unread.join(', ')}, which older pages may have.`] : []),
    ...table(
      'function',
      read.filter(({ given }) => given),
    ),
    ...table('filled in for scripts to read', filled, kindAndText),
  ];
};

/** Operations whose name and arguments tell all stand in one line. */
function operationLines(operations) {
  const own = operations.filter(({ edition }) => !edition);
  const told = own.filter(({ text }) => text);
  const others = own.filter(({ text }) => !text).map(called);
  // The word "Further" is right only where a table of told operations stands above.
  const line = others.length ? ['', `${told.length ? 'Further operations' : 'Operations'}: ${others.join(', ')}.`] : [];
  return [...table('operation', told), ...line];
}

const partLines = ({ name, text, options }) => ['', `**${name}**: ${text}`, ...optionLines(options)];

/** What a control has as another one has it is told there. */
function unlike(control, other) {
  if (!other) return { ...control, shared: [] };
  // An entry counts as the same if its name matches and it has no sentence of its own or the
  // identical one. An option whose sentence differs from the other control's is therefore still
  // told here.
  const same = (one) => (before) => before.name === one.name && (!one.text || before.text === one.text);
  const own = (list) => control[list].filter((one) => !other[list].some(same(one)));
  // Compares names alone, in contrast to `same`: if the other control has `a` and `b` and this one
  // just `a`, the sentence ends with "but for `b`".
  const lacking = ['options', 'operations'].flatMap((list) =>
    other[list].filter(({ name }) => !control[list].some((one) => one.name === name)),
  );
  const but = lacking.length ? `, but for ${lacking.map(({ name }) => code(name)).join(', ')}` : '';
  const shared = `It has the options and operations of ${code(other.name)}${but}.`;
  return { options: own('options'), operations: own('operations'), shared: ['', shared] };
}

/**
 * A `like` that names none of the family's controls finds nothing, and `unlike` then leaves the
 * control whole. Parts belong to a control by the prefix of their names, with the space: "datagrid
 * column" comes under "datagrid".
 */
function controlLines(control, parts, controls) {
  const { name, text, like } = control;
  const { options, operations, shared } = unlike(
    control,
    controls.find((one) => one.name === like),
  );
  return [
    '',
    `### ${name}`,
    ...paragraph(text),
    ...shared,
    ...optionLines(options),
    ...parts.filter((part) => part.name.startsWith(`${name} `)).flatMap(partLines),
    ...operationLines(operations),
  ];
}

/** What only some of the family's pages have, under the name of its control, and what these do without. */
function editionLines({ intro, controls, parts, editions, lists, unread }) {
  // `of` keeps the name of the control or part, which the table puts before the option, since
  // entries of many controls share one table.
  const ofEdition = [...controls, ...parts].flatMap(({ name, options }) =>
    options.filter(({ edition }) => edition).map((one) => ({ ...one, of: name })),
  );
  // A control that only an edition has gives an entry for itself, without `of`, and then one for
  // each option.
  const whole = editions.flatMap(({ name, text, options }) => [{ name, text }, ...options.map((one) => ({ ...one, of: name }))]);
  const helpers = lists.Helpers.filter(({ edition }) => edition).map((one) => ({ ...one, of: '$' }));
  const entries = [...ofEdition, ...whole, ...helpers].filter((one) => !isUnread(one));
  // The edition's description comes from its entry in `unread`. "A" before a text option told as
  // "B." gives "A: *text.* B."; where no description is found, the colon goes too.
  const withEdition = (one) => [unread.find(({ name }) => name === one.edition)?.text, kindAndText(one)].filter(Boolean).join(': ');
  return entries.length
    ? [
        '',
        '### Other editions',
        ...paragraph(intro.Editions),
        ...table('name', entries, withEdition, (one) => (one.of ? `${one.of} ${called(one)}` : called(one))),
        ...paragraph(intro.Unread),
        ...table(
          'what is not read',
          unread.flatMap(({ text, sections }) => sections.map((one) => ({ ...one, of: text }))),
          ({ options }) => options.map(({ name }) => code(name)).join(', '),
          ({ of, name }) => `${of}: ${name}`,
        ),
      ]
    : [];
}

/**
 * The keys are those of a family's `lists` and `intro`, and their order is that of the sections in
 * a chapter.
 */
const HEADS = {
  Helpers: 'Helpers',
  Functions: 'Functions',
  Defaults: 'Rules for default values',
  Checks: 'Rules for checks',
  Formats: 'Formats',
};

/**
 * The heading depends on the table: if all entries belong to editions, the section is left out
 * with its introduction.
 */
const listLines = (title, entries, text) => {
  const lines = table(
    'name',
    entries.filter(({ edition }) => !edition),
  );
  return lines.length ? ['', `### ${title}`, ...paragraph(text), ...lines] : [];
};

/**
 * The sample's path is relative to the working directory. Its fences are entries of their own,
 * which `withContents` relies on to tell markup from headings.
 */
function chapter(family) {
  const { title, sample, intro, controls, parts, records, objects, lists } = family;
  return [
    '',
    `## ${title}`,
    ...paragraph(intro.Controls),
    ...(sample ? ['', '```html', readFileSync(sample, 'utf8').trim(), '```'] : []),
    ...controls.flatMap((control) => controlLines(control, parts, controls)),
    ...(records.length ? ['', '### Records', ...paragraph(intro.Records), ...records.flatMap(partLines)] : []),
    ...Object.entries(HEADS).flatMap(([section, head]) => listLines(head, lists[section], intro[section])),
    ...objects.flatMap(({ name, text, members }) => listLines(name, members, text)),
    ...editionLines(family),
  ];
}

/** Under each heading the links to those of the next level below it. Headings that read alike are numbered in their links. */
function withContents(lines) {
  // Counts links across all chapters: the first "Records" gets `#records`, the second
  // `#records-1`.
  const seen = new Map();
  // Turns at each entry that begins with a fence, so that a "#" in markup isn't taken for a
  // heading.
  let isMarkup = false;
  const heads = lines.flatMap((line, at) => {
    if (line.startsWith('```')) isMarkup = !isMarkup;
    const [, signs, text] = (!isMarkup && /^(#+) (.*)/.exec(line)) || [];
    if (!text) return [];
    // Punctuation goes and spaces become hyphens, so "The app's pages" gives `the-apps-pages`.
    // This has to agree with the anchors that the Markdown viewer makes.
    const link = text
      .toLowerCase()
      .replace(/[^\w -]/g, '')
      .replace(/ /g, '-');
    const before = seen.get(link) ?? 0;
    seen.set(link, before + 1);
    return [{ at, level: signs.length, link: `[${text}](#${link}${before ? `-${before}` : ''})` }];
  });
  return lines.flatMap((line, at) => {
    const head = heads.findIndex((one) => one.at === at);
    if (head < 0) return [line];
    const { level } = heads[head];
    // A heading reaches to the next one of its own or a higher level. The last has none, and -1
    // must become undefined, since `slice` would otherwise drop the final heading.
    const end = heads.findIndex((one, i) => i > head && one.level <= level);
    const below = heads.slice(head + 1, end < 0 ? undefined : end).filter((one) => one.level === level + 1);
    return below.length ? [line, '', below.map(({ link }) => link).join(' · ')] : [line];
  });
}

/**
 * The contents are made once over all chapters, so that the numbering of equal headings runs
 * through the page. The empty last entry ends the text with a line break.
 */
export const pageOf = (families) => withContents(['# Controls', START, ...families.flatMap(chapter), '']).join('\n');
