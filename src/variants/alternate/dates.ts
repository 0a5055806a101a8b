// The date field of the alternate style: what is picked depends on its `dateType`.
import $ from 'jquery';
import type { DateboxOptions } from '../../controls/datebox';
import '../../controls/datebox';
import { parseOptions, replace } from '../../kit/control/registry';

/** What is picked for a `dateType`: the finest view of the calendar, and the pattern of a field that has none of its own. */
const PICKED: Record<string, { minView: string; format: string }> = {
  date: { minView: 'month', format: 'yyyy-mm-dd' },
  datetime: { minView: 'hour', format: 'yyyy-mm-dd hh:ii' },
  time: { minView: 'time', format: 'hh:ii' },
  month: { minView: 'year', format: 'yyyy-mm' },
  year: { minView: 'decade', format: 'yyyy' },
};

replace($.fn.datebox.methods, 'init', (start) => (set, given) => {
  for (const input of set.get()) {
    const options = given ?? parseOptions(input);
    const { dateType = 'date' } = options as DateboxOptions;
    start($(input), Object.assign(options, { ...PICKED[dateType], ...options }));
  }
});

declare module '../../controls/datebox' {
  interface DateboxOptions {
    /** What is picked: "date", "datetime", "time", "month" or "year". */
    dateType?: 'date' | 'datetime' | 'time' | 'month' | 'year' | (string & {});
  }
}
