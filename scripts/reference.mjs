// What page authors may write, read from the types in src/reference/: docs/controls.md, and for each family of pages a table of sentences for
// the browser's console and the designers. `node scripts/reference.mjs --check` refuses files that are not what stands in the types.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { API } from 'typescript/sync';

const FOLDER = 'src/reference';
const REFERENCE = 'docs/controls.md';
const CALL = 0;

const api = new API();
const { checker, program } = api.createSnapshot({ openProjects: ['tsconfig.json'] }).getProjects()[0];
const faults = [];

const plain = (text) => text.replace(/\s+/g, ' ').trim();
const sentenceOf = (symbol) => plain(symbol.getDocumentationComment(checker));
const tagsOf = (symbol) => symbol.getJsDocTags(checker).map(({ name }) => name);
const typeOf = (symbol) => checker.getNonNullableType(checker.getTypeOfSymbol(symbol));
/** What a type says of its members, in the order of its file; what is marked as internal is no author's business. */
const membersOf = (type) =>
  checker.getPropertiesOfType(type).filter((member) => !member.name.startsWith('__') && !tagsOf(member).includes('internal'));

/** The names of what a function is given, also of one whose type stands as `Handler<[index: number, row: Row]>`. */
function givenTo(type) {
  const [signature] = checker.getSignaturesOfType(type, CALL);
  if (!signature) return undefined;
  const listed = /^\w+<.*?\[(.*)\].*>$/.exec(checker.typeToString(type))?.[1];
  if (listed === undefined) return signature.getParameters().map(({ name }) => name);
  return [...listed.replace(/<[^<>]*>|\{[^{}]*\}/g, '').matchAll(/(\w+)\??:/g)].map(([, name]) => name);
}

/** The kind of value in a few words; a record has too many to show. */
function kindOf(type) {
  const text = checker
    .typeToString(type)
    .replace(/ \| \(string & \{\}\)/g, '')
    .replace(/"/g, "'");
  if (/^(string|number|boolean|'.*')( \| (string|number|boolean|'[^']*'))*$/.test(text)) return text.replace(/\bstring\b/g, 'text');
  return /\[\]$/.test(text) ? 'list' : 'record';
}

/** Each option with its sentence; a missing one is a fault of whoever has added the option. */
function optionsOf(control, type) {
  return membersOf(type).map((option) => {
    const text = sentenceOf(option);
    if (!text) faults.push(`the option ${option.name} of ${control}`);
    const given = givenTo(typeOf(option));
    return { name: option.name, text, given, kind: given ? '' : kindOf(typeOf(option)) };
  });
}

/** The first thing that an operation is given is the set of elements. */
function operationsOf(type) {
  return membersOf(type).map((operation) => {
    const given = (givenTo(typeOf(operation)) ?? []).filter((name) => name !== 'this').slice(1);
    return { name: operation.name, text: sentenceOf(operation), given };
  });
}

function familyOf(name) {
  const module = checker.getSymbolOfNode(program.getSourceFile(`${FOLDER}/${name}.ts`));
  const sections = Object.fromEntries(checker.getExportsOfModule(module).map((one) => [one.name, one]));
  const entries = (section) => (sections[section] ? membersOf(checker.getDeclaredTypeOfSymbol(sections[section])) : []);
  const part = (told, member) => typeOf(checker.getPropertyOfType(typeOf(told), member));
  const listed = (symbol) => ({ name: symbol.name, text: sentenceOf(symbol) });
  return {
    name,
    intro: Object.fromEntries(Object.entries(sections).map(([section, symbol]) => [section, sentenceOf(symbol)])),
    controls: entries('Controls').map((told) => ({
      ...listed(told),
      options: optionsOf(told.name, part(told, 'options')),
      operations: operationsOf(part(told, 'operations')),
    })),
    parts: entries('Parts').map((told) => ({ ...listed(told), options: optionsOf(told.name, typeOf(told)) })),
    ...Object.fromEntries(
      ['Helpers', 'Defaults', 'Checks', 'Formats'].map((section) => [
        section,
        entries(section).map((one) => ({ ...listed(one), given: givenTo(typeOf(one)) })),
      ]),
    ),
  };
}

const cell = (text) => text.replace(/\|/g, '\\|');
const code = (text) => `\`${text}\``;
const called = ({ name, given }) => code(given ? `${name}(${given.join(', ')})` : name);
const rows = (entries) => entries.map((entry) => `| ${called(entry)} | ${cell(entry.text)} |`);
const table = (head, lines) => (lines.length ? ['', `| ${head} | |`, '|---|---|', ...lines] : []);

/** Operations whose name and arguments tell all stand in one line. */
function operationLines(operations) {
  const told = operations.filter(({ text }) => text);
  const others = operations.filter(({ text }) => !text);
  const line = others.length ? ['', `${told.length ? 'Further operations' : 'Operations'}: ${others.map(called).join(', ')}.`] : [];
  return [...table('operation', rows(told)), ...line];
}

const optionLines = (options) => [
  ...table(
    'option',
    options.filter(({ given }) => !given).map(({ name, kind, text }) => `| ${code(name)} | ${cell(`*${kind}.* ${text}`)} |`),
  ),
  ...table('event', rows(options.filter(({ given }) => given))),
];

const HEADS = { Helpers: 'Helpers', Defaults: 'Rules for default values', Checks: 'Rules for checks', Formats: 'Formats' };

function chapter({ intro, controls, parts, name, ...lists }, title) {
  const example = `${FOLDER}/${name}.html`;
  return [
    `## ${title}`,
    '',
    intro.Controls,
    ...(existsSync(example) ? ['', '```html', readFileSync(example, 'utf8').trim(), '```'] : []),
    ...controls.flatMap((control) => [
      '',
      `### ${control.name}`,
      '',
      control.text,
      ...optionLines(control.options),
      ...parts
        .filter((one) => one.name.startsWith(`${control.name} `))
        .flatMap((one) => ['', `**${one.name.split(' ')[1]}**: ${one.text}`, ...optionLines(one.options)]),
      ...operationLines(control.operations),
    ]),
    ...Object.entries(HEADS).flatMap(([section, head]) =>
      lists[section].length ? ['', `### ${head}`, '', intro[section], ...table('name', rows(lists[section]))] : [],
    ),
  ];
}

/** By control, and by control and part: each option with its sentence. */
const sentencesOf = ({ controls, parts }) =>
  Object.fromEntries(
    [...controls, ...parts].map(({ name, options }) => [name, Object.fromEntries(options.map((one) => [one.name, one.text]))]),
  );

const FAMILIES = { app: "The app's pages", phone: 'Pages made for phones alone', desk: 'Pages for people at a desk' };
const families = Object.keys(FAMILIES)
  .filter((name) => existsSync(`${FOLDER}/${name}.ts`))
  .map(familyOf);
if (faults.length) throw new Error(`Page authors need a sentence, as a comment above it, for\n  ${[...new Set(faults)].join('\n  ')}`);

const text = [
  '# Controls',
  '',
  'What pages may say, and what their scripts may call. This page is made from the types by `npm run build`.',
  ...families.flatMap((family) => ['', ...chapter(family, FAMILIES[family.name])]),
  '',
].join('\n');
const files = {
  [REFERENCE]: text,
  ...Object.fromEntries(families.map((family) => [`${FOLDER}/${family.name}.json`, `${JSON.stringify(sentencesOf(family), null, 1)}\n`])),
};
for (const [file, content] of Object.entries(files)) {
  if (existsSync(file) && readFileSync(file, 'utf8') === content) continue;
  if (process.argv.includes('--check')) throw new Error(`${file} is not what stands in the types: npm run build writes it anew.`);
  writeFileSync(file, content);
}
