// A field that a barcode or QR code fills.

import $ from 'jquery';
import { addButton, buttonOf } from '../../core/inputButton';
import { text } from '../../data/texts';
import { begin, type Control, contextOf, createObj, optionsOf } from '../../kit/control/registry';
import { PROMPT, readCode, type ScanProfile } from '../../kit/scanner';
import { phone } from '../../platform/phone';
import { enter, getText, lock, setText, watchField } from '../deviceField';

export interface ScanOptions {
  /** Nothing reads it: the scanner opens by its button. */
  autoOpen?: boolean;
  /** A code has been read. What this answers goes into the field. */
  onScan?: (this: JQuery, text: string) => unknown;
}

interface ScanDefaults extends ScanProfile {
  /** What `onScan` answers is not the field's text: that is always the code's. */
  keepsCode?: boolean;
}

const defaults: ScanDefaults = {
  prompt: PROMPT,
  failure: 'Scanning failed: ',
  failed: (reason) => void phone().dialogs.alert(reason, text('massage').trim()),
};

async function scan(element: HTMLElement): Promise<void> {
  const field = $(element);
  const isOpen = watchField(element);
  const found = await readCode($.fn.scan.defaults);
  if (found === undefined || !isOpen()) return;
  const { onScan } = field.scan('options');
  try {
    const answer = onScan ? onScan.call(contextOf(element), found) : found;
    const value = $.fn.scan.defaults.keepsCode ? found : answer;
    enter(element, () => void field.val(`${value ?? ''}`));
  } catch (error) {
    window.alert(error instanceof Error ? error.message : error);
  }
}

const methods = {
  options: (set: JQuery): ScanOptions => optionsOf<ScanOptions>(set, 'scan'),
  init(set: JQuery, given?: ScanOptions): void {
    for (const element of set.get()) {
      begin<ScanOptions>(element, 'scan', given);
      addButton(element, { icon: 'qrcode', title: text('scanCode') });
      $(element).scan('bindEvent');
    }
  },
  bindEvent(set: JQuery): void {
    for (const element of set.get()) buttonOf(element).on('click', () => void scan(element));
  },
  getValue: getText,
  setValue: setText,
  readonly: lock,
};

$.fn.scan = createObj('scan', { methods, defaults });
type ScanMethods = typeof methods;

declare global {
  interface ScanOps extends ScanMethods {}
  interface JQuery {
    scan: Control<ScanOps, ScanOptions, ScanDefaults>;
  }
}
