// The reference as a page of text: a chapter for each family of pages, with tables of what authors may write and call.
import { readFileSync } from 'node:fs';

const START = `# Controls

What pages may say in their markup, and what their scripts may call. \`npm run build\` makes this page from the types of the controls.`;

const code = (text) => `\`${text}\``;
const called = ({ name, given }) => code(given ? `${name}(${given.join(', ')})` : name);
/** A table's cell stands in one line. */
const cell = (text) => text.replace(/\s+/g, ' ').replace(/\|/g, '\\|');
const paragraph = (text) => (text ? ['', text] : []);
const table = (head, entries, told) => {
  const lines = entries.map((entry) => `| ${called(entry)} | ${cell(told(entry))} |`);
  return lines.length ? ['', `| ${head} | |`, '|---|---|', ...lines] : [];
};
const sentence = ({ text }) => text;

const optionLines = (options) => {
  const own = options.filter(({ edition }) => !edition);
  return [
    ...table(
      'option',
      own.filter(({ given }) => !given),
      ({ kind, text }) => `*${kind}.* ${text}`,
    ),
    ...table(
      'event',
      own.filter(({ given }) => given),
      sentence,
    ),
  ];
};

/** Operations whose name and arguments tell all stand in one line. */
function operationLines(operations) {
  const own = operations.filter(({ edition }) => !edition);
  const others = own.filter(({ text }) => !text).map(called);
  const told = own.filter(sentence);
  const line = others.length ? ['', `${told.length ? 'Further operations' : 'Operations'}: ${others.join(', ')}.`] : [];
  return [...table('operation', told, sentence), ...line];
}

const partLines = ({ name, text, options }) => ['', `**${name}**: ${text}`, ...optionLines(options)];

const controlLines = ({ name, text, options, operations }, parts) => [
  '',
  `### ${name}`,
  ...paragraph(text),
  ...optionLines(options),
  ...parts.filter((part) => part.name.startsWith(`${name} `)).flatMap(partLines),
  ...operationLines(operations),
];

const HEADS = { Helpers: 'Helpers', Defaults: 'Rules for default values', Checks: 'Rules for checks', Formats: 'Formats' };

function chapter({ title, sample, intro, controls, parts, records, lists }) {
  return [
    '',
    `## ${title}`,
    ...paragraph(intro.Controls),
    ...(sample ? ['', '```html', readFileSync(sample, 'utf8').trim(), '```'] : []),
    ...controls.flatMap((control) => controlLines(control, parts)),
    ...(records.length ? ['', '### Records', ...paragraph(intro.Records), ...records.flatMap(partLines)] : []),
    ...Object.entries(HEADS).flatMap(([section, head]) => {
      const lines = table('name', lists[section], sentence);
      return lines.length ? ['', `### ${head}`, ...paragraph(intro[section]), ...lines] : [];
    }),
  ];
}

export const pageOf = (families) => [START, ...families.flatMap(chapter), ''].join('\n');
