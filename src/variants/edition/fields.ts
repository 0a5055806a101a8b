// Where the edition's fields differ from those of the app's own pages: names of options, and what a script hears.
import $ from 'jquery';
import { lockInput } from '../../core/inputButton';
import { allHold } from '../../data/conditions';
import { contextOf, guard, replace } from '../../kit/control/registry';
import { conditionOf } from './conditions';

interface ColumnMatch {
  sourceFieldName: string;
  targetFieldName: string;
  sourceMethod?: string;
}

Object.assign($.fn.refval.defaults, {
  valueCls: 'col-xs-6',
  textCls: 'col-xs-6',
  // In a list of conditions one alternative makes alternatives of all.
  narrow: (field, whereStr, whereItems) => ({
    whereStr: allHold(whereStr, conditionOf({ whereItems: field.refval('getWhereItems') }), conditionOf({ whereItems })),
  }),
  conditionOf: () => ({ whereItems: null, operator: 'in' }),
  matched: ({ columnMatches = [] }) => columnMatches.map(({ targetFieldName }) => targetFieldName),
  matches: (field, row) =>
    (field.refval('options').columnMatches ?? []).map(({ sourceFieldName, targetFieldName, sourceMethod }) => {
      const value = row[sourceFieldName] ?? '';
      return [targetFieldName, sourceMethod ? $.callFunction(sourceMethod, value, field) : value];
    }),
} satisfies typeof $.fn.refval.defaults);
// Its list opens in the dialog, too.
$.fn.refval.methods.bindEvent2 = (set) => set.refval('bindEvent');

/** A locked field keeps its text: the file itself is not shown. */
$.fn.fileupload.methods.readonly = (set, locked) => lockInput(set, !!locked);

const { methods } = $.fn.switch;
replace(methods, 'init', (live) => (set, given) => {
  live(set, given);
  set.off('.switched').on('change.switched', function (event) {
    const { onSelect } = $(this).switch('options');
    if (onSelect)
      guard('switch onSelect', this, () => onSelect.call(contextOf(this), event, (this as HTMLInputElement).checked), undefined);
  });
});
replace(methods, 'setValue', (live) => (set, value) => {
  for (const box of set.get() as HTMLInputElement[]) {
    const { checked } = box;
    live($(box), value);
    if (box.checked !== checked) $(box).triggerHandler('change.switched');
  }
});

declare module '../../controls/refval' {
  interface RefvalOptions {
    /**
     * Fields of the chosen row that go into others, by way of a page function where one is named:
     * `[{sourceFieldName:'UnitPrice',targetFieldName:'PRICE',sourceMethod:'round'}]`.
     */
    columnMatches?: ColumnMatch[];
  }
}
declare module '../../controls/switch' {
  interface SwitchOptions {
    /** The switch has changed, also by a record that is shown, or by a script. */
    onSelect?: (this: JQuery, event: JQuery.TriggeredEvent, isOn: boolean) => void;
  }
}
declare global {
  interface RefvalOps {
    /** Of the edition alone. */
    bindEvent2(set: JQuery): void;
  }
}
