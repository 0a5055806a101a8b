// What a page's tab shows: the page's definition as text, and the way to the running page.
import $ from 'jquery';
import { text } from '../../data/texts';
import { defineEditor, editorOptions } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { design } from '../../designer/support/request';
import type { PageDefinition } from '../definition';

const NAME = 'definition';
/** The kinds whose pages the server delivers, each under its name. */
const RUNNING = ['client', 'bootstrap', 'semantic'];

function addressOf(set: JQuery): string | undefined {
  const { type = '' } = editorOptions(set, NAME);
  const name = set.parent().data('text');
  return RUNNING.includes(type) ? `${type}/${encodeURIComponent(`${name}`)}.html` : undefined;
}

function load(set: JQuery): void {
  const { id, type } = editorOptions(set, NAME);
  const shown = set.children('pre');
  page.loading(set);
  design<PageDefinition & { types?: unknown }>(
    { type: 'menu', mode: 'load', id, menuType: type, template: '' },
    {
      json: true,
      done: ({ types, ...definition }) => void shown.text(JSON.stringify(definition, null, 2)),
      ended: () => page.loaded(set),
    },
  );
}

defineEditor(NAME, {
  initialize(set) {
    const href = addressOf(set);
    const link = href ? $('<a target="_blank"></a>').attr('href', href).text(text('openPage')) : [];
    set.append($('<div class="definition-bar"></div>').append(link), $('<pre tabindex="0"></pre>'));
    load(set);
  },
  load,
  /** There is nothing to store; a preview is the running page. */
  save(set, preview?: boolean) {
    const address = addressOf(set);
    if (preview && address) window.open(address);
  },
});
