// A font: its family, size and styles, with a sample.
import $ from 'jquery';
import { readFont, STYLES, writeFont } from '../../data/properties/font';
import type { Row } from '../../data/records';
import { text } from '../../data/texts';
import '../../kit/desktop/button';
import { signButton } from '../../kit/desktop/box';
import { call, start } from '../../kit/desktop/control';
import '../../kit/desktop/fields/combobox';
import { caption, ownWords } from '../support/words';
import { type EditorWindow, propertyWindow, type WindowContent } from './window';

/**
 * Each entry carries its unit, so 8 becomes '8px', because the chosen value goes unchanged into
 * the CSS `font` of the sample.
 */
const SIZES = [8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 36, 72].map((size) => `${size}px`);
const USUAL = '14px';
/**
 * Each word is a button's `data-style`, and `write` compares it with the style names from
 * `readFont`, so the spelling must be the same in both places.
 */
const BUTTONS = ['bold', 'italic', 'underline'];
const SAMPLE = 'AaBbYyZz 0123 字型範例';

/**
 * Maps a window's body to its `read`, so that `refreshSample` needs nothing but the element; the
 * weak keys let closed windows go.
 */
const contents = new WeakMap<Element, () => string>();

/** Shows a font text in the sample of a window. */
function draw(sample: JQuery, font: string): void {
  const { styles, size, family } = readFont(font);
  // The CSS `font` shorthand has no place for underline, and one word that it can't take voids the
  // whole declaration.
  const others = styles.filter((style) => style !== 'underline');
  // A browser ignores a `font` that it can't parse; without this reset the sample would go on
  // showing the previous one.
  sample.css({ font: '', textDecoration: styles.includes('underline') ? 'underline' : 'none' });
  // The shorthand demands a size, and wants it after the styles and before the family: bold and
  // underline in Arial without a size give 'bold 14px Arial'.
  sample.css('font', [...others, size || USUAL, family || 'inherit'].join(' '));
}

/** The font text that the fields of a window say now; the sample follows them. */
function refreshSample(element: JQuery): string {
  // A refresh that comes before `build` has registered its reader gets the empty text.
  const font = contents.get(element[0])?.() ?? '';
  draw(element.find('.font-sample'), font);
  return font;
}

function build({ element, ask }: EditorWindow): WindowContent<string> {
  const named = (label: string, field: JQuery): JQuery => $('<label></label>').append($('<span></span>').text(label), field);
  const refresh = (): void => void refreshSample(element);
  const [family, size] = ['Name:', 'Size:'].map((label) => $('<input>').attr('aria-label', ownWords(label)));
  const clear = signButton({ iconCls: 'icon-delete', text: text('clear'), handler: () => call('combobox', family, 'clear') });
  const styles = BUTTONS.map((style) => $('<button type="button"></button>').addClass(`font-${style}`).attr('data-style', style));
  const sample = $('<div class="font-sample"></div>').text(SAMPLE);
  const heading = $('<div class="font-heading"></div>').text(caption('preview'));
  element
    .addClass('font-window')
    .append(
      $('<div class="font-fields"></div>').append(named(ownWords('Name:'), family), clear, named(ownWords('Size:'), size)),
      $('<div class="font-fields"></div>').append($('<span></span>').text(ownWords('Style:')), ...styles),
      heading,
      sample,
    );
  start('combobox', family, {
    width: 220,
    panelHeight: 120,
    data: [],
    onSelect: refresh,
    // The list takes markup as a string; building an element first lets jQuery escape the family's
    // name and words. Each family is shown in its own typeface.
    formatter: ({ value, text: words }: Row) =>
      $('<span></span>')
        .css({ fontSize: 14, fontFamily: `${value}` })
        .text(`${words}`)[0].outerHTML,
  });
  start('combobox', size, {
    width: 80,
    panelHeight: 120,
    data: SIZES.map((value) => ({ value, text: value })),
    value: USUAL,
    onSelect: refresh,
  });
  for (const button of styles) {
    const style = `${button.data('style')}`;
    const words = ownWords(style[0].toUpperCase() + style.slice(1));
    start('linkbutton', button.attr('title', words), { text: words, plain: true, toggle: true, onclick: refresh });
  }
  ask<Row[]>({ type: 'font', mode: 'get' }, { done: (fonts) => call('combobox', family, 'loadData', fonts) });

  // The text last written to the window; `writeFont` gets it along with the fields.
  let stored = '';
  /** Styles that have no button. */
  let others: string[] = [];
  const isPressed = (button: JQuery): boolean => !!call('linkbutton', button, 'options').selected;
  // Pressed buttons come first, in the order of `BUTTONS`, then the styles kept aside: bold and
  // underline pressed with `others` at ['x'] give ['bold', 'underline', 'x'].
  const read = (): string =>
    writeFont(
      {
        styles: [...styles.filter(isPressed).map((button) => `${button.data('style')}`), ...others],
        size: call('combobox', size, 'getValue'),
        family: call('combobox', family, 'getValue'),
      },
      stored,
    );
  // Has to happen before the window calls `write`, which ends with a refresh that looks the reader
  // up here.
  contents.set(element[0], read);
  return {
    write(value) {
      stored = `${value ?? ''}`;
      // With nothing stored the fields stay as they were started: 14px and no style.
      if (stored) {
        const font = readFont(stored);
        others = font.styles.filter((style) => !(STYLES as readonly string[]).includes(style));
        call('combobox', family, 'setValue', font.family);
        call('combobox', size, 'setValue', font.size);
        // Buttons of absent styles get false, so the toggles match the stored font whatever they
        // showed before.
        for (const button of styles) call('linkbutton', button, 'select', font.styles.includes(`${button.data('style')}`));
      }
      // Stands outside the condition so that an empty value draws the sample too.
      refresh();
    },
    read,
  };
}

export const font = { ...propertyWindow({ title: 'Font Editor', width: 440, height: 280, build }), refreshSample };
