// What the pages of a family may say in their markup. The advice reads it: a further family brings a table of its own, and nothing else.
import type { Options } from '../../data/options';

/** Names, each with its sentence for authors. */
export type Sentences = Readonly<Record<string, string>>;

/** Names parted by blanks, as long as nothing is told of them. */
export const untold = (names: string): Sentences => Object.fromEntries(names.split(' ').flatMap((name) => (name ? [[name, '']] : [])));

/** What may be said of something: its options, and the words that some of them know, parted by blanks. */
export interface Known {
  options: Sentences;
  words?: Sentences;
  /** Further ones, which other pages of the same family read. */
  unread?: readonly string[];
}

export const together = (...all: (Known | undefined)[]): Known => ({
  options: Object.assign({}, ...all.map((one) => one?.options)),
  words: Object.assign({}, ...all.map((one) => one?.words)),
  unread: all.flatMap((one) => one?.unread ?? []),
});

type Sections = Record<string, Sentences>;

/** What a section of a family's sentences says; where the family has several kinds of pages, for those of one of them. */
export function knownOf(sentences: Sections, name: string, edition = ''): Known {
  const unread = sentences[`unread ${edition}`]?.[name]?.split(' ') ?? [];
  const options = Object.fromEntries(Object.entries(sentences[name]).filter(([option]) => !unread.includes(option)));
  return { options, words: sentences[`${name} words`], unread };
}

/** The controls among a family's sentences. What a push message says is for the server. */
export const ofControls = (sentences: Sections, edition?: string): Record<string, Known> =>
  Object.fromEntries(
    Object.keys(sentences).flatMap((name) => (/ |^msgpush$/i.test(name) ? [] : [[name, knownOf(sentences, name, edition)]])),
  );

/** A part of a control that has options of its own, such as a column. */
export interface Part {
  /** What finds it, in its control. */
  find: string;
  called: string;
  known: Known;
}

export interface Vocabulary {
  /** What marker classes begin with, and the attribute with the options. */
  marker: string;
  attribute: string;
  read(element: Element): Options;
  /** Whether an option stands in what controls do without, since it never ends. */
  leavesOut?(element: Element, option: string): boolean;
  /** Each control by its name behind the marker. */
  controls: Record<string, Known>;
  /** What any control may carry. */
  any: Known;
  /** A member of the lists of conditions. */
  condition?: Known;
  parts: Record<string, Part>;
  /** Where an option of a field belongs that stands at its control and not at its label, or the other way round. */
  placeOf?(name: string, element: Element): string | undefined;
  /** Elements that others look after. */
  except?: string;
  /** Handlers whose name may stand in quotes. */
  named?: readonly string[];
  /** How functions are written that authors may name in quotes by mistake. */
  functions?: Readonly<Record<string, string>>;
  /** Options that lead to another element, each with the controls of which one must be there. */
  links: Record<string, string>;
  /** What such an option names, whether that is or has what is sought there, and how it would be named. */
  find(name: string): Element | null;
  fits(found: Element, sought: string): boolean;
  nameOf(element: Element): string;
  /** What a lookup says of its source: without these it has no value to store, or none to show. */
  needs: readonly string[];
  /** Options that name a field of the control's own rows. */
  fields: RegExp;
  /** What else can be wrong with a control. */
  checks?: Record<string, (element: Element, where: string, options: Options) => void>;
}

/** Pages whose controls name each other by id. */
export const byId: Pick<Vocabulary, 'find' | 'fits' | 'nameOf'> = {
  find: (name) => document.getElementById(name),
  fits: (found, sought) => found.matches(sought),
  nameOf: ({ id }) => id,
};
