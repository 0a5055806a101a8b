// The fields of the alternate style: those that the app's own pages have, under the options that these pages give them.
import $ from 'jquery';
import '../../controls/combobox';
import { replace } from '../../kit/control/registry';

replace($.fn.combobox.methods, 'init', (start) => (set, given) => start(set.addClass('ui dropdown form-control'), given));
