// A grid's rows as a file, and reports over them. Where they need a window it opens at the press: browsers open no later ones.
import { openForDownload, openPage } from '../../platform/fileWindow';
import type { FailedRequest } from '../../platform/requests';
import { kit } from '../control/kit';
import { call } from '../control/registry';
import { exportRows, reportAddress } from '../server/requests';
import { messageOf } from '../texts/messages';
import { queryFor } from './conditions';
import { defaults, optionsOfGrid } from './model';

/** Captions are markup, titles in a file are text. */
const asText = (caption?: string): string => new DOMParser().parseFromString(caption ?? '', 'text/html').body.textContent ?? '';

export function exportGrid(set: JQuery): void {
  const [grid] = set.get();
  if (!grid) return;
  const options = optionsOfGrid(grid);
  const columns = options.columns.map((column) => ({ ...column, caption: asText(column.caption) }));
  const opened = openForDownload(defaults.loadingMessage);
  const endLoading = kit().showLoading({ text: defaults.loadingMessage });
  const refuse = (request: FailedRequest): void => void call('datagrid', grid, 'warning', messageOf(request));
  exportRows(options, options.title && asText(options.title), columns, queryFor(grid, String), {
    success: (address) => opened.show(address, refuse),
    failure(request) {
      opened.close();
      refuse(request);
    },
    completion: endLoading,
  });
}

export function exportReport(set: JQuery, reportFile?: string): void {
  const [grid] = set.get();
  if (!grid || !reportFile) return;
  const options = optionsOfGrid(grid);
  if (options.remoteName && options.tableName) openPage(reportAddress(options, reportFile, queryFor(grid, String).whereString));
}
