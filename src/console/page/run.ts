// Trying what has been made: the main page opens in a window of its own.
import { text } from '../../data/texts';
import { clientInfo } from '../../data/user';
import { page } from '../../designer/support/page';
import { askServer } from '../../designer/support/request';
import { openFileWindow } from '../../platform/fileWindow';
import { encodeFields } from '../../platform/requests';
import { install } from './design';

/**
 * Both come as strings, so only the exact text 'true' switches one on.
 */
interface Settings {
  assignDatabase?: string;
  assignSolution?: string;
}

const handlers = {
  onRunClick(): void {
    // Opened during the click itself, before the server is asked: browsers tend to block a window
    // that opens only once an answer has come.
    const opened = openFileWindow(text('loading'));
    askServer<Settings>(
      { type: 'global', mode: 'load' },
      {
        json: true,
        done({ assignDatabase, assignSolution }) {
          const { database, solution } = (clientInfo() ?? {}) as Record<string, string>;
          // A setting that is off spreads `false`, which adds no field. With only assignDatabase
          // 'true', the address names the database and leaves out the solution.
          const query = encodeFields({
            ...(assignDatabase === 'true' && { database }),
            ...(assignSolution === 'true' && { solution }),
          });
          // Resolved against the page's base: from /app/console/ it leads to /app/main.
          opened.show(new URL(`../main${query && `?${query}`}`, document.baseURI).href);
        },
        failed(request) {
          opened.close();
          page.showError(request);
        },
      },
    );
  },
};
install(handlers);

type Handlers = typeof handlers;

declare module './design' {
  interface Design extends Handlers {}
}
