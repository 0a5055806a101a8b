// The fields of the alternate style: those that the app's own pages have, under the options that these pages give them.
import $ from 'jquery';
import '../../controls/combobox';
import '../../controls/datebox';
import '../../controls/fileupload';
import { lockInput } from '../../core/inputButton';
import { parseOptions, replace } from '../../core/registry';

replace($.fn.combobox.methods, 'init', (start) => (set, given) => start(set.addClass('ui dropdown form-control'), given));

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
    const { dateType = 'date' } = options as { dateType?: string };
    start($(input), Object.assign(options, { ...PICKED[dateType], ...options }));
  }
});

/** A locked field keeps its file's name in sight; the picture stands in the grid. */
$.fn.fileupload.methods.readonly = lockInput;
