// The page designer.
import { text } from '../../data/texts';
import { defineDesigner } from '../../designer/shell';
import type { Preview } from '../../designer/shell/types';
import { openFileWindow } from '../../platform/fileWindow';
import { encodeFields } from '../../platform/requests';
import { Outline } from './outline';

/** The running page, in a window of its own. */
function preview(): Preview {
  const opened = openFileWindow(text('loading'));
  return {
    show: (name) => opened.show(new URL(`../file?${encodeFields({ q: name, n: 'preview', t: 'inline' })}`, document.baseURI).href),
    close: opened.close,
  };
}

defineDesigner('designer', {
  // Modules are made of other controls than the pages that show their data.
  toolbox: ({ type }) => `../json/${type === 'server' ? 'server' : 'page'}.json`,
  build: (place, set) => new Outline(place, set),
  preview,
});
