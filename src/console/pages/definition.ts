// What the tab of a report shows: its definition as text.
import $ from 'jquery';
import { defineEditor, editorOptions } from '../../designer/support/control';
import { page } from '../../designer/support/page';
import { design } from '../../designer/support/request';
import type { PageDefinition } from '../definition';

const NAME = 'definition';

function load(set: JQuery): void {
  const { id, type } = editorOptions(set, NAME);
  const shown = set.children('pre');
  page.loading(set);
  design<PageDefinition & { types?: unknown }>(
    { type: 'menu', mode: 'load', id, menuType: type, template: '' },
    {
      json: true,
      // `types` is split off first, so the text shows the rest of the answer, indented by two
      // spaces. It goes in as text, and markup in a definition stays visible as such.
      done: ({ types, ...definition }) => void shown.text(JSON.stringify(definition, null, 2)),
      ended: () => page.loaded(set),
    },
  );
}

defineEditor(NAME, {
  initialize(set) {
    // The `pre` has to stand before the first load, which looks it up among the children.
    set.append($('<pre tabindex="0"></pre>'));
    load(set);
  },
  load,
});
