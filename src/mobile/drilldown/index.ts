// Links in rows that lead to what belongs to the row: another page, or a dialog with the rows. Only pages with such links load it.
import $ from 'jquery';
import { guard } from '../../kit/control/faults';
import { baseAddress } from '../../platform/settings';
import { kit } from '../control/kit';
import { call, createControl, readMarkup } from '../control/registry';
import { type DialogOptions, showRows } from './dialog';
import { gridAround, keepPlace } from './leaving';
import { addressFor, type DrillValue, keysFor, type Target } from './target';

export interface DrillOptions extends Target, DialogOptions {
  /** Before anything opens. `false` as its answer opens nothing. */
  beforeDrillDown?(this: HTMLElement, values: readonly DrillValue[]): unknown;
}

/** Answers whether the page is being left. */
function open(element: HTMLElement, values: readonly DrillValue[]): boolean {
  const options = readMarkup(element) as unknown as DrillOptions;
  const { beforeDrillDown, keyFields, drillStyle } = options;
  const answer = guard('beforeDrillDown of drilldown', element, () => beforeDrillDown?.call(element, values), false);
  // The template text lets both `false` and `'false'` stop it, while a missing answer goes on.
  // Values without `keyFields` would yield an empty condition and so open rows that don't belong
  // to the link.
  if (`${answer}` === 'false' || (values.length && !keyFields)) return false;
  const keys = keysFor(options, values);
  if (drillStyle === 'command') showRows(options, keys);
  // A "command" target comes here as well, but gets no address, so the answer is false: its dialog
  // leaves the page in place.
  const address = addressFor(options, keys, baseAddress(), `${$('#_DEVELOPERID').val() ?? ''}`);
  if (!address) return false;
  kit().openDocument(address);
  return true;
}

const control = createControl('drilldown', {
  methods: {
    load(set) {
      for (const link of set.get()) {
        const { drillobjectid, drillfields = [] } = readMarkup(link) as { drillobjectid?: string; drillfields?: DrillValue[] };
        const grid = gridAround(link);
        const target = document.getElementById(`${drillobjectid}`);
        // A link outside a grid opens nothing, since the call comes after the check for `grid`.
        // The place is kept only if the page is being left; behind a dialog the grid stays as it
        // is.
        if (grid && target && call('drilldown', target, 'showDrillDown', drillfields)) keepPlace(grid);
      }
    },
    // `filter` visits every target, where `some` would stop at the first one that leaves the page.
    showDrillDown: (set, values: readonly DrillValue[] = []): boolean => set.get().filter((element) => open(element, values)).length > 0,
  },
});

declare module '../control/registry' {
  interface Controls {
    drilldown: typeof control;
  }
}

// Bound to the document, so links in rows drawn later work without binding them anew.
$(document).on('click.drilldown', 'a[tarnic-options*="drillobjectid"]', (event) => {
  event.preventDefault();
  call('drilldown', event.currentTarget, 'load');
});
