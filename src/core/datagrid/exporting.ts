// The ways out of a grid: files, documents and reports. What asks the server for them comes with the first one. A window of the file's own
// opens with the press, where it can't be stored.
import $ from 'jquery';
import { text } from '../../data/texts';
import { late } from '../../kit/late';
import { type FileWindow, openFileWindow, openForDownload } from '../../platform/fileWindow';
import { gridsOf, mask } from './grid';
import type { Grid } from './model';

type Documents = typeof import('./documents');
const documents = late<Documents>(() => import('./documents'));

const newWindow = (): FileWindow => openFileWindow(text('loading'));

/** An operation that has the server write a file. */
function writes<T>(
  find: (part: Documents) => (grid: Grid, file: FileWindow, given?: T) => void,
  open = (): FileWindow => openForDownload(text('loading')),
) {
  return (set: JQuery, given?: T): void => {
    for (const grid of gridsOf(set)) {
      let file: FileWindow | undefined;
      const wait = (): (() => void) => {
        file = open();
        return mask(grid);
      };
      documents.use(
        [grid.element, find, given],
        wait,
        (part) => find(part)(grid, file ?? open(), given),
        () => file?.close(),
      );
    }
  };
}

export const documentOperations = {
  export: writes((part) => part.exportRows),
  exportWord: writes((part) => part.exportWord),
  exportWordPdf: (grid: JQuery): void => $(grid).datagrid('exportWord', 'pdf'),
  exportExcel: writes((part) => part.exportExcel),
  exportExcelPdf: (grid: JQuery): void => $(grid).datagrid('exportExcel', 'pdf'),
  exportReport: writes((part) => part.exportReport, newWindow),
};
