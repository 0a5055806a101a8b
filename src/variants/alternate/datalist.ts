// The list of the alternate style always offers its next page.
import $ from 'jquery';
import '../../core/datalist';
import { parseOptions, replace } from '../../core/registry';

replace($.fn.datalist.methods, 'init', (start) => (set, given) => {
  for (const list of set.get()) start($(list), Object.assign(given ?? parseOptions(list), { pagination: true }));
});
