// Reads a page's markup as its author would on a second look: misspelt controls and options, and functions and elements that the page lacks.
// It changes nothing and comes after the page has started.
import { meant } from '../../data/meant';
import type { Options } from '../../data/options';
import { guard } from '../../kit/control/faults';
import { checkSource } from './sources';
import { idOf, tell, whatExists } from './tell';
import { type Known, together, type Vocabulary } from './vocabulary';

const HANDLER = /^on(?!Text|Value)[A-Z]|^formatter$|^rowStyler$/;

/** What the markup says; an unreadable text is reported by the control. */
export function written({ read }: Vocabulary, element: Element): Options {
  try {
    return read(element);
  } catch {
    return {};
  }
}

/** Whether a control lacks an option. Of a text that can't be read nobody knows: that is told once, by the control or here. */
export function lacks(words: Vocabulary, element: Element, option: string): boolean {
  const options = guard(controlsOf(words, element).join(', '), element, () => words.read(element), undefined);
  return !!options && !options[option] && !words.leavesOut?.(element, option);
}

/** Whether a text names an element, `behind` some options; also where it can't be read, as when the quote after the name is missing. */
export const mayName = ({ attribute }: Vocabulary, element: Element, name: string, behind = ''): boolean =>
  new RegExp(`${behind}'${name.replace(/\W/g, '\\$&')}(?=[',]|\\s*$)`).test(element.getAttribute(attribute) ?? '');

/** A page may keep settings of its own among the options: then its script takes them from there. */
function isOwn(name: string): boolean {
  const own = name.replace(/\W/g, '\\$&');
  const taken = new RegExp(`(\\)|options)\\.${own}\\b(?!\\s*\\()|\\{[^{}]*\\b${own}\\b[^{}]*\\}\\s*=`, 'i');
  return [...document.scripts].some(({ text }) => taken.test(text));
}

/** An option that is left empty names nothing. */
const isEmpty = ({ attribute }: Vocabulary, element: Element, name: string): boolean =>
  new RegExp(`\\b${name}\\s*:\\s*(,|$)`).test(element.getAttribute(attribute) ?? '');

export const classesOf = ({ marker }: Vocabulary, controls: string): string =>
  controls
    .split(' ')
    .filter(Boolean)
    .map((name) => `.${marker}${name}`)
    .join(', ');

function checkLink(words: Vocabulary, where: string, option: string, value: string): void {
  const sought = classesOf(words, words.links[option]) || '*';
  const found = words.find(value);
  const is = `${option} is "${value}"`;
  if (found && !words.fits(found, sought))
    tell(where, `${is}, where there is no element of the class "${sought.slice(1).replace(', .', '" or "')}"`);
  if (found) return;
  const names = sought === '*' ? [] : [...document.querySelectorAll(sought)].map(words.nameOf).filter(Boolean);
  tell(where, `${is}, and this page has no such element${whatExists(value, [...new Set(names)])}`);
}

/** Whoever reads an option that knows one word alone takes all others for none: there only what is nearly that word is a slip. */
function checkWord(where: string, option: string, value: unknown, known: readonly string[], told = ''): void {
  if (typeof value !== 'string' || !value || value === 'none' || known.includes(value)) return;
  const near = meant(value, known);
  if (!near && known.length === 1) return;
  const isTold = known.every((word) => told.includes(`"${word}"`));
  const instead = near ? `; did you mean "${near}"?` : isTold ? '.' : `; there is "${known.join('", "')}".`;
  tell(where, `${option} is "${value}", which nothing knows${instead} ${told}`.trim());
}

/** Whoever waits for its answer waits for ever: a grid stays empty, a form is never saved. */
const isSilent = (handler: unknown, told = ''): boolean =>
  typeof handler === 'function' &&
  told.includes('Only true as its answer') &&
  !/\breturn\b(?!\s*[;}])|=>\s*[^\s{]|\[native code/.test(`${handler}`);

const isRecord = (value: unknown): value is Options => typeof value === 'object' && value !== null;

export const misplaced = (name: string, place: string): string =>
  `the option "${name}" is read by nothing here; it stands at the field's ${place}`;

export function checkOptions(words: Vocabulary, element: Element, where: string, own: Known, options = written(words, element)): void {
  const { options: known, words: texts = {}, unread = [] } = together(words.any, own);
  const isRead = (name: string): boolean => name in own.options || (name in known && !unread.includes(name));
  checkSource(words, element, where, options, own);
  for (const [name, value] of Object.entries(options)) {
    if (texts[name]) checkWord(where, name, value, texts[name].split(' '), known[name]);
    if (name === 'whereItems' && words.condition && Array.isArray(value))
      for (const one of value.filter(isRecord)) checkOptions(words, element, `${where} condition "${one.field}"`, words.condition, one);
    if (!isRead(name) && !isOwn(name)) {
      const here = unread.includes(name) ? ' on these pages' : '';
      const place = words.placeOf?.(name, element);
      tell(
        where,
        place ? misplaced(name, place) : `the option "${name}" is read by nothing${here}${whatExists(name, Object.keys(known), known)}`,
      );
    }
    if (HANDLER.test(name) && value === undefined && !isEmpty(words, element, name))
      tell(where, `${name} names something that does not exist`);
    if (HANDLER.test(name) && value && typeof value === 'string' && !words.named?.includes(name))
      tell(where, `${name} is the text "${value}"; ${words.functions?.[value] ?? "a function's name stands"} without quotes`);
    if (isSilent(value, known[name])) tell(where, `the function of ${name} never answers. ${known[name]}`);
    // Browsers know an element by its id, so a text without quotes can be one.
    if (value instanceof Element) tell(where, `${name} names the element ${idOf(value)} itself; texts stand in single quotes`);
    else if (name in words.links && value) checkLink(words, where, name, `${value}`);
    if (/^(true|false)$/.test(`${value}`) && typeof value === 'string' && !/(value|text)$/i.test(name))
      tell(where, `${name} is the text "${value}", which counts as true; true and false stand without quotes`);
  }
}

/** The controls that an element is by its classes. */
const controlsOf = ({ marker }: Vocabulary, { classList }: Element): string[] =>
  [...classList].filter((name) => name.startsWith(marker)).map((name) => name.slice(marker.length));

/** A part that belongs to no control: what stands around it lacks its class. */
function checkHomes(words: Vocabulary): void {
  for (const [control, { find, called }] of Object.entries(words.parts)) {
    const home = classesOf(words, control);
    for (const part of document.querySelectorAll(find))
      if (!part.closest(home))
        tell(
          idOf(part.parentElement),
          `there is a ${called} that belongs to nothing: the ${control} around it lacks the class "${home.slice(1)}"`,
        );
  }
}

const ATTRIBUTES = ['data-options', 'tarnic-options'];

/** Other families write their options into another attribute. */
function checkAttributes({ marker, attribute }: Vocabulary): void {
  const [other] = ATTRIBUTES.filter((name) => name !== attribute);
  for (const element of document.querySelectorAll(`[${other}]:not([${attribute}])`))
    if (element.closest(`[class*="${marker}"]`))
      tell(`${element.localName} ${idOf(element)}`, `nothing reads its ${other} here; the options stand in ${attribute}`);
}

const MARKERS = ['bootstrap-', 'semantic-', 'desktop-', 'tarn-'];

/** So have other families their marker classes, and controls that this one lacks. */
function checkMarkers({ marker, controls, except }: Vocabulary): void {
  const others = MARKERS.filter((one) => one !== marker);
  for (const element of document.querySelectorAll(others.map((one) => `[class*="${one}"]:not([class*="${marker}"])`).join(', '))) {
    if (except && element.matches(except)) continue;
    for (const word of element.classList) {
      const name = word.slice(others.find((one) => word.startsWith(one))?.length ?? word.length);
      const instead = name in controls ? `; it is "${marker}${name}"` : ', and these pages have no such control';
      const isControl = name in controls || ATTRIBUTES.some((one) => element.hasAttribute(one));
      if (name && isControl) tell(`${element.localName} ${idOf(element)}`, `nothing reads its class "${word}" here${instead}`);
    }
  }
}

/** Labels, links and scripts find only the first element of an id. */
function checkIds(): void {
  const seen = new Set<string>();
  for (const { id } of document.querySelectorAll('[id]')) {
    if (id && seen.has(id)) tell(`#${id}`, 'two elements have this id; whoever names it finds only the first');
    seen.add(id);
  }
  for (const { htmlFor, textContent } of document.querySelectorAll<HTMLLabelElement>('label[for]')) {
    const near = meant(htmlFor, [...seen]);
    if (near)
      tell(`the label "${textContent?.trim()}"`, `it is for "${htmlFor}", and this page has no such element; did you mean "${near}"?`);
  }
}

const nameIn = ({ field, queryField }: Options): unknown => field ?? queryField;

/** One element may be several controls, and a part of another one; where one of them is not listed, its options are not known. */
export function checkMarkup(words: Vocabulary): void {
  const { controls, except, checks } = words;
  const marked = [...document.querySelectorAll(`[class*="${words.marker}"]`)].filter((one) => !except || !one.matches(except));
  const parts = new Map<Element, { where: string; known: Known }>();
  for (const element of marked) {
    for (const name of controlsOf(words, element)) {
      const { find, called, known } = words.parts[name] ?? {};
      for (const part of find ? element.querySelectorAll(find) : [])
        parts.set(part, { where: `${name} ${idOf(element)} ${called} "${nameIn(written(words, part)) ?? idOf(part)}"`, known });
    }
  }
  for (const element of marked) {
    const names = controlsOf(words, element);
    const where = `${names.join(', ')} ${idOf(element)}`;
    const options = written(words, element);
    for (const name of names) {
      const near = meant(name, Object.keys(controls));
      if (near) tell(where, `there is no control "${name}"; did you mean "${near}"?`);
      checks?.[name]?.(element, where, options);
    }
    const known = together(...names.map((name) => controls[name]), parts.get(element)?.known);
    parts.delete(element);
    if (names.length && names.every((name) => name in controls)) checkOptions(words, element, where, known, options);
  }
  for (const [part, { where, known }] of parts) checkOptions(words, part, where, known);
  checkHomes(words);
  checkIds();
  checkAttributes(words);
  checkMarkers(words);
}
