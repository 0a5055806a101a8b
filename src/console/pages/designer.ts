// The page designer.
import { text } from '../../data/texts';
import { defineDesigner } from '../../designer/shell';
import type { Preview } from '../../designer/shell/types';
import { fileAddress } from '../../designer/support/request';
import { openFileWindow } from '../../platform/fileWindow';
import { Outline } from './outline';

/** The running page, in a window of its own. */
function preview(): Preview {
  const opened = openFileWindow(text('loading'));
  return {
    show: (name) => opened.show(fileAddress(name, 'preview', true)),
    close: opened.close,
  };
}

defineDesigner('designer', {
  // Modules are made of other controls than the pages that show their data.
  toolbox: ({ type }) => `../json/${type === 'server' ? 'server' : 'page'}.json`,
  build: (place, set) => new Outline(place, set),
  preview,
});
