// Markup, with what the server makes of it.
import $ from 'jquery';
import { start } from '../../kit/desktop/control';
import { caption } from '../support/words';
import '../../kit/desktop/panel';
import { propertyWindow, windowAround } from '../properties/window';
import { codeText } from '../support/codeText';
import { page } from '../support/page';

/**
 * The value of this window is the markup itself. The preview follows it when the window gets its
 * value and when View is pressed, not while somebody types. Both go through the exported `html`
 * object, which is declared further down but exists by the time a window is built.
 */
const editor = propertyWindow<unknown>({
  title: 'Html Editor',
  width: 750,
  height: 550,
  label: () => '(Html)',
  build({ element }) {
    const area = $('<textarea></textarea>').attr('aria-label', 'Html');
    const preview = $('<div class="html-preview"></div>');
    element.addClass('html-window').append($('<div class="html-code"></div>').append(area), preview);
    start('panel', preview, { title: caption('preview'), border: false });
    const code = codeText(area, { language: 'markup' });
    // An empty text asks the server for nothing, so the last preview stays in place. `write` has
    // no such condition: it sends an empty value too.
    const view = (): void => {
      const value = code.getValue();
      if (value) html.previewValue(element, value);
    };
    return {
      write(value) {
        // Null and undefined become an empty text here, while 0 would still be written as "0".
        code.fill(`${value ?? ''}`);
        code.refresh();
        html.previewValue(element, `${value ?? ''}`);
      },
      read: code.getValue,
      buttons: [{ text: caption('view'), iconCls: 'icon-search', onclick: view, atEnd: true }],
    };
  },
});

/** The page is made of what somebody has typed: it runs in a frame that can reach nothing of the console. */
function previewValue(window: JQuery, value: string): void {
  // Where no window is found around the element there is no place for a preview, and the function
  // ends without a request.
  const { element, ask, options } = windowAround(window) ?? {};
  const place = element?.find('.html-preview');
  if (!place) return;
  ask?.<string>(
    { type: 'control', mode: 'getHtml', category: options?.category, value },
    {
      isText: true,
      covers: place,
      failed: page.showError,
      // The place is emptied first, so that a later answer takes the place of the earlier frame
      // instead of standing below it.
      done: (markup) =>
        void place.empty().append($('<iframe sandbox="allow-scripts"></iframe>').attr({ title: caption('preview'), srcdoc: markup })),
    },
  );
}

export const html = Object.assign(editor, { previewValue });
