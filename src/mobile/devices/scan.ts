// A field that a barcode or QR code fills.
import $ from 'jquery';
import { guard } from '../../core/faults';
import { PROMPT, readCode } from '../../kit/scanner';
import { addButton } from '../fields/button';
import { createControl, keepOptions, optionsOf, readMarkup } from '../registry';
import { enter, inputs, watchField } from './field';

interface ScanOptions {
  /** Hears of the code before the field shows it. */
  onScan?(this: HTMLElement, text: string): unknown;
  /** Whoever comes to the field scans at once. */
  autoOpen?: boolean;
}

const scanning = new WeakSet<Element>();

async function scan(input: HTMLInputElement): Promise<void> {
  if (scanning.has(input)) return; // the scanner gives the focus back to the field
  scanning.add(input);
  const isOpen = watchField(input);
  const found = await readCode({ prompt: PROMPT, failure: 'Failed: ' });
  scanning.delete(input);
  if (found === undefined || !isOpen()) return;
  const { onScan } = optionsOf<ScanOptions>($(input));
  guard('scan onScan', input, () => onScan?.call(input, found), undefined);
  enter(input, found);
}

createControl('scan', {
  marker: 'tarn-scan',
  methods: {
    initialize: (element, options) => void keepOptions(element, readMarkup(element[0]), options),
    options: (set) => optionsOf<ScanOptions>(set),
    createButton(set) {
      for (const input of inputs(set)) {
        addButton(input, 'bars', 'Open Code Scaner', () => void scan(input));
        const { autoOpen } = optionsOf<ScanOptions>($(input));
        $(input).off('focus.scan');
        if (autoOpen === true) $(input).on('focus.scan', () => void scan(input));
      }
    },
  },
});
