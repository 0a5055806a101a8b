// The checks that a field can ask for by a rule text, such as length[2,10]. Families and pages add their own to the table.
import { sharedValidation, type ValidationRules, validate } from '../../../data/rules/validation';

const { email, url, length } = sharedValidation(() => undefined);

export const rules: ValidationRules = { email, url, length };

/** What is wrong with a value, or an empty text. An empty value passes: whether there must be one is another question. */
export const check = (rule: string | undefined, value: unknown): string => {
  const report = (error: unknown): void => console.error(`validation ${rule}: ${error instanceof Error ? error.message : error}`, error);
  return validate({ rules, onEmpty: [], report }, rule, value);
};
