// A field for an address, also one that is typed nowhere: its button works while the field itself is read-only.
import $ from 'jquery';
import type {} from '../../controls/geomap';
import '../../controls/place';
import { buttonOf, lockInput } from '../../core/inputButton';
import { replace } from '../../kit/control/registry';

const { methods } = $.fn.place;
replace(methods, 'init', (live) => (set, given) => {
  live(set, given);
  for (const element of set.get()) buttonOf(element).prop('disabled', false);
});
methods.readonly = lockInput;
