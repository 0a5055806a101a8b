// How a label looks: on the designer's canvas and in print.
import { fontRules } from '../properties/font';
import type { PropertyValues } from '../properties/rows';
import { asText } from '../values';

/** The rules of a style sheet for what it says; an empty one is none. Nothing in them fetches anything, whatever a report has for its colours. */
export const lookOf = ({ font, color, background, align }: PropertyValues): Record<string, string> => ({
  ...fontRules(font),
  color: asText(color),
  'background-color': asText(background),
  'text-align': asText(align),
});
