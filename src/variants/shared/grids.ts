// What grids do on pages that the application server delivers.
import { shownCommands } from '../../core/datagrid/engine';
import { call, gridsOf } from '../../core/datagrid/grid';
import type { Read, RowCommands, Step } from '../../core/datagrid/model';
import { family } from '../../core/family';
import { pageStands } from '../../core/startup';

/** A grid that is only for reading has no commands in its rows, and no tool buttons either. */
export const commands: RowCommands = (options) => (options.readonly ? [] : shownCommands(options));

/** `marked` narrows down which tool buttons these are. */
export const showToolsOf =
  (marked: string): Step<void> =>
  ({ element, options }) => {
    const { toolbar, tool } = family().skin.grid;
    element.classList.toggle('table-readonly', !!options.readonly);
    toolbar(element).find(`${tool}${marked}`).toggle(!options.readonly);
    return true;
  };

export const showTools = showToolsOf('');

/** A grid that starts later reads all its rows: the search beside it begins anew, too. */
export const beginQuery: Step<void> = (grid) => {
  if (pageStands()) call(grid, 'initQuery');
  return true;
};

/** The handler may change the read, and cannot stop it. */
export const tellBeforeLoad =
  (ask: Step<Read>): Step<Read> =>
  (grid, read) => {
    ask(grid, read);
    return true;
  };

/** The rows that stand keep their commands: a form starts its details anew when they are to be locked. */
export function readonly(set: JQuery, locked = false): void {
  for (const { element, options } of gridsOf(set)) {
    options.readonly = locked;
    element.classList.toggle('table-readonly', locked);
  }
}
