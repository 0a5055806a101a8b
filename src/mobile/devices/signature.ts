// A signature in one of the four formats that rows hold. All that it shows stands inside its element: a picture or a pad, and a button for a
// fresh pad.
import $ from 'jquery';
import { type Drawing, isSignatureFormat, signatureAddress, writeSignature } from '../../data/fields/signature';
import { report } from '../../kit/control/faults';
import { preparePad, startPad } from '../../kit/pad';
import { kit } from '../control/kit';
import { call, createControl, keepOptions, optionsOf, readMarkup, textOf } from '../control/registry';

export interface SignatureOptions {
  /** How the drawing is stored: "svgbase64", "base30", "image" or "svg". It must be named, or nothing is stored. */
  format?: 'svgbase64' | 'base30' | 'image' | 'svg' | (string & {});
  /** The height of the pad in pixels; 160 without it. */
  height?: number | string;
}

/** Where page scripts find the value that the field was given. */
const VALUE = 'data';
const USUAL_HEIGHT = 160;

/** What stands on the pad, once somebody has written there or asked for a fresh one. */
const drawings = new WeakMap<Element, () => Drawing>();

const optionsIn = (element: Element): SignatureOptions => readMarkup(element) as SignatureOptions;

function clear(element: HTMLElement): void {
  element.replaceChildren();
  drawings.delete(element);
  $(element).removeData(VALUE);
}

/** An empty box as high as the page wants it. */
function prepare(element: HTMLElement): void {
  call('signature', element, 'clear');
  const { height = USUAL_HEIGHT } = optionsIn(element);
  $(element).addClass('signature-box').css('height', Number(height));
}

function addClearer(element: HTMLElement): void {
  const look = 'class="signature-clear" data-role="button" data-mini="true" data-inline="true" data-theme="b" data-icon="refresh"';
  const [button] = $(`<a href="#" ${look}></a>`).text(textOf('query', 'clearText') || 'Clear');
  $(button).on('click', (event) => {
    event.preventDefault();
    call('signature', element, 'load');
    $(element).find('a').trigger('focus');
  });
  element.append(button);
  kit().enhance(button);
}

/** Answers whether there was anything to show. */
function show(element: HTMLElement, value: unknown): boolean {
  prepare(element);
  $(element).data({ [VALUE]: value });
  const src = signatureAddress(optionsIn(element).format, `${value ?? ''}`);
  if (src) $('<img alt="">').attr('src', src).appendTo(element);
  return !!src;
}

/** The first rows come before it; but where no network reaches it is too late to fetch it. */
const REST = 2000;
if (document.querySelector('.tarn-signature')) window.setTimeout(preparePad, REST);

const control = createControl('signature', {
  marker: 'tarn-signature',
  methods: {
    initialize(set, options) {
      const [element] = set.get();
      const { format } = keepOptions<SignatureOptions>(set, readMarkup(element), options);
      if (!isSignatureFormat(format)) {
        report('signature', element, `there is no format "${format}", so nothing that is drawn here can be stored`);
      }
      preparePad();
      call('signature', element, 'load');
    },
    options: (set) => optionsOf<SignatureOptions>(set),
    load(set) {
      for (const element of set.get()) {
        prepare(element);
        drawings.set(element, startPad(element));
        addClearer(element);
      }
    },
    clear(set) {
      for (const element of set.get()) clear(element);
    },
    /** A pad on which nothing is written is no signature. */
    getValue(set): unknown {
      const [element] = set.get();
      const drawing = element && drawings.get(element)?.();
      if (!drawing) return set.data(VALUE) ?? '';
      return drawing.strokes().length ? writeSignature(optionsIn(element).format, drawing) : '';
    },
    viewStatus(set, value?: unknown) {
      for (const element of set.get()) show(element, value);
    },
    /** The user may replace it. */
    noEmptyStatus(set, value?: unknown) {
      for (const element of set.get()) {
        if (show(element, value)) addClearer(element);
        else call('signature', element, 'load');
      }
    },
  },
});

declare module '../control/registry' {
  interface Controls {
    signature: typeof control;
  }
}
