// A field that a barcode or QR code fills.
import $ from 'jquery';
import { guard } from '../../kit/control/faults';
import { PROMPT, prepareScanner, readCode } from '../../kit/scanner';
import { kit } from '../control/kit';
import { createControl, keepOptions, optionsOf, readMarkup } from '../control/registry';
import { addButton } from '../fields/button';
import { enter, inputs, watchField } from './field';
import { words } from './texts';

export interface ScanOptions {
  /** A code has been read. The field shows it next. */
  onScan?(this: HTMLElement, text: string): unknown;
  /** Whoever comes to the field scans at once. */
  autoOpen?: boolean;
}

const scanning = new WeakSet<Element>();

async function scan(input: HTMLInputElement): Promise<void> {
  if (scanning.has(input)) return; // the scanner gives the focus back to the field
  scanning.add(input);
  const isOpen = watchField(input);
  await prepareScanner().finally(kit().showLoading());
  const found = isOpen() ? await readCode({ prompt: PROMPT, failure: 'Failed: ' }) : undefined;
  scanning.delete(input);
  if (found === undefined || !isOpen()) return;
  const { onScan } = optionsOf<ScanOptions>($(input));
  guard('scan onScan', input, () => onScan?.call(input, found), undefined);
  enter(input, found);
}

/** Milliseconds in which the page reads its first rows. */
const START = 2000;
// Where no network reaches it is too late to fetch it.
if (document.querySelector('.tarn-scan')) window.setTimeout(prepareScanner, START);

const control = createControl('scan', {
  marker: 'tarn-scan',
  methods: {
    initialize: (element, options) => void keepOptions(element, readMarkup(element[0]), options),
    options: (set) => optionsOf<ScanOptions>(set),
    createButton(set) {
      for (const input of inputs(set)) {
        addButton(input, 'bars', words.scanText, () => void scan(input));
        const { autoOpen } = optionsOf<ScanOptions>($(input));
        $(input).off('focus.scan');
        if (autoOpen === true) $(input).on('focus.scan', () => void scan(input));
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    scan: typeof control;
  }
}
