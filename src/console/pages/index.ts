// What a page's tab shows: the page's definition as text, and the way to the running page.
import $ from 'jquery';
import { text } from '../../data/texts';
import { defineEditor, type EditorOptions, editorOptions } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { design } from '../../designer/support/request';
import type { PageDefinition } from '../definition';

const NAME = 'definition';
/** The kinds whose pages the server delivers under an address of their own. */
const RUNNING = ['client', 'bootstrap', 'semantic'];

function linkTo({ id, type = '' }: EditorOptions): JQuery {
  const link = $('<a target="_blank" rel="noopener"></a>').text(text('openPage'));
  return RUNNING.includes(type) ? link.attr('href', `${type}/${encodeURIComponent(id ?? '')}.html`) : $();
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
  initialize(set, options) {
    set.append($('<div class="definition-bar"></div>').append(linkTo(options)), $('<pre tabindex="0"></pre>'));
    load(set);
  },
  load,
});
