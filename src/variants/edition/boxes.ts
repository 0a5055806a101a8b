// One text in several boxes: the edition always joins them with a comma.
import $ from 'jquery';
import '../../controls/multiinput';
import { setCondition, spreadValue } from '../../data/fields/list';
import type { WhereItem } from '../../data/records';

Object.assign($.fn.multiinput.defaults, {
  label: () => ' , ',
  /** Without the empty boxes at the end. */
  join(values) {
    const filled = values.reduce((last, value, i) => (value ? i : last), 0);
    return values.slice(0, filled + 1).join(',');
  },
  split: (value, _options, boxes) => spreadValue(value, ',', boxes),
} satisfies typeof $.fn.multiinput.defaults);

const operations = {
  createMultiInput: (set: JQuery, given?: object): void => set.multiinput('init', given),
  /** Kept for page scripts: boxes have no list that a condition could narrow. */
  setWhere(set: JQuery, where?: WhereItem[] | string): void {
    for (const element of set.get()) setCondition($(element).multiinput('options') as object, where);
  },
};
Object.assign($.fn.multiinput.methods, operations);

type Operations = typeof operations;
declare module '../../controls/multiinput' {
  interface MultiinputOptions {
    /** Nothing reads it: boxes have no list that a condition could narrow. */
    whereStr?: string | null;
    /** Nothing reads it: boxes have no list that a condition could narrow. */
    whereItems?: WhereItem[] | null;
  }
}
declare global {
  interface MultiinputOps extends Operations {}
}
