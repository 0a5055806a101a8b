// A grid's rows as a file, and reports over them. Windows open at the press: browsers open no later ones.
import $ from 'jquery';
import { openFileWindow } from '../../platform/fileWindow';
import { showFailure } from '../messages';
import { call } from '../registry';
import { exportRows, reportAddress } from '../requests';
import { defaults, optionsOfGrid } from './model';

/** Captions are markup, titles in a file are text. */
const asText = (caption?: string): string => new DOMParser().parseFromString(caption ?? '', 'text/html').body.textContent ?? '';

export function exportGrid(set: JQuery): void {
  const [grid] = set.get();
  if (!grid) return;
  const options = optionsOfGrid(grid);
  const columns = options.columns.map((column) => ({ ...column, caption: asText(column.caption) }));
  const opened = openFileWindow(defaults.loadingMessage);
  exportRows(options, options.title, columns, options.whereString, {
    success: opened.show,
    failure(request) {
      opened.close();
      showFailure(request, (message) => void call('datagrid', $(grid), 'warning', message));
    },
  });
}

export function exportReport(set: JQuery, reportFile?: string): void {
  const [grid] = set.get();
  if (!grid || !reportFile) return;
  const options = optionsOfGrid(grid);
  if (options.remoteName && options.tableName) window.open(reportAddress(options, reportFile, options.whereString));
}
