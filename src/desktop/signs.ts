// What nobody has saved shows at each moment: changed fields, cells and rows are marked, and the buttons that save them light up.
import $ from 'jquery';
import { hasChanged } from '../data/recordform/filled';
import { asText } from '../data/values';
import type { ButtonOptions } from '../kit/desktop/button';
import { optionsOf } from '../kit/desktop/control';
import { fieldsOf } from '../kit/desktop/fields/form';
import { cellsAt, found, linesOf } from '../kit/desktop/grid/grid';
import { marked } from '../kit/desktop/names';
import { lookAfter } from '../kit/moments';
import { typingIn } from '../kit/typing';
import { isUnsaved } from './form/closing';
import { type Form, formsOf } from './form/form';
import { editedIn, formOf, type Grid, gridsOf, withDetails } from './grid/grid';
import { showOffers } from './grid/offers';
import { enteredIn, holdsUnsaved } from './grid/unsaved';

const savingIn = (toolbar: unknown): Element[] =>
  found(toolbar)
    .find(marked('linkbutton'))
    .get()
    .filter((button) => ['submit', 'apply'].includes(`${optionsOf<ButtonOptions>(button, 'linkbutton')?.onclick}`));

type Marked = (Element | undefined)[];

/** New rows are marked as a whole, and so is the record that the form beside the list holds. */
function unsavedIn(grid: Grid): Marked {
  const { set, edit, options } = grid;
  const { insertedRows = [], updatedRows = [] } = options;
  const entered = enteredIn(grid);
  const cells = updatedRows.flatMap((row) => {
    const stored = set.originals.get(row) ?? row;
    const changed = Object.keys(row).filter((field) => asText(row[field]) !== asText(stored[field]));
    return changed.flatMap((field) => cellsAt(grid, set.indexOf(row), field));
  });
  const rows = [...insertedRows, ...updatedRows].filter((row) => !edit?.isNew || row !== edit.row);
  if (edit && entered.length) rows.push(edit.row);
  const opened = formsOf(formOf(grid)).some(isUnsaved) && editedIn(grid);
  if (opened) rows.push(opened);
  return [
    ...cells,
    ...entered.map(({ cell }) => cell),
    ...rows.flatMap((row) => linesOf(grid, set.indexOf(row))),
    ...(withDetails(grid).some(holdsUnsaved) ? savingIn(options.toolbar) : []),
  ];
}

function unsavedOf({ set, options }: Form): Marked {
  const shown = fieldsOf(set).filter((field) => typingIn($(field.element).next()) || hasChanged(field.element, field));
  return [...shown.map(({ element }) => element.nextElementSibling ?? undefined), ...savingIn(options.toolbar)];
}

/** The cells that are named where it says why their row could not be stored. */
const namedIn = ({ parts }: Grid): Marked =>
  parts.flatMap(({ table, columns }) =>
    [...table.querySelectorAll<HTMLTableRowElement>('.is-unstored')].flatMap(({ title, cells }) => {
      const words = title.split(/\W+/);
      return [...cells].filter((_, i) => words.includes(columns[i].field));
    }),
  );

const marks = new Map<string, ReadonlySet<Element | undefined>>();

/** Others use the same signs for what is theirs, such as the main page for its tabs. */
function mark(sign: string, wanted: Marked): void {
  const now = new Set(wanted);
  for (const one of marks.get(sign) ?? []) if (!now.has(one)) one?.classList.remove(sign);
  for (const one of now) one?.classList.add(sign);
  marks.set(sign, now);
}

const grids = (): Grid[] => gridsOf($(marked('datagrid')));
const showAllOffers = (): void => grids().forEach(showOffers);

function look(): void {
  showAllOffers();
  const forms = formsOf($(marked('form'))).filter((form) => form.options.remoteName && isUnsaved(form));
  mark('is-unsaved', [...grids().flatMap(unsavedIn), ...forms.flatMap(unsavedOf)]);
  mark('is-named', grids().flatMap(namedIn));
}

export function showSigns(): void {
  // A press counts by what is there when it comes, however fast it follows the last one.
  document.addEventListener('click', showAllOffers, true);
  lookAfter(window, look);
}
