// What page authors may write in markup and call from scripts, read from the types: docs/controls.md, and for each family of pages the table of
// sentences that the browser's console and the designers show. `node scripts/reference.mjs --check` refuses what has drifted.
//
// A sentence is the comment above an option, an operation, a helper, a rule or a format, where that stands. The build fails where an author would
// miss one. `@internal` marks what is no author's business, `@readonly` an option that the control itself fills in for scripts to read, and "Nothing
// reads it: …" what markup may carry all the same.
//
// A further family of pages: `src/reference/NAME.ts` exports those of these types that it needs, and `families` below names it.
//   Controls    { datagrid: Told<its options, its operations> }, each under a comment that says what it is and how its markup looks
//   Parts       { 'datagrid column': its options }, for what has options of its own within a control
//   Records     { condition: WhereItem }, for records that several options take: these name them
//   Editions    controls that only some of the family's pages have; an option declared in src/variants/ is of such pages, too
//   Unread      { alternate: { datagrid: 'sort' | 'order' } }, what of all this such pages do without
//   Helpers     what scripts call on the page; what comes with a package is passed over
//   Functions   the same without `$`
//   Objects     { flow: Flow }, for what they call on objects of their own
//   Defaults, Checks    the tables of rules, as `typeof table`
//   Formats     the list of formats, as `typeof list`, or a record of them; each has an `@example`
// The comment above each of these types begins its section; that above `Controls` begins the family's chapter. `Each` (src/reference/told.ts) keeps
// a control from being forgotten. The sentences then stand in `src/reference/NAME.json`, for the family's `Vocabulary` (src/lazy/advice/), and
// `test/e2e/reference.test.ts` tries the family's short page and its examples.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import { fileURLToPath } from 'node:url';
import { API, isUnionType } from 'typescript/sync';
import { isUnread, pageOf } from './referencePage.mjs';

const FOLDER = 'src/reference';
const PAGE = 'docs/controls.md';

/** In the order of their chapters. `sample` is a short page to copy. */
const families = [
  { name: 'app', title: "The app's pages", sample: 'app/PVQ/PVQSample.html' },
  { name: 'phone', title: 'Pages for phones', sample: 'server/pages/mobile/sample.html' },
  { name: 'desk', title: 'Pages for the desk', sample: 'server/pages/client/sample.html' },
];

const CALL = 0;
const ALIAS = 2097152;
/** Any kind of declaration will do: only the names of what it is given are read. */
const SIGNATURE = 185;

const KINDS = {
  string: 'text',
  number: 'number',
  boolean: 'true or false',
  true: 'true or false',
  false: 'true or false',
  Row: 'row',
  Element: 'element',
  'JQuery<HTMLElement>': 'element',
  '{}': 'value',
  unknown: 'value',
  'string & {}': '',
};

const unique = (list) => [...new Set(list)];
const manyOf = (word) => word.replace(/y$/, 'ie').replace(/(?<=\w)$/, 's');

/** Wrapped lines are one; an empty line parts two paragraphs, "-" begins an entry of a list, and markup to copy stays as it is. */
const unwrapped = (text) =>
  text
    .trim()
    .split(/(```[^`]*```)/)
    .map((part, i) => (i % 2 ? part : part.replace(/([^\n])\n(?![\n-]|$)\s*/g, '$1 ')))
    .join('');

function reader({ checker, program }) {
  const faults = [];
  const typeOf = (symbol) => checker.getNonNullableType(checker.getTypeOfSymbol(symbol));
  const pathOf = ({ declarations }) => (declarations[0] ? relative(process.cwd(), declarations[0].path) : '');

  const behind = (symbol) => (symbol && symbol.flags & ALIAS ? checker.getAliasedSymbol(symbol) : symbol);
  /** What stands in a table: a name, or something that a call has made, which is told of at its maker. */
  const namedAt = (node) => behind(checker.getSymbolAtLocation(node.arguments ? node.expression : node));

  function noteOn(symbol) {
    const tags = Object.fromEntries(symbol.getJsDocTags(checker).map(({ name, text = '' }) => [name, text]));
    const text = unwrapped(symbol.getDocumentationComment(checker));
    return { text, isInternal: 'internal' in tags, isFilled: 'readonly' in tags, example: tags.example };
  }
  /** Of `{ alert }` and `{ alert: showAlert }` the comment may stand above the function. */
  function noteOf(symbol) {
    const note = noteOn(symbol);
    const node = !note.text && !note.isInternal && symbol.declarations[0]?.resolve();
    const source = node && (node.initializer ? namedAt(node.initializer) : behind(checker.getShorthandAssignmentValueSymbol(node)));
    return source ? noteOn(source) : note;
  }

  /** What a type says of its members, what it shares with other types first. */
  function membersOf(type) {
    const members = checker.getPropertiesOfType(type).filter((member) => !pathOf(member).includes('node_modules'));
    const shared = (checker.getBaseTypes(type) ?? []).flatMap((base) => membersOf(base).map(({ name }) => name));
    const named = unique([...shared, ...members.map(({ name }) => name)]);
    return named.flatMap((name) => members.find((member) => member.name === name) ?? []);
  }

  /** The names of what a function is given; nothing for what is none. */
  function givenTo(type) {
    const [signature] = checker.getSignaturesOfType(type, CALL);
    const declared = signature && checker.signatureToSignatureDeclaration(signature, SIGNATURE);
    const names = declared?.parameters.map(({ name }) => name.text?.replace(/^_/, '') ?? '{…}');
    return names?.filter((name) => name !== 'this');
  }

  /** The entries for authors. `mustTell` says what they are entries of, where each must have a sentence. */
  const entriesOf = (type, mustTell) =>
    membersOf(type).flatMap((member) => {
      const { text, isInternal, isFilled } = noteOf(member);
      if (isInternal) return [];
      if (!text && mustTell) faults.push(`${member.name} of ${mustTell} (${pathOf(member)})`);
      const edition = /^src\/variants\/(\w+)/.exec(pathOf(member))?.[1];
      return [{ name: member.name, text, isFilled, edition, type: typeOf(member), given: givenTo(typeOf(member)) }];
    });

  const records = new Map();

  /** What an option takes, in a few words. */
  function kindOf(type) {
    const text = checker.typeToString(type);
    if (text in KINDS) return KINDS[text];
    if (checker.getSignaturesOfType(type, CALL).length) return 'function';
    if (isUnionType(type)) return unique(type.getTypes().map(kindOf)).filter(Boolean).join(', ');
    if (text.startsWith('"')) return `\`'${text.slice(1, -1)}'\``;
    if (checker.isArrayType(type)) return `list of ${manyOf(kindOf(checker.getTypeArguments(type)[0]))}`;
    const names = membersOf(type).flatMap((member) => (noteOf(member).isInternal ? [] : member.name));
    return records.get(type.id) ?? (names.length ? `\`{${names.join(', ')}}\`` : 'record');
  }

  /** The words that an option knows, where it takes texts alone. */
  function wordsOf(type) {
    const texts = (isUnionType(type) ? type.getTypes() : [type]).map((one) => checker.typeToString(one));
    return texts.every((text) => /^"|^string\b/.test(text)) ? texts.flatMap((text) => /^"(.*)"$/.exec(text)?.[1] ?? []) : [];
  }

  function familyOf({ name, ...others }) {
    const exported = checker.getExportsOfModule(checker.getSymbolOfNode(program.getSourceFile(`${FOLDER}/${name}.ts`)));
    const section = (title) => exported.find((one) => one.name === title);
    const entries = (title) => (section(title) ? entriesOf(checker.getDeclaredTypeOfSymbol(section(title)), title) : []);
    /** A rule is written with its arguments in square brackets. */
    const rules = (title) => entries(title).map((rule) => ({ ...rule, given: undefined }));
    /** What stands in a list or a record, under an example of it. */
    function listed(title) {
      const type = section(title) && checker.getDeclaredTypeOfSymbol(section(title));
      const list = type && checker.isArrayType(type) && namedAt(section(title).declarations[0].resolve().type.exprName);
      const symbols = list ? list.valueDeclaration.resolve().initializer.elements.map(namedAt) : type ? membersOf(type) : [];
      return symbols.map((symbol) => {
        const { text, example } = noteOf(symbol);
        if (!text || !example) faults.push(`${symbol.name} of ${title}, with an @example`);
        return { name: example, text };
      });
    }
    /** Words that the sentence explains need not be listed before it. */
    const optionsOf = ({ name: of, type }) =>
      entriesOf(type, of).map((one) => {
        const words = wordsOf(one.type);
        const isTold = words.length > 0 && words.every((word) => one.text.includes(`"${word}"`));
        return { ...one, kind: one.given ? '' : isTold ? 'text' : kindOf(one.type), words };
      });
    const partOf = (type, part) => typeOf(checker.getPropertyOfType(type, part));

    const controlOf = (control) => ({
      ...control,
      options: optionsOf({ name: control.name, type: partOf(control.type, 'options') }),
      operations: entriesOf(partOf(control.type, 'operations')).map((one) => ({ ...one, given: one.given?.slice(1) })),
      like: /"(.*)"/.exec(checker.typeToString(partOf(control.type, 'like')))?.[1],
    });

    /** What an edition does without, in the order of the options: a union has none. */
    const unreadIn = (sections) => (edition) => ({
      ...edition,
      sections: membersOf(edition.type).map((member) => {
        const [names, known] = [wordsOf(typeOf(member)), sections.find(({ name }) => name === member.name)?.options ?? []];
        const strange = names.filter((name) => !known.some((option) => option.name === name));
        faults.push(...strange.map((name) => `${name} of ${member.name}, which Unread names and nothing else`));
        return { name: member.name, options: known.filter(({ name }) => names.includes(name)) };
      }),
    });

    const named = entries('Records');
    for (const { name: control, type } of entries('Controls')) records.set(partOf(type, 'options').id, control);
    for (const { name: record, type } of named) records.set(type.id, record);
    for (const { name: part, type } of entries('Parts')) records.set(type.id, part.split(' ').pop());
    const controls = entries('Controls').map(controlOf);
    const parts = entries('Parts').map((part) => ({ ...part, options: optionsOf(part) }));
    return {
      ...others,
      name,
      intro: Object.fromEntries(exported.map((one) => [one.name, noteOn(one).text])),
      records: named.map((record) => ({ ...record, options: optionsOf(record) })),
      controls,
      editions: entries('Editions').map(controlOf),
      parts,
      unread: entries('Unread').map(unreadIn([...controls, ...parts])),
      objects: entries('Objects').map((one) => ({ ...one, members: entriesOf(one.type, one.name) })),
      lists: {
        Helpers: entries('Helpers'),
        Functions: entries('Functions'),
        Defaults: rules('Defaults'),
        Checks: rules('Checks'),
        Formats: listed('Formats'),
      },
    };
  }
  return { faults, familyOf };
}

function readFamilies() {
  const api = new API();
  try {
    const { faults, familyOf } = reader(api.createSnapshot({ openProjects: ['tsconfig.json'] }).getProjects()[0]);
    const read = families.map(familyOf);
    if (faults.length) throw new Error(`Page authors need a sentence, as a comment above it, for\n  ${unique(faults).join('\n  ')}`);
    return read;
  } finally {
    api.close();
  }
}

/** The options, by control and part, that pages of an edition don't read; those of no edition have the name of the family. */
function unreadBy(edition, { controls, parts, unread }) {
  const without = unread.find(({ name }) => name === edition)?.sections ?? [];
  const ofOthers = (one) => one.edition && one.edition !== edition && !isUnread(one);
  const names = [...controls, ...parts].map(({ name, options }) => [
    name,
    options
      .filter((one) => ofOthers(one) || without.some((of) => of.name === name && of.options.includes(one)))
      .map((one) => one.name)
      .join(' '),
  ]);
  return Object.fromEntries(names.filter(([, list]) => list));
}

/**
 * Each option with its sentence as plain text, by control and by control and part, "datagrid column". So are the operations, "datagrid operation",
 * the rules, "default rule" and "check rule", the formats, "column format", and the members of records, "condition record". Beside them stand the words
 * that some options know, "datagrid words", and what some pages of the family don't read, "unread alternate".
 */
function sentencesOf(family) {
  const { name: own, controls, editions, parts, records, lists, unread } = family;
  const told = (entries) => Object.fromEntries(entries.flatMap(({ name, text }) => (text ? [[name, text.replace(/`/g, '')]] : [])));
  const all = [...controls, ...editions, ...parts, ...records.map((record) => ({ ...record, name: `${record.name} record` }))];
  const words = all.map(({ name, options }) => [
    `${name} words`,
    Object.fromEntries(options.flatMap((one) => (one.words.length ? [[one.name, one.words.join(' ')]] : []))),
  ]);
  return {
    ...Object.fromEntries(all.map(({ name, options }) => [name, told(options)])),
    ...Object.fromEntries(words.filter(([, known]) => Object.keys(known).length)),
    ...Object.fromEntries(controls.map(({ name, operations }) => [`${name} operation`, told(operations)])),
    'default rule': told(lists.Defaults),
    'check rule': told(lists.Checks),
    'column format': told(lists.Formats),
    ...Object.fromEntries(
      unread.length ? [own, ...unread.map(({ name }) => name)].map((edition) => [`unread ${edition}`, unreadBy(edition, family)]) : [],
    ),
  };
}

/** Writes what the types say now, or with `check` refuses files that say something else. */
export function writeReference({ check = false } = {}) {
  const read = readFamilies();
  const files = {
    [PAGE]: pageOf(read),
    ...Object.fromEntries(read.map((family) => [`${FOLDER}/${family.name}.json`, `${JSON.stringify(sentencesOf(family), null, 1)}\n`])),
  };
  for (const [file, content] of Object.entries(files)) {
    if (existsSync(file) && readFileSync(file, 'utf8') === content) continue;
    if (check) throw new Error(`${file} is not what stands in the types: npm run build writes it anew.`);
    writeFileSync(file, content);
  }
}

if (process.argv[1] === fileURLToPath(import.meta.url)) writeReference({ check: process.argv.includes('--check') });
