// What the pages of a family may say in their markup. The advice reads it: a further family brings a table of its own, and nothing else.
import type { Options } from '../../data/options';

/** Names, each with its sentence for authors. */
export type Sentences = Readonly<Record<string, string>>;

/** Names parted by blanks, as long as nothing is told of them. */
export const untold = (names: string): Sentences => Object.fromEntries(names.split(' ').flatMap((name) => (name ? [[name, '']] : [])));

/** The controls among a family's sentences. What a push message says is for the server. */
export const ofControls = (sentences: Record<string, Sentences>): Record<string, Sentences> =>
  Object.fromEntries(Object.entries(sentences).filter(([name]) => !/ |^msgpush$/i.test(name)));

/** A part of a control that has options of its own, such as a column. */
export interface Part {
  /** What finds it, in its control. */
  find: string;
  called: string;
  options: Sentences;
}

export interface Vocabulary {
  /** What marker classes begin with, and the attribute with the options. */
  marker: string;
  attribute: string;
  read(element: Element): Options;
  /** The options of each control, by its name behind the marker. */
  controls: Record<string, Sentences>;
  /** What any control may carry. */
  any: Sentences;
  parts: Record<string, Part>;
  /** Elements that others look after. */
  except?: string;
  /** Handlers whose name may stand in quotes. */
  named?: readonly string[];
  /** Options that lead to another element, each with the controls of which one must be there. */
  links: Record<string, string>;
  /** What such an option names, whether that is or has what is sought there, and how it would be named. */
  find(name: string): Element | null;
  fits(found: Element, sought: string): boolean;
  nameOf(element: Element): string;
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
