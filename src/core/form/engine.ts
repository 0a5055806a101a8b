// The operations of forms, in tables that a family spreads or leaves out.
import { readRow } from '../../data/recordform/record';
import type { Row, SavedSet } from '../../data/records';
import { optionsOf } from '../../kit/control/registry';
import { linkedTo } from '../links';
import { validate } from './checks';
import { leave } from './dialog';
import { fieldsOf } from './fields';
import { each, formOf, tell, type Work } from './form';
import { clearMessages } from './messages';
import type { FormPart, FormProfile } from './model';
import { takeNews } from './news';
import { query } from './query';
import { unlock } from './saving';
import { defaultsOf, empty, open, showRow, startDetails } from './showing';
import { startForm } from './start';
import { setStatus } from './status';
import type { FormDefaults, FormOptions, Status } from './types';
import './unsaved';

/**
 * The wrapped work gives nothing back, so the set itself is returned and a call such as `clear`
 * can stand in the middle of a jQuery chain.
 */
const chained =
  <Given extends unknown[]>(work: (set: JQuery, ...given: Given) => void) =>
  (set: JQuery, ...given: Given): JQuery => {
    work(set, ...given);
    return set;
  };

export const formOperations = (profile: FormProfile) => {
  /** An element whose form has not started has fields all the same. */
  const partsOf = (set: JQuery): FormPart[] =>
    set.get().map((element) => formOf(element) ?? { element, set: set.filter(element), options: {}, profile });
  // Its work also runs for elements whose form has not started. Their part has empty `options` and
  // no record, so whatever is wrapped here may rely only on what `FormPart` promises.
  const eachPart =
    <Given extends unknown[]>(work: Work<FormPart, Given>) =>
    (set: JQuery, ...given: Given): void => {
      for (const part of partsOf(set)) work(part, ...given);
    };
  return {
    options: (set: JQuery) => optionsOf<FormOptions>(set, profile.type),
    init: startForm(profile),
    open: each(open),
    clear: chained(eachPart(empty)),
    loadRow: chained(eachPart(showRow)),
    loadDetail: chained(each(startDetails)),
    // Reads without an argument and writes with one. Only `undefined` counts as missing; reading
    // gives the status itself and writing gives the set.
    status(set: JQuery, status?: Status) {
      if (status === undefined) return optionsOf<FormOptions>(set, profile.type).status;
      each(setStatus)(set, status);
      return set;
    },
    // Reads the first element alone, however many the set holds; an empty set hands `readRow` an
    // empty list.
    getRow: (set: JQuery) => readRow(partsOf(set.first()).flatMap(fieldsOf)),
    resetValidate: eachPart(clearMessages),
    // `every` stops at the first part with a complaint, so a second form in the set is neither
    // checked nor marked until the first one passes. An empty set is valid.
    validate: (set: JQuery) => partsOf(set).every(validate),
    // The link is written on the other side: a grid with `editForm:'df'` belongs to the form whose
    // id is "df". The two operations below differ only in the option that they compare.
    getViewGrid: (set: JQuery) => linkedTo(set.attr('id'), 'datagrid', 'editForm'),
    getQueryGrid: (set: JQuery) => linkedTo(set.attr('id'), 'datagrid', 'queryObj'),
    getDetailGrid: (set: JQuery) => linkedTo(set.attr('id'), 'datagrid', 'parentObject'),
    // Each part adds to the row that the part before it returned, starting from `values`; without
    // parts `values` comes back as it is.
    getDefaultValues: (set: JQuery, values: Row = {}) => partsOf(set).reduce((row, part) => defaultsOf(part, row), values),
    submit: each(({ record }, then?: (saved: SavedSet[]) => void) => record.submit(then)),
    close: each((form) => {
      // The form is left first, so `onCancel` runs when the record has been given up and a form
      // that is no dialog shows its opened row again.
      leave(form);
      tell(form, 'onCancel');
    }),
    removeLock: each(unlock),
    takeNews: each((form, changed: readonly Row[]) => {
      // `includes` compares objects, not contents: a row with equal values that is another object
      // is no news for this form.
      if (changed.includes(form.record.opened)) takeNews(form, form.record.opened);
    }),
    query: eachPart(query),
  };
};

/** Lists that open the form, and reports that it searches. */
export const viewOperations = {
  getViewList: (set: JQuery) => linkedTo(set.attr('id'), 'datalist', 'editForm'),
  getQueryReport: (set: JQuery) => linkedTo(set.attr('id'), 'reportviewer', 'queryObj'),
};

/** What page scripts may change of a form type. */
export const formDefaults = ({ fieldTypes, steps }: FormProfile): FormDefaults => ({ fieldTypes, steps: Object.keys(steps) });
