// A file on its way into the solution or its database.
import $ from 'jquery';
import { isUnanswered } from '../../data/answers';
import { page } from '../../designer/support/page';
import { askServer, type DesignFields } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { caption } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { alert } from '../../kit/desktop/messages';
import { reloadTab } from '../page/tabs';
import { workspace } from '../page/workspace';
import { lacking, mayOverwrite, namesTaken } from './overwriting';

export interface Options {
  type: 'export' | 'import' | 'importexcel';
  /** The folder of the menu tree whose content goes out, or where the file's content goes. */
  menuType: string;
  /** The table that gets the rows of a spreadsheet. */
  id: string;
  onImportSuccess?(this: HTMLElement): void;
}

function sendFile(set: JQuery, options: Options, fields: DesignFields, closeTabs?: () => void): void {
  const { menuType, id, onImportSuccess } = options;
  const end = (error?: string, missing: readonly string[] = []): void => {
    const names = namesTaken(error);
    const nodes = id ? [] : (names ?? []).map((name) => `${menuType}_${name}`);
    if (names) void mayOverwrite(fields, names, nodes, (close) => sendFile(set, options, { ...fields, overwrite: true }, close));
    else if (error) page.showError({ responseText: error });
    else {
      closeTabs?.();
      if (id) reloadTab(`table_${id}`);
      void alert([caption('imports', 'success'), lacking(missing)].filter(Boolean).join('\n'));
      onImportSuccess?.call(set[0]);
    }
  };
  askServer<{ error?: string; missing?: string[] }>(fields, {
    json: true,
    progress: 'uploading',
    done({ error, missing }) {
      call('dialog', set, 'close');
      end(error, missing);
    },
    failed(request) {
      if (!isUnanswered(request)) call('dialog', set, 'close');
      tellUnsaved(request);
    },
  });
}

/** Brings in the file that was chosen in the dialog. What nobody has saved in its table would be gone. */
export function importFile(set: JQuery, options: Options, includeData: boolean): void {
  const { type, menuType, id } = options;
  const [file] = call('filebox', set.find('input.upload'), 'files');
  if (!file) return;
  const fields = { file, mode: type, menuType, table: id, ...(menuType === 'table' && { includeData }) };
  const open = id ? workspace.findTab(`table_${id}`) : $();
  void workspace.mayLeave(open, () => sendFile(set, options, fields));
}
