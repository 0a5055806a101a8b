// What a page lacks: its markup can be read, but nothing comes of it.
import type { Options } from '../../data/options';
import { classesOf, lacks, mayName, written } from './markup';
import { idOf, tell } from './tell';
import type { Vocabulary } from './vocabulary';

/** Whether a script of the page does something by this word. */
export const scriptsSay = (word: string): boolean =>
  !!word && [...document.scripts].some(({ text }) => new RegExp(`(?<![\\w-])${word}(?![\\w-])`).test(text));

/** How the controls of a family hang together. */
export interface Ties {
  /** Whether the user can add, change or delete rows in a grid, and whether a button saves them. */
  changes(grid: Element, options: Options): boolean;
  saves(grid: Element, options: Options): boolean;
  /** Whether a form is out of sight until something opens it. */
  isHidden(form: Element): boolean;
  /** Whether a button of a form saves its record. */
  hasSubmit(form: Element, options: Options): boolean;
}

const OPENERS = ['editForm', 'queryObj'];

/** Grids and forms that name each other by id, and what they need for it. */
export function checkTies(words: Vocabulary, ties: Ties): void {
  const all = [...document.querySelectorAll(`[class*="${words.marker}"]`)].filter((one) => !words.except || !one.matches(words.except));
  const named = new Map(all.flatMap((one) => OPENERS.map((option) => [`${written(words, one)[option] ?? ''}`, option])));
  const sentences = words.controls.datagrid.options;

  for (const form of document.querySelectorAll(classesOf(words, 'form'))) {
    const options = written(words, form);
    const where = `form ${idOf(form)}`;
    const opener = named.get(form.id);
    const isNamed = opener || all.some((one) => mayName(words, one, form.id));
    if (!isNamed && ties.isHidden(form) && !scriptsSay(form.id))
      tell(where, `nothing opens it. A grid that does names it: editForm:'${form.id}', or queryObj:'${form.id}' for a search`);
    if (opener !== 'editForm') continue;
    if (lacks(words, form, 'remoteName')) tell(where, `without a remoteName nothing is saved. ${words.controls.form.options.remoteName}`);
    else if (options.remoteName && !ties.hasSubmit(form, options) && !scriptsSay('submit'))
      tell(where, 'it has no button that saves, one with the class "form-submit"');
  }

  for (const grid of document.querySelectorAll(classesOf(words, 'datagrid'))) {
    const options = written(words, grid);
    if (!options.remoteName || options.parentObject) continue;
    const where = `datagrid ${idOf(grid)}`;
    const form = grid.closest(classesOf(words, 'form'));
    if (form && written(words, form).remoteName)
      tell(
        where,
        `it stands in a form, and shows the details of its record only with parentObject:'${form.id}'. ${sentences.parentObject}`,
      );
    else if (!options.autoApply && ties.changes(grid, options) && !ties.saves(grid, options) && !scriptsSay('submit'))
      tell(where, `what is changed here waits for a save, and this page has no button for that. ${sentences.autoApply}`);
  }
}
