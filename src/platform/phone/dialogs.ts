// The phone's own dialogs. A browser's have no captions for their buttons, so there the question names them.
import type { DialogPlugin } from '@capacitor/dialog';
import { type Bridge, pluginOf } from './bridge';
import type { Dialogs } from './contract';

/**
 * Asks through the Dialog plug-in or the browser's own windows, and turns the yes or no of a
 * confirm into the number of a button, 1 or 2. Missing or blank texts drop out of a browser's
 * question.
 */
const lines = (...texts: (string | undefined)[]): string => texts.filter((text) => text?.trim()).join('\n\n');

export function createDialogs(bridge?: Bridge): Dialogs {
  const plugin = pluginOf<DialogPlugin>(bridge, 'Dialog');
  return {
    async alert(message, title, buttonTitle) {
      if (plugin) await plugin.alert({ message, title, buttonTitle });
      else window.alert(lines(title, message));
    },
    async confirm(message, labels, closed = 1, title) {
      // Buttons count from 1, labels from 0. With ['A', 'B'] and closed = 1, OK reads 'B' and
      // answers 2, while cancelling reads 'A' and answers 1.
      const chosen = closed === 1 ? 2 : 1;
      const okButtonTitle = labels[chosen - 1];
      const cancelButtonTitle = labels[closed - 1];
      const value = plugin
        ? (await plugin.confirm({ message, title, okButtonTitle, cancelButtonTitle })).value
        : window.confirm(lines(title, message, `✓ ${okButtonTitle}    ✗ ${cancelButtonTitle}`));
      return value ? chosen : closed;
    },
  };
}
