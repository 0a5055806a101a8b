// A signature in one of the four formats that rows hold. It stands inside its element: a picture or a pad, and a button for a fresh pad.
import $ from 'jquery';
import type { SignatureOptions as Options } from '../../controls/signature';
import { type Drawing, isSignatureFormat, signatureAddress, writeSignature } from '../../data/fields/signature';
import { text } from '../../data/texts';
import { createObj, optionsOf, parseOptions, report, stateOf } from '../../kit/control/registry';
import { preparePad, startPad } from '../../kit/pad';

interface State {
  options: Options;
  /** The drawing on the pad, once somebody has drawn there or asked for a fresh pad. */
  drawing?: () => Drawing;
}

/** Where page scripts find the options and the value that the field was given. */
const [OPTIONS, VALUE] = ['options', 'data'];
const LOCKED = 'is-locked';
const USUAL_HEIGHT = 160;

const stateFor = (element: Element | undefined): State | undefined => stateOf<State>(element, 'signature');

/** A pad that waits for a hand changes nothing by itself. */
function offerPad(element: HTMLElement): void {
  const drawing = startPad(element, () => {
    Object.assign(stateFor(element) ?? {}, { drawing });
    $(element).trigger('change');
  });
}

function startAnew(element: HTMLElement): void {
  $(element).signature('load');
  $(element).find('button').trigger('focus').end().trigger('change');
}

const addClearer = (element: HTMLElement): void =>
  void $('<button type="button" class="btn btn-default btn-xs signature-clear"></button>')
    .append('<i class="glyphicon glyphicon-refresh" aria-hidden="true"></i> ', document.createTextNode(text('clear').trim()))
    .toggle(!element.classList.contains(LOCKED))
    .on('click', () => startAnew(element))
    .appendTo(element);

/** Takes a value and shows it; answers whether there was anything to show. */
function show(element: HTMLElement, value: unknown): boolean {
  const field = $(element);
  field.signature('clear');
  field.data({ [VALUE]: value }).addClass('signature-box');
  const { format, height = USUAL_HEIGHT } = field.signature('options') as Options;
  const src = signatureAddress(format, `${value ?? ''}`);
  if (src) $('<img alt="">').attr('src', src).appendTo(element);
  field.css('height', height);
  return !!src;
}

const methods = {
  init(set: JQuery, given?: Options): void {
    for (const element of set.get()) {
      const options: Options = { ...parseOptions(element), ...given };
      if (!isSignatureFormat(options.format)) {
        report('signature', element, `there is no format "${options.format}", so nothing that is drawn here can be stored`);
      }
      $(element).data({ [OPTIONS]: options, signature: { options } satisfies State });
      $(element).signature('load');
      if (!options.isGrid) preparePad();
    }
  },
  options: (set: JQuery): Options => optionsOf<Options>(set, 'signature'),
  /** A fresh pad. */
  load(set: JQuery): void {
    for (const element of set.get()) {
      const { isGrid, height = USUAL_HEIGHT } = $(element).signature('options') as Options;
      $(element).signature('clear');
      $(element).addClass('signature-box').css('height', height);
      if (!isGrid) Object.assign(stateFor(element) ?? {}, { drawing: startPad(element) });
      addClearer(element);
    }
  },
  clear(set: JQuery): void {
    for (const element of set.get()) {
      element.replaceChildren();
      Object.assign(stateFor(element) ?? {}, { drawing: undefined });
    }
  },
  /** An empty pad is no signature. */
  getValue(set: JQuery): unknown {
    const drawing = stateFor(set.get(0))?.drawing?.();
    if (!drawing) return set.data(VALUE) ?? '';
    return drawing.strokes().length ? writeSignature((set.signature('options') as Options).format, drawing) : '';
  },
  viewStatus(set: JQuery, value?: unknown): void {
    for (const element of set.get()) show(element, value);
    set.css('display', 'inline-block');
  },
  /** Shows a value that the user may replace; without one a pad waits. */
  noEmptyStatus(set: JQuery, value?: unknown): void {
    for (const element of set.get()) {
      if (!show(element, value)) offerPad(element);
      addClearer(element);
    }
  },
  setValue: (set: JQuery, value?: unknown): void => set.signature('noEmptyStatus', value),
  readonly: (set: JQuery, locked = false): void => void set.toggleClass(LOCKED, locked).find('button').toggle(!locked),
};

$.fn.signature = createObj('signature', { methods });

declare module '../../controls/signature' {
  interface SignatureOptions {
    /** How the drawing is stored: "svgbase64", "base30", "image" or "svg". It must be named. */
    format?: string;
    /** Shows stored values alone. */
    isGrid?: boolean;
  }
}
type Operations = Pick<typeof methods, 'load' | 'clear' | 'viewStatus' | 'noEmptyStatus'>;
declare global {
  /** Of the edition alone. */
  interface SignatureOps extends Operations {}
}
